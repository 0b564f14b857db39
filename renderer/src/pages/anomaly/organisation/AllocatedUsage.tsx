import { useTranslation } from 'react-i18next';
import type { Granularity, UBillAccount, UsageGroup } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { MoneyCell } from '#page/components/table/MoneyCell.tsx';

interface AllocatedUsageProps {
  account: UBillAccount;
  granularity: Granularity;
  /** The day or the month. */
  timestamp: string;
  currency: string;
  /** Absent: all of them. */
  chargeType?: string;
  domainId: string;
  groupId: string;
  rulesetId: string;
}

const headCell = 'h-7 px-3 text-[11px] font-medium tracking-[0.04em] text-muted-foreground uppercase';

/** What a cost centre bears of one account in one period, by charge item. */
export function AllocatedUsage({
  account,
  granularity,
  timestamp,
  currency,
  chargeType = '',
  domainId,
  groupId,
  rulesetId,
}: AllocatedUsageProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { accountId, mountPoint } = account;
  // The mounted part of an account is asked for under its mount.
  const unitId = mountPoint ? `${mountPoint.id}-${mountPoint.unitIdRemote || mountPoint.domainIdRemote}` : groupId;
  const { data, loading, error, refresh } = useAsyncData(
    () =>
      BillsService.getUBillUsage(
        domainId,
        unitId,
        {
          rulesetId,
          granularity,
          timestamp,
          toCurrency: currency,
          accountId,
          groupKey: '',
          chargeType,
          iterateAll: true,
        },
        rbacAccessId,
      ),
    [domainId, unitId, rulesetId, granularity, timestamp, currency, accountId, chargeType, rbacAccessId],
  );
  if (loading) return <LoadingState variant="table" label={t('loading')} />;
  if (!data) return <QueryErrorState error={error} onRetry={refresh} />;
  const rows = data.data?.dataPlane?.usage?.usageList ?? [];
  if (rows.length === 0) return <p className="py-8 text-center text-muted-foreground">{t('usage.empty')}</p>;
  return (
    <div className="overflow-x-auto rounded-card border border-border">
      <table className="w-full border-collapse">
        <thead>
          <tr>
            <th className={`${headCell} text-left`}>{t('chargeItem.service')}</th>
            <th className={`${headCell} text-left`}>{t('anomaly.causeChargeItem')}</th>
            <th className={`${headCell} text-right`}>{t('usage.usage')}</th>
            <th className={`${headCell} text-right`}>{t('usage.invoice')}</th>
            <th className={`${headCell} text-right`}>{t('usage.payment')}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(row => (
            <UsageRow key={`${row.unitId} ${row.uniqKey}`} row={row} currency={currency} />
          ))}
        </tbody>
      </table>
    </div>
  );
}

function UsageRow({ row, currency }: { row: UsageGroup; currency: string }) {
  const { payment, invoice } = row.bill;
  const [usage] = row.usageByUnit ?? [];
  return (
    <tr className="h-9 border-t border-rule">
      <td className="max-w-48 truncate px-3" title={row.serviceName}>
        {row.serviceName || '—'}
      </td>
      <td className="max-w-64 truncate px-3" title={row.chargeItemName}>
        {row.chargeItemName || '—'}
      </td>
      <td className="tnum px-3 text-right whitespace-nowrap">
        {usage ? `${usage.curr.toLocaleString(undefined, { maximumFractionDigits: 2 })} ${usage.unit}` : '—'}
      </td>
      <td className="px-3 text-right">
        <MoneyCell value={invoice.curr.total} previous={invoice.prev.total} currency={currency} />
      </td>
      <td className="px-3 text-right">
        <MoneyCell value={payment.curr.total} previous={payment.prev.total} currency={currency} pill />
      </td>
    </tr>
  );
}
