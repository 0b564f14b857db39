import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillFilters, Metric } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { EPSILON } from '#common/money.ts';
import type { PeriodKey } from '#common/period.ts';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { NestedTreemap } from '#page/components/charts/NestedTreemap.tsx';
import { ChargeItemBars } from './ChargeItemBars.tsx';
import { ChargeItemPie } from './ChargeItemPie.tsx';
import { aggregate, chargeItemLabel, rankChargeItems } from './chartGroups.ts';
import type { TreemapPick } from './TreemapPick.ts';
import { TreemapUsageModal } from './TreemapUsageModal.tsx';
import type { UsageChartRow } from './toUsageChartRows.ts';

/** What the usage behind a charge item is read with. */
export interface ChartDrill extends BillFilters {
  /** Names the account. */
  abill: ABill;
  groupBy: string;
  /** First and last period. */
  start: PeriodKey;
  end: PeriodKey;
}

interface GroupChargeItemChartProps {
  rows: readonly UsageChartRow[];
  metric: Metric;
  currency: string;
  /** "bar", "pie" or "treemap". */
  chartType: string;
  /** Compare with the period before, where the chart has room for it. */
  showDelta?: boolean;
  /** Makes the treemap's leaves open their usage. */
  drill?: ChartDrill | undefined;
  /** What the groups split into, where that isn't charge items. */
  itemsTitle?: string;
}

/** How a bill's groups split into charge items. */
export function GroupChargeItemChart({
  rows,
  metric,
  currency,
  chartType,
  showDelta = true,
  drill,
  itemsTitle,
}: GroupChargeItemChartProps) {
  const { t } = useTranslation('bills');
  const [pick, setPick] = useState<TreemapPick | null>(null);
  const groups = useMemo(() => aggregate(rows, metric, showDelta), [rows, metric, showDelta]);
  const ranked = useMemo(() => rankChargeItems(groups), [groups]);
  const isBars = chartType !== 'pie' && chartType !== 'treemap';
  if (!groups.some(({ total }) => isBars || total > EPSILON)) {
    return <ChartEmpty message={t('billOverview.briefView.noData')} />;
  }
  const shares = { groups, ranked, currency };
  if (isBars) return <ChargeItemBars {...shares} />;
  if (chartType === 'pie') return <ChargeItemPie {...shares} metric={metric} itemsTitle={itemsTitle} />;
  return (
    <>
      <NestedTreemap
        groups={groups}
        currency={currency}
        onLeafClick={drill && ((group, item) => setPick(chargeItemPick(rows, drill, group, item)))}
      />
      <TreemapUsageModal pick={pick} currency={currency} onClose={() => setPick(null)} />
    </>
  );
}

/** What a leaf opens, found by the labels that it shows. */
function chargeItemPick(
  rows: readonly UsageChartRow[],
  { abill, groupBy, start, end, filterDimensions, filterTags }: ChartDrill,
  groupLabel: string,
  chargeItemKey: string,
): TreemapPick | null {
  const row = rows.find(each => groupKeyLabel(each.groupKey) === groupLabel && chargeItemLabel(each) === chargeItemKey);
  if (!row) return null;
  return {
    abill: { ...abill, timestamp: end, groupBy },
    groupKey: row.groupKey.key,
    groupLabel,
    chargeItemKey,
    start,
    end,
    filterDimensions,
    ...(filterTags && { filterTags }),
  };
}
