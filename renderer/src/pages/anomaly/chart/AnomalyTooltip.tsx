import { TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { TooltipState } from '#page/components/charts/ChartTooltip.tsx';
import { TooltipBox } from '#page/components/charts/TooltipBox.tsx';
import { IGNORED_REASON_KEY } from '../days/anomalyRange.ts';
import type { AnomalyChartPoint } from './anomalyPoints.ts';
import { TipRow } from './TipRow.tsx';

interface AnomalyTooltipProps extends Pick<TooltipState, 'active' | 'payload'> {
  currency: string;
  billType: Metric;
  compact: boolean;
}

/** What a day came to, what was expected, and what the engine made of it. */
export function AnomalyTooltip({ active, payload, currency, billType, compact }: AnomalyTooltipProps) {
  const { t } = useTranslation('bills');
  const point = payload?.[0]?.payload as AnomalyChartPoint | undefined;
  if (!active || !point || point.value === null) return null;
  const money = (amount: number | null) => formatCurrency(amount ?? 0, currency);
  const ignoredKey = IGNORED_REASON_KEY[point.ignoredReason ?? 'other'];
  const bound = (amount: number | null) => (amount === null ? '—' : money(amount));

  if (compact) {
    return (
      <TooltipBox heading={point.time}>
        <TipRow label={t(`usage.${billType}`)} value={money(point.value)} />
        <TipRow
          label={t('anomaly.expected')}
          value={point.band ? `${money(point.lower)} – ${money(point.upper)}` : '—'}
        />
        {point.isAnomaly && <div className="font-medium text-warning">{`⚠ ${t('anomaly.legendAnomaly')}`}</div>}
      </TooltipBox>
    );
  }
  return (
    <TooltipBox heading={`${point.time} ${t(`usage.${billType}`)}`}>
      {point.isAnomaly && (
        <>
          <TipRow
            label={t('anomaly.tipDiagnosis')}
            value={<TriangleAlert aria-label={t('anomaly.legendAnomaly')} className="size-3.5 text-warning" />}
          />
          <TipRow
            label={t('anomaly.tipAmount')}
            value={<Deviation amount={deviationOf(point)} currency={currency} />}
          />
        </>
      )}
      {!point.isAnomaly && point.ignored && (
        <TipRow label={t('anomaly.tipDiagnosis')} value={<span className="text-warning">{t(ignoredKey)}</span>} />
      )}
      <TipRow label={t('usage.invoice')} value={money(point.invoice)} color="rgb(var(--destructive))" />
      <TipRow label={t('usage.coupon')} value={money(point.coupon)} />
      <TipRow label={t('usage.payment')} value={money(point.payment)} color="rgb(var(--info))" />
      <TipRow label={t('anomaly.lower')} value={bound(point.lower)} />
      <TipRow label={t('anomaly.upper')} value={bound(point.upper)} />
    </TooltipBox>
  );
}

/** How far a flagged day lies outside its band. */
export function deviationOf({ value, upper, lower }: Pick<AnomalyChartPoint, 'value' | 'upper' | 'lower'>): number {
  const amount = value ?? 0;
  return upper !== null && amount > upper ? amount - upper : amount - (lower ?? 0);
}

function Deviation({ amount, currency }: { amount: number; currency: string }) {
  const above = amount >= 0;
  return (
    <span className={above ? 'text-destructive' : 'text-success'}>
      {`${above ? '▲' : '▼'} ${formatCurrency(Math.abs(amount), currency)}`}
    </span>
  );
}
