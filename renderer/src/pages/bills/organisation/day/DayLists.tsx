import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { AllocatedResource, Metric, UBillAccount } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import { shareText } from '#common/numberText.ts';
import type { ReadResult } from '#page/api/useRead.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { Select } from '#page/components/Select.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import type { DayGroup } from './dayGroups.ts';

type Money = (value: number) => string;

/** What an account is called. */
type NameOf = (account: UBillAccount) => string;

interface DayGroupListProps {
  groups: readonly DayGroup[];
  /** What the shares are shares of. */
  whole: number;
  nameOf: NameOf;
  money: Money;
}

/** What was used on demand. */
export function DayGroupList({ groups, whole, nameOf, money }: DayGroupListProps) {
  const { t } = useTranslation('bills');
  if (groups.length === 0) return <p className="text-muted-foreground">{t('costCalendar.emptyGroups')}</p>;
  return (
    <ul>
      {groups.map(({ id, account, name, groupKey, amount }) => (
        <Line
          key={id}
          type={account.accountType}
          name={name}
          sub={`${nameOf(account)} · ${groupKey}`}
          amount={money(amount)}
        >
          <span title={t('costCalendar.dayShare')} className="tnum w-14 text-right text-muted-foreground">
            {whole > 0 && amount >= 0 ? shareText(amount / whole) : '—'}
          </span>
        </Line>
      ))}
    </ul>
  );
}

interface DayAccountsProps {
  accounts: readonly UBillAccount[];
  amountOf: (account: UBillAccount) => number;
  nameOf: NameOf;
  money: Money;
}

/** Whose subscriptions are expected to be charged. */
export function DayAccounts({ accounts, amountOf, nameOf, money }: DayAccountsProps) {
  const { t } = useTranslation('bills');
  return (
    <>
      <p className="mb-2 text-caption text-muted-foreground">{t('costCalendar.forecastHint')}</p>
      {accounts.length === 0 && <p className="text-muted-foreground">{t('subscriptionCalendar.emptyDay')}</p>}
      <ul>
        {accounts.map(account => (
          <Line
            key={acctKey(account)}
            type={account.accountType}
            name={nameOf(account)}
            amount={money(amountOf(account))}
          />
        ))}
      </ul>
    </>
  );
}

interface DayResourcesProps {
  read: ReadResult<{ summaries: AllocatedResource[] }>;
  accounts: readonly UBillAccount[];
  /** Whose resources these are. */
  account: UBillAccount | undefined;
  onAccountChange: (key: string) => void;
  metric: Metric;
  nameOf: NameOf;
  money: Money;
}

/** What one account's subscriptions were charged. */
export function DayResources(props: DayResourcesProps) {
  const { read, accounts, account, onAccountChange, metric, nameOf, money } = props;
  const { t } = useTranslation(['bills', 'common']);
  const { data, loading, cause, refresh } = read;

  function list() {
    if (loading) return <LoadingState variant="table" label={t('loading')} />;
    if (cause) {
      const title = t('common:state.loadFailed');
      return <StatePanel variant="inline" kind="error" title={title} error={cause} onRetry={refresh} />;
    }
    if (!account || !data?.summaries.length) {
      return <p className="text-muted-foreground">{t('subscriptionCalendar.emptyDay')}</p>;
    }
    return data.summaries.map(summary => (
      <ResourceCard key={summary.mrn} summary={summary} account={account} metric={metric} money={money} />
    ));
  }
  return (
    <div className="flex flex-col gap-3">
      {accounts.length > 1 && account && (
        <Select
          ariaLabel={t('aggregateBrief.summaryAccount')}
          value={acctKey(account)}
          onChange={onAccountChange}
          options={accounts.map(each => ({ value: acctKey(each), label: nameOf(each) }))}
        />
      )}
      {list()}
    </div>
  );
}

interface ResourceCardProps {
  summary: AllocatedResource;
  account: UBillAccount;
  metric: Metric;
  money: Money;
}

function ResourceCard({ summary, account, metric, money }: ResourceCardProps) {
  const { t } = useTranslation('bills');
  const { alias, resourceId, mrn, coverage = Number.NaN } = summary;
  const facts = [
    account.accountName || account.accountId,
    summary.serviceName || summary.serviceCode,
    summary.regionName || summary.regionCode,
    `${t('bill.coverage')} ${Number.isFinite(coverage) ? shareText(coverage, 0) : '—'}`,
  ];
  return (
    <section className="rounded-card border border-border px-3 py-2.5">
      <div className="flex items-baseline justify-between gap-3">
        <h4 className="min-w-0 font-medium wrap-anywhere">{alias || resourceId || mrn}</h4>
        <span className="tnum font-medium whitespace-nowrap">{money(summary[metric].curr.subscription)}</span>
      </div>
      {alias && resourceId && resourceId !== alias && (
        <div className="font-mono text-[11px] leading-4 wrap-anywhere text-muted-foreground">{resourceId}</div>
      )}
      <div className="mt-2 flex items-center gap-2 text-caption text-muted-foreground">
        <ProviderLogo type={account.accountType || summary.accountType} size="xs" />
        <span className="min-w-0 wrap-anywhere">{facts.filter(Boolean).join(' · ')}</span>
      </div>
    </section>
  );
}

interface LineProps {
  type: string;
  name: string;
  sub?: string;
  amount: string;
  /** At the end of the line. */
  children?: ReactNode;
}

function Line({ type, name, sub, amount, children }: LineProps) {
  return (
    <li className="flex items-center gap-2.5 border-t border-rule py-2 first:border-0">
      <ProviderLogo type={type} />
      <span className="min-w-0 flex-1">
        <span title={name} className="block truncate">
          {name}
        </span>
        {sub && (
          <span title={sub} className="block truncate text-[11px] leading-4 text-muted-foreground">
            {sub}
          </span>
        )}
      </span>
      <span className="tnum font-medium whitespace-nowrap">{amount}</span>
      {children}
    </li>
  );
}
