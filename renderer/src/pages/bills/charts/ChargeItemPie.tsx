import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { foldGroups } from '#page/components/charts/treemapTree.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { ChartGroup, ChartItem } from './chartGroups.ts';
import { LegendList } from './LegendList.tsx';
import { RingChart } from './RingChart.tsx';

export interface ChargeItemShares {
  groups: readonly ChartGroup[];
  ranked: readonly ChartItem[];
  currency: string;
}

const TOP_ITEMS = 10;

/** Groups in the inner ring, and what each consists of beside it in the outer one. */
export function ChargeItemPie({
  groups,
  ranked,
  currency,
  kind,
  itemsTitle,
}: ChargeItemShares & { kind: Metric; itemsTitle?: string | undefined }) {
  const { t } = useTranslation('bills');
  const { colors, axisTick } = useChartTheme();
  const colorAt = (index: number) => colors[index % colors.length]!;
  const itemColors = new Map(ranked.map(({ name }, rank) => [name, colorAt(rank)]));
  const shown = foldGroups(groups, t('charts.others'));
  const total = shown.reduce((sum, group) => sum + group.total, 0);

  const inner = shown.map((group, index) => ({ name: group.name, value: group.total, fill: colorAt(index) }));
  const outer = shown.flatMap(group =>
    group.items.map(({ name, value }) => ({
      name: `${group.name} · ${name}`,
      value,
      fill: itemColors.get(name) ?? axisTick,
    })),
  );
  const entries = inner.map(({ name, value, fill }, index) => ({ key: `${index}`, name, value, color: fill }));
  return (
    <div className="flex h-full min-h-0 items-center gap-4">
      <div className="h-full min-w-0 flex-1">
        <RingChart
          rings={[
            // Lines keep the slices half a degree apart. Angles between them would turn the rings against each other.
            { slices: inner, inner: 42, outer: 60, outline: 1 },
            { slices: outer, inner: 64, outer: 82, outline: 1 },
          ]}
          caption={t(kind === 'invoice' ? 'charts.legendInvoice' : 'charts.legendPayment')}
          total={total}
          currency={currency}
        />
      </div>
      <div className="flex max-h-full w-[240px] max-w-[46%] flex-col gap-3 overflow-y-auto py-2 pr-3">
        <LegendList title={t('pbill.group')} items={entries} total={total} currency={currency} />
        <LegendList
          title={itemsTitle ?? t('allocation.sideChargeItem')}
          items={ranked
            .slice(0, TOP_ITEMS)
            .map(({ name, value }, rank) => ({ key: name, name, value, color: colorAt(rank) }))}
          total={total}
          currency={currency}
        />
      </div>
    </div>
  );
}
