import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { cn } from '../classNames.ts';
import { drawnItems } from './addUp.ts';
import { type LegendItem, LegendList } from './LegendList.tsx';
import { RingChart, type RingSlice } from './RingChart.tsx';

export interface PieGroup extends RingSlice {
  /** Named without their group. */
  items: readonly RingSlice[];
}

interface NestedPieProps {
  groups: readonly PieGroup[];
  /** The outer ring is that of the groups, and the inner one that of their items. */
  itemsInside?: boolean;
  /** Of the outer ring's slices. */
  outline?: number;
  cornerRadius?: number;
  outerOpacity?: number;
  metric: Metric;
  currency: string;
  legends: readonly { title?: string; items: readonly LegendItem[] }[];
}

/** Groups and their items in two rings around their total, with a legend for each: side by side where there is room. */
export function NestedPie(props: NestedPieProps) {
  const { groups, itemsInside = false, outline = 1, cornerRadius, outerOpacity, metric, currency, legends } = props;
  const { t } = useTranslation('bills');
  const total = groups.reduce((sum, { value }) => sum + value, 0);
  const items = groups.flatMap(group =>
    drawnItems(group.value, group.items).map(item => ({ ...item, name: `${group.name} · ${item.name}` })),
  );
  const [inner, outer] = itemsInside ? [items, groups] : [groups, items];
  return (
    <div className="@container flex h-full min-h-0 items-center gap-4">
      <div className="h-full min-w-0 flex-1">
        <RingChart
          rings={[
            // Lines keep the slices half a degree apart. Angles between them would turn the rings against each other.
            { slices: inner, inner: 42, outer: 60, outline: 1 },
            { slices: outer, inner: 64, outer: 82, outline, cornerRadius, opacity: outerOpacity },
          ]}
          caption={t(metric === 'invoice' ? 'charts.legendInvoice' : 'charts.legendPayment')}
          total={total}
          currency={currency}
        />
      </div>
      <div
        className={cn(
          'grid max-h-full w-[44%] max-w-[340px] gap-x-5 gap-y-3 overflow-y-auto py-2 pr-3',
          legends.length > 1 && '@min-[840px]:w-[66%] @min-[840px]:max-w-[600px] @min-[840px]:grid-cols-2',
        )}
      >
        {legends.map(({ title, items: entries }) => (
          <LegendList key={title ?? ''} title={title} items={entries} total={total} currency={currency} />
        ))}
      </div>
    </div>
  );
}
