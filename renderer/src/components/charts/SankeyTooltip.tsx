/*
 * Shows the name and money amount of the chart entry under the pointer, read from the first item
 * of the payload.
 */
import { formatCurrency } from '#common/money.ts';
import type { TooltipState } from './ChartTooltip.tsx';
import { TooltipBox } from './TooltipBox.tsx';

type SankeyTooltipProps = Pick<TooltipState, 'active' | 'payload'> & { currency: string };

export function SankeyTooltip({ active, payload, currency }: SankeyTooltipProps) {
  const entry = payload?.[0];
  // While inactive or without a payload nothing is drawn, not even an empty box; a missing value
  // further down counts as 0.
  if (!active || !entry) return null;
  // The library joins the two ends of a link this way.
  const name = String(entry.name ?? '').replace(' - ', ' → ');
  return (
    <TooltipBox>
      <div className="flex items-baseline gap-4">
        {name && <span className="min-w-0 wrap-anywhere text-muted-foreground">{name}</span>}
        <span className="tnum ml-auto font-medium whitespace-nowrap">
          {formatCurrency(Number(entry.value ?? 0), currency)}
        </span>
      </div>
    </TooltipBox>
  );
}
