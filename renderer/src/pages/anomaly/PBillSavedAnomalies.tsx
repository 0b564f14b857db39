import { ChevronRight, TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { Metric } from '#common/billRecords.ts';
import { parsePeriod } from '#common/period.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { periodParams } from '#page/billParts/address/periodParams.ts';
import { useViewAddress } from '#page/billParts/address/useViewAddress.ts';
import { Button } from '#page/components/Button.tsx';
import { Card } from '#page/components/Card.tsx';
import { CardHeading } from '#page/components/CardHeading.tsx';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { accountPath } from '#page/components/scopePaths.ts';
import { useToday } from '#page/components/useToday.ts';
import { WaitingRows } from '#page/components/WaitingRows.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import {
  type AnomalyAccountRow,
  dailySummaryAccounts,
  readSavedAnomalySummaries,
  savedAnomalyHighlights,
  type SummarisedAccount,
} from './savedAnomalies.ts';

const ROWS = 5;

interface PBillSavedAnomaliesProps {
  /** Of the period; one may come several times. */
  accounts: readonly SummarisedAccount[];
  start: string;
  end: string;
  /** The accounts are still being read. */
  checking: boolean;
  /** Why they couldn't be. */
  coverageError?: string | null | undefined;
  metric?: Metric;
  /** In which an account's anomalies are shown; by default as the address says. */
  currency?: string;
}

/** Points to the accounts with the most anomalies of a period. */
export function PBillSavedAnomalies({ metric = 'payment', ...props }: PBillSavedAnomaliesProps) {
  const { t } = useTranslation('bills');
  return (
    <Card className="gap-0 py-0">
      <CardHeading
        title={t('aggregateBrief.savedAnomalies')}
        icon={<TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />}
      >
        <HelpTip text={t('aggregateBrief.savedAnomaliesHelp')} />
      </CardHeading>
      {metric === 'invoice' ? <Note>{t('aggregateBrief.noInvoiceSummary')}</Note> : <Highlights {...props} />}
    </Card>
  );
}

function Note({ children }: { children: string }) {
  return <p className="px-4 py-3 text-body text-muted-foreground">{children}</p>;
}

function Highlights({
  accounts,
  start,
  end,
  checking,
  coverageError,
  currency,
}: Omit<PBillSavedAnomaliesProps, 'kind'>) {
  const { t } = useTranslation('bills');
  const asOf = useToday();
  const addressOf = useViewAddress();
  const until = end < asOf ? end : asOf;
  const eligible = useMemo(() => dailySummaryAccounts(accounts), [accounts]);
  const ids = eligible
    .map(({ id }) => id)
    .sort()
    .join();
  const enabled = !checking && !coverageError && eligible.length > 0 && start <= until;
  const { data, loading, error, refresh } = useAsyncData(
    () => readSavedAnomalySummaries(start, until, BillsService.listAnomalySummaries),
    [start, until],
    { enabled, name: ['anomaly', 'saved', ids] },
  );
  const { accountRows, pending } = useMemo(
    () => savedAnomalyHighlights(eligible, data ?? [], start, until, asOf),
    [eligible, data, start, until, asOf],
  );

  if (checking || loading) {
    return (
      <output aria-busy aria-label={t('loading')} className="block">
        <WaitingRows rows={ROWS} className="h-9" />
      </output>
    );
  }
  if (coverageError || error) {
    return (
      <div role="alert" className="flex items-center justify-between gap-3 px-4 py-2.5 text-destructive">
        {t('aggregateBrief.summaryFailed')}
        {!coverageError && (
          <Button variant="secondary" size="sm" onClick={() => void refresh()}>
            {t('aggregateBrief.retrySummary')}
          </Button>
        )}
      </div>
    );
  }
  if (eligible.length === 0) return <Note>{t('aggregateBrief.noDailyAnomaly')}</Note>;
  if (accountRows.length === 0) {
    if (accounts.every(({ noData }) => noData)) return <Note>{t('anomaly.noData')}</Note>;
    return <Note>{t(pending.length ? 'aggregateBrief.noSavedHighlights' : 'aggregateBrief.savedNoAnomaly')}</Note>;
  }
  return (
    <ul>
      {accountRows.slice(0, ROWS).map(row => (
        <AccountRow
          key={row.accountId}
          {...row}
          to={addressOf(accountPath('/bills', row.accountId), {
            // The days that were counted.
            ...periodParams(parsePeriod(`${start}~${end}`).key),
            currency,
            tab: 'anomaly',
          })}
        />
      ))}
    </ul>
  );
}

function AccountRow({ accountName, accountType, count, to }: AnomalyAccountRow & { to: string }) {
  return (
    <li className="border-b border-rule last:border-b-0">
      <Link to={to} className="flex h-9 items-center gap-3 px-4 transition-colors duration-150 hover:bg-accent">
        <ProviderLogo type={accountType} size="xs" />
        <span title={accountName} className="min-w-0 flex-1 truncate">
          {accountName}
        </span>
        <span className="tnum font-medium">{count}</span>
        <ChevronRight aria-hidden className="size-4 text-muted-foreground" />
      </Link>
    </li>
  );
}
