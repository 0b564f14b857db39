import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { PeriodKey } from '#common/period.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import type { K8sSpan, K8sTrendPoint } from '#page/api/K8sService.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';
import { useK8sTrend } from '#page/api/useK8sTrend.ts';
import { MonthLink } from '#page/components/table/MonthLink.tsx';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { partOfMonth } from '#common/partOfMonth.ts';
import { CostTable } from './CostTable.tsx';
import { k8sMoneyColumns, type K8sMoneyRow } from './k8sMoneyColumns.ts';

export interface K8sPeriodTableProps extends K8sScope, K8sSpan {
  onOpenPeriod: (period: string) => void;
}

interface PeriodRow extends K8sMoneyRow {
  timestamp: string;
  /** What it is called and opens as: a part of a month by its days. */
  period: PeriodKey;
  idle: number;
}

const column = tableColumns<PeriodRow>();
const COMPACT_BELOW = 880;
const search = searchFilterFn<PeriodRow>(({ period }) => period);

const toRow = ({ timestamp, gross, invoice, coupon, total, idle }: K8sTrendPoint, period: PeriodKey): PeriodRow => ({
  timestamp,
  period,
  price: gross ?? 0,
  invoiceCurr: invoice ?? 0,
  invoicePrev: 0,
  coupon: coupon ?? 0,
  paymentCurr: total ?? 0,
  paymentPrev: 0,
  idle: idle ?? 0,
});

/** A cluster's cost by months or days, each of which leads to its own bill. */
export function K8sPeriodTable({ granularity, from, to, onOpenPeriod, ...scope }: K8sPeriodTableProps) {
  const { currency } = scope;
  const { t } = useTranslation('k8s');
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);
  const { data, loading, refreshing, cause, refresh } = useK8sTrend(scope, { granularity, from, to });
  const rows = useMemo(() => {
    const periodOf = (timestamp: string) => {
      const part = granularity === 'monthly' && partOfMonth(timestamp, { from, to });
      return part ? `${part.start}~${part.end}` : timestamp;
    };
    return (data ?? []).map(point => toRow(point, periodOf(point.timestamp)));
  }, [data, granularity, from, to]);
  const columns = useMemo<TableColumnDef<PeriodRow>[]>(
    () => [
      column.accessor('timestamp', {
        header: t('table.period'),
        cell: ({ row: { original } }) => (
          <MonthLink
            month={original.period}
            title={t('table.openPeriod', { period: original.period })}
            onOpen={onOpenPeriod}
          />
        ),
      }),
      column.accessor('idle', {
        header: t('cards.idle'),
        cell: ({ row: { original } }) => <IdleCell {...original} currency={currency} />,
        meta: { align: 'right' },
      }),
      ...k8sMoneyColumns<PeriodRow>({
        t,
        currency,
        withChange: false,
        roomy: !compact,
        meta: { payment: PINNED_LAST },
      }),
    ],
    [t, currency, compact, onOpenPeriod],
  );
  return (
    <div ref={ref}>
      <CostTable
        rows={rows}
        columns={columns}
        search={search}
        sortBy="timestamp"
        model={{ getRowId: ({ timestamp }) => timestamp }}
        loading={loading}
        error={cause}
        searchPlaceholder={t('table.searchPeriod')}
        onRefresh={refresh}
        refreshing={refreshing}
        refreshSuccessMessage={t('table.refreshDone')}
        refreshErrorMessage={t('table.refreshFailed')}
      />
    </div>
  );
}

function IdleCell({ idle, paymentCurr, currency }: PeriodRow & { currency: string }) {
  const share = paymentCurr > EPSILON ? (idle / paymentCurr) * 100 : 0;
  return (
    <span className="tnum inline-flex flex-col items-end align-middle leading-[17px]">
      <span className="text-warning">{formatCurrency(idle, currency)}</span>
      <span className="text-[11px] leading-[14px] text-muted-foreground">{percentText(share)}</span>
    </span>
  );
}
