import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { monthlyBillsByAccount } from '#common/allocationRows.ts';
import type { UBill } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { providerName } from '#page/config/providers.ts';
import { providerRows, serviceRows } from '../aggregate/billRows.ts';
import { BillRowsTable } from '../aggregate/BillRowsTable.tsx';
import { DBillAccountDetail } from '../allocated/DBillAccountDetail.tsx';
import { RequestTimestamps, timestampsOf } from '../allocated/RequestTimestamps.ts';
import { type AllocatedBill, allocatedBills } from './allocatedBills.ts';
import type { AllocationSource } from './AllocationOverview.tsx';

interface AllocationTablesProps extends AllocationSource {
  bill: UBill;
  /** The bills that it was merged from. */
  buckets: readonly UBill[];
  onRefresh: () => Promise<unknown>;
}

/** Only a range has several. */
const PERIODS = { value: 'period', key: 'allocation.viewByPeriod' } as const;
const VIEWS = [
  { value: 'group', key: 'allocation.viewByGroup' },
  { value: 'unit', key: 'allocation.viewByUnit' },
  { value: 'provider', key: 'pbill.viewProvider' },
  { value: 'account', key: 'allocation.viewByAccount' },
] as const;

/** A bill by service, cost centre, provider or account, each of which opens into what it is made of. */
export function AllocationTables({ bill, buckets, onRefresh, ...place }: AllocationTablesProps) {
  const { t } = useTranslation('bills');
  const [chosen, setView] = useState<(typeof VIEWS)[number]['value'] | 'period'>('group');
  const isRange = buckets.length > 1;
  const source = place;
  const view = chosen === 'period' && !isRange ? 'group' : chosen;
  const byResource = t('allocation.byResource');
  const accounts = useMemo(() => allocatedBills(bill, byResource), [bill, byResource]);
  const { currency } = source;
  const accountTable = (bills: readonly AllocatedBill[], unitId = source.unitId) => (
    <AccountTable {...source} unitId={unitId} accounts={bills} buckets={buckets} />
  );

  function table() {
    if (view === 'account')
      return <AccountTable {...source} accounts={accounts} buckets={buckets} onRefresh={onRefresh} />;
    if (view === 'period') {
      return (
        <BillRowsTable
          key={view}
          rows={buckets.map(bucket => ({
            id: bucket.timestamp,
            name: bucket.timestamp,
            money: bucket,
            canExpand: (bucket.billByAccount ?? []).length > 0,
            bucket,
          }))}
          sortBy="name"
          heading={t('allocation.period')}
          currency={currency}
          empty={t('allocation.noData')}
          renderDetail={({ bucket }) => (
            <AccountTable {...source} accounts={allocatedBills(bucket, byResource)} buckets={[bucket]} />
          )}
          onRefresh={onRefresh}
        />
      );
    }
    if (view === 'unit') {
      return (
        <BillRowsTable
          key={view}
          rows={(bill.children ?? []).map(unit => ({
            id: unit.id,
            name: unit.shortName || unit.fullName,
            money: unit,
            canExpand: (unit.billByAccount ?? []).length > 0,
            unit,
          }))}
          heading={t('allocation.unit')}
          currency={currency}
          searchPlaceholder={t('allocation.searchUnits')}
          empty={t('allocation.noChildUnits')}
          renderDetail={({ unit }) => accountTable(allocatedBills(unit, byResource), unit.id)}
          onRefresh={onRefresh}
        />
      );
    }
    if (view === 'provider') {
      return (
        <BillRowsTable
          key={view}
          rows={providerRows(accounts).map(({ type, bills, money }) => ({
            id: type,
            type,
            name: providerName(type),
            sub: t('pbill.fleetAccountCount', { count: bills.length }),
            money,
            canExpand: money.payment.curr.total > EPSILON,
          }))}
          heading={t('pbill.provider')}
          currency={currency}
          empty={t('allocation.noAccounts')}
          renderDetail={({ type }) => accountTable(accounts.filter(account => account.type === type))}
          onRefresh={onRefresh}
        />
      );
    }
    return (
      <BillRowsTable
        key={view}
        rows={serviceRows(accounts).map(row => ({
          ...row,
          id: `${row.type} ${row.service}`,
          name: row.service,
          canExpand: true,
        }))}
        heading={t('allocation.group')}
        currency={currency}
        searchPlaceholder={t('allocation.searchGroups')}
        empty={t('pbill.noGroups')}
        renderDetail={({ parts }) => (
          <BillRowsTable
            toolbar={false}
            rows={parts.map(({ bill: account, group }, index) => ({
              id: `${account.id} ${index}`,
              type: account.type,
              name: account.name,
              ...(group.unitName && { sub: group.unitName }),
              money: group,
              canExpand: false,
            }))}
            heading={t('pbill.account')}
            currency={currency}
            empty={t('allocation.noAccounts')}
            renderDetail={() => null}
          />
        )}
        onRefresh={onRefresh}
      />
    );
  }
  return (
    <div className="rounded-card border border-border bg-card">
      <SegmentedSwitch
        className="m-2 w-fit"
        ariaLabel={t('toolbox.viewType')}
        value={view}
        onChange={setView}
        options={[...VIEWS, ...(isRange ? [PERIODS] : [])].map(({ value, key }) => ({ value, label: t(key) }))}
      />
      {table()}
    </div>
  );
}

interface AccountTableProps extends AllocationSource {
  accounts: readonly AllocatedBill[];
  buckets: readonly UBill[];
  /** Absent in a table inside another. */
  onRefresh?: () => Promise<unknown>;
}

function AccountTable({ accounts, buckets, onRefresh, ...source }: AccountTableProps) {
  const { t } = useTranslation('bills');
  const timestamps = useMemo(() => timestampsOf(buckets), [buckets]);
  const periods = useMemo(() => monthlyBillsByAccount(buckets, buckets[0]?.granularity), [buckets]);
  const months = useMemo(() => buckets.map(({ timestamp }) => timestamp), [buckets]);
  return (
    <BillRowsTable
      toolbar={Boolean(onRefresh)}
      rows={accounts.map(account => ({
        id: account.id,
        type: account.type,
        name: account.name,
        sub: account.account.mountPoint
          ? `${account.account.accountId} · ${t('allocation.mounted')}`
          : account.account.accountId,
        money: account,
        canExpand: (account.groups ?? []).length > 0,
        account,
      }))}
      heading={t('pbill.account')}
      currency={source.currency}
      searchPlaceholder={t('allocation.searchAccounts')}
      empty={t('allocation.noAccounts')}
      renderDetail={({ account }) => (
        <RequestTimestamps value={timestamps}>
          <DBillAccountDetail
            {...source}
            account={account.account}
            drillAccounts={[account.account]}
            drillRootLabel={t('allocation.viewByAccount')}
            month={months[0] ?? ''}
            months={months}
            monthlyBills={periods.get(account.id)}
            granularity={account.granularity}
          />
        </RequestTimestamps>
      )}
      onRefresh={onRefresh}
    />
  );
}
