/*
 * Shows one day of a daily chart: its amount on top, then a ranked list of its largest groups.
 * Everything is read from the hovered point, not from the values of the drawn series. On a
 * forecast day the amount comes from the estimate's key instead of the metric's.
 */
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { TooltipState } from './ChartTooltip.tsx';
import { type DailyPoint, estimateKey } from './dailyPoints.ts';
import { TooltipBox } from './TooltipBox.tsx';
import { TooltipTotal } from './TooltipTotal.tsx';

type DailyTooltipProps = Pick<TooltipState, 'active' | 'payload'> & {
  currency: string;
  accentColor?: string | undefined;
  metric?: Metric | undefined;
};

const MAX_GROUPS = 5;

/** A day's amount and its largest groups. */
export function DailyTooltip({ active, payload, currency, accentColor, metric = 'payment' }: DailyTooltipProps) {
  const { t } = useTranslation('bills');
  // The first entry is enough, as it carries the whole point; without entries this is undefined
  // and nothing is drawn.
  const point = payload?.[0]?.payload as DailyPoint | undefined;
  if (!active || !point) return null;
  // The metric that isn't charted stands in small print under each group.
  const other = metric === 'payment' ? 'invoice' : 'payment';
  const money = (amount: number) => formatCurrency(amount, currency);
  // Ranked by the charted metric, so the same day can list other groups for payment than for
  // invoice. toSorted leaves the point's own array alone, which the chart goes on using.
  const groups = point.groups.toSorted((one, two) => two[metric] - one[metric]).slice(0, MAX_GROUPS);
  return (
    <TooltipBox heading={point.date}>
      <TooltipTotal
        amount={point[point.forecast ? estimateKey(metric) : metric] ?? 0}
        currency={currency}
        forecast={point.forecast}
        color={accentColor}
      />
      {groups.length > 0 && (
        <ol className="mt-1.5 flex flex-col gap-1 border-t border-rule pt-1.5">
          {groups.map((group, index) => (
            <li key={index} className="grid grid-cols-[1rem_minmax(0,1fr)_auto] gap-x-1 leading-4">
              <span className="tnum text-muted-foreground">{index + 1}</span>
              <span className="truncate">{group.name}</span>
              <span className="tnum pl-3 text-right font-medium">{money(group[metric])}</span>
              <span className="col-start-2 text-[11px] text-muted-foreground">{t(`usage.${other}`)}</span>
              <span className="tnum text-right text-[11px] text-muted-foreground">{money(group[other])}</span>
            </li>
          ))}
        </ol>
      )}
    </TooltipBox>
  );
}
