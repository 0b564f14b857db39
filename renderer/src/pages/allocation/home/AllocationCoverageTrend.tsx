import { useQueries } from '@tanstack/react-query';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AllocationService, type BoundAccount } from '#page/api/AllocationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { accountKey } from '../accountKey.ts';
import { type AccountInfo, displayName } from './accountInfo.ts';
import { CoverageMonth, FailedCoverageMonth } from '#page/components/charts/CoverageMonth.tsx';
import { byCoverage, cellOf, cellPercent, type CoverageByMonth } from './coverageGrid.ts';
import { recentMonths } from '#page/components/charts/coverageCells.ts';
import { shownMonths } from './coverageGrid.ts';

interface AllocationCoverageTrendProps {
  domainId: string;
  rulesetId: string;
  accounts: readonly BoundAccount[];
  info: AccountInfo;
  onOpenAccount: (account: BoundAccount, month: string) => void;
}

const RANGES = ['6', '12'] as const;

/** How much of each account was divided, month by month. */
export function AllocationCoverageTrend({
  domainId,
  rulesetId,
  accounts,
  info,
  onOpenAccount,
}: AllocationCoverageTrendProps) {
  const { t } = useTranslation('bills');
  const [range, setRange] = useState<(typeof RANGES)[number]>('12');
  const months = recentMonths(Number(range), useCurrentMonth());
  const { coverage, loading, failed, retry } = useCoverage(domainId, rulesetId, months);
  const shown = shownMonths(months, coverage);
  const nameOf = (account: BoundAccount) => displayName(info, account);

  return (
    <section className="rounded-card border border-border bg-card">
      <header className="flex flex-wrap items-center gap-3 px-4 pt-3 pb-2.5">
        <div className="min-w-0 flex-1">
          <h2 className="text-title font-semibold">{t('allocation.edit.coverageTrend')}</h2>
          <p className="text-muted-foreground">{t('allocation.edit.coverageTrendHint')}</p>
        </div>
        <SegmentedSwitch
          value={range}
          options={RANGES.map(value => ({ value, label: t('allocation.edit.recentMonths', { count: Number(value) }) }))}
          onChange={setRange}
        />
      </header>
      <div className="flex flex-wrap justify-between gap-x-4 border-y border-rule px-4 py-1.5 text-caption text-muted-foreground">
        <span className="tnum">{`${shown[0]} — ${shown.at(-1)}`}</span>
        <span>{t('allocation.edit.coverageLegend')}</span>
      </div>
      {loading ? (
        <div className="grid h-48 place-items-center text-muted-foreground">
          <Spinner />
        </div>
      ) : failed ? (
        <StatePanel kind="error" title={t('allocation.edit.coverageLoadFailed')} onRetry={retry} className="border-0" />
      ) : accounts.length === 0 ? (
        <p className="py-12 text-center text-muted-foreground">{t('allocation.noAccounts')}</p>
      ) : (
        <div className="overflow-x-auto px-4 py-3">
          <div
            className="grid items-center gap-x-1 gap-y-2"
            style={{
              gridTemplateColumns: `220px repeat(${shown.length}, minmax(36px, 1fr))`,
              minWidth: Math.max(760, 300 + 42 * shown.length),
            }}
          >
            <span className="text-[11px] tracking-[0.04em] text-muted-foreground uppercase">
              {t('allocation.edit.colAccount')}
            </span>
            {shown.map((month, index) => (
              <span key={month} className="tnum text-center text-caption text-muted-foreground">
                {index === 0 || month.endsWith('-01') ? month.slice(2) : Number(month.slice(5))}
              </span>
            ))}
            {byCoverage(accounts, coverage, shown.at(-1)!, nameOf).map(account => (
              <div key={accountKey(account)} className="contents">
                <Identity
                  mark={<ProviderLogo type={info(account)?.accountType} />}
                  name={nameOf(account)}
                  id={account.accountId}
                />
                {shown.map(month => (
                  <CoverageCell
                    key={month}
                    account={account}
                    month={month}
                    coverage={coverage}
                    onClick={() => onOpenAccount(account, month)}
                  />
                ))}
              </div>
            ))}
          </div>
        </div>
      )}
    </section>
  );
}

interface CoverageCellProps {
  account: BoundAccount;
  month: string;
  coverage: CoverageByMonth;
  onClick: () => void;
}

function CoverageCell({ account, month, coverage, onClick }: CoverageCellProps) {
  const { t } = useTranslation('bills');
  const cell = cellOf(coverage, month, account);
  if (coverage.get(month)?.status === 'error' || cell?.status === 'error') {
    return <FailedCoverageMonth hint={t('allocation.edit.coverageLoadFailed')} />;
  }
  if (!cell || cell.count <= 0) {
    return <CoverageMonth percent={undefined} hint={t('allocation.edit.coverageNoBill')} onClick={onClick} />;
  }
  const percent = cellPercent(cell);
  const { count, unassigned } = cell;
  const tip = { month, pct: percent.toFixed(2), done: count - unassigned, count };
  return <CoverageMonth percent={percent} hint={t('allocation.edit.coverageTip', tip)} onClick={onClick} />;
}

/** One request for each year has the figures of every account. */
function useCoverage(domainId: string, rulesetId: string, months: readonly string[]) {
  const years = [...new Set(months.map(month => month.slice(0, 4)))];
  return useQueries({
    queries: years.map(year => ({
      queryKey: [...qk.allocation.coverage(domainId, rulesetId, year, 'all'), 'accounts'],
      queryFn: async () =>
        requireQuerySuccess(await AllocationService.coverage(domainId, rulesetId, year, undefined, true)),
      staleTime: 60_000,
    })),
    combine: results => {
      const records = results.flatMap(({ data }) => data?.data?.list ?? []);
      return {
        coverage: new Map(records.map(record => [record.month, record])),
        loading: results.some(({ isLoading }) => isLoading),
        // An engine that can't tell accounts apart would leave every cell empty, as if there were no bills.
        failed:
          results.some(({ data, isError }) => isError && !data) ||
          records.some(({ count, accounts }) => count > 0 && !accounts),
        retry: () => Promise.all(results.map(({ refetch }) => refetch())),
      };
    },
  });
}
