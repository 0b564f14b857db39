import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { EPSILON } from '#common/money.ts';
import { DonutChart } from './DonutChart.tsx';

export interface PieRow {
  groupKey: string;
  groupKeyDesc?: string | undefined;
  payment: { curr: { total: number } };
  invoice: { curr: { total: number } };
}

interface BillPieChartProps {
  bills: readonly PieRow[];
  currency: string;
  /** Which part of the bill these are, where they aren't all of it. */
  part?: string | undefined;
}

function MetricPieChart(props: BillPieChartProps & { metric: Metric; caption: string }) {
  const { bills, currency, part, metric, caption } = props;
  const data = useMemo(
    () =>
      bills
        .map(row => ({ name: row.groupKey || (row.groupKeyDesc ?? ''), value: row[metric].curr.total }))
        .filter(({ value }) => Math.abs(value) > EPSILON),
    [bills, metric],
  );
  return <DonutChart data={data} currency={currency} caption={part ? `${caption}\n${part}` : caption} />;
}

/** What was paid, by provider, service, account or tag value. */
export function PaymentPieChart(props: BillPieChartProps) {
  const { t } = useTranslation('bills');
  return <MetricPieChart {...props} metric="payment" caption={t('charts.legendPayment')} />;
}

/** What was invoiced, by provider, service, account or tag value. */
export function InvoicePieChart(props: BillPieChartProps) {
  const { t } = useTranslation('bills');
  return <MetricPieChart {...props} metric="invoice" caption={t('charts.legendInvoice')} />;
}
