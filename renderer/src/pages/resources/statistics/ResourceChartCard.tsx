import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import type { UtilPoint } from '#common/inventoryRecords.ts';
import { Button } from '#page/components/Button.tsx';
import { ChartEmpty } from '#page/components/charts/ChartEmpty.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';
import { ChartShell } from './ChartShell.tsx';
import { SegToggle } from './SegToggle.tsx';
import { isSameFilter } from './toggleAlertFilter.ts';
import { type BarEntry, TrackBarList } from './TrackBarList.tsx';
import { UtilisationScatter } from './UtilisationScatter.tsx';

/** Something by which a product's resources are counted. */
export interface ChartDim {
  key: string;
  label: string;
  /** The column that its bars filter. */
  filterId?: string;
  entries: List<BarEntry> | undefined;
}

interface ResourceChartCardProps {
  /** The text that says what is counted by a dimension. */
  countKey: string;
  dims: readonly ChartDim[];
  util?: { scatter: List<UtilPoint> | undefined } | undefined;
  filter: WorkspaceFilter | null;
  onFilterChange: (filter: WorkspaceFilter | null) => void;
}

const MOST_BARS = 8;

/** Where a product's resources are and how busy; its bars narrow the table. */
export function ResourceChartCard({ countKey, dims, util, filter, onFilterChange }: ResourceChartCardProps) {
  const { t } = useTranslation('resource');
  const { colors } = useChartTheme('inventory');
  const [chosen, setChosen] = useState('');
  const title = t('server.chart.utilTitle');
  const views = [
    ...(util ? [{ value: 'util', label: title.split(' · ')[0]! }] : []),
    ...dims.map(({ key, label }) => ({ value: `dim:${key}`, label })),
  ];
  const view = views.some(({ value }) => value === chosen) ? chosen : views[0]!.value;
  const dim = dims.find(({ key }) => view === `dim:${key}`);
  const toolbar = (
    <>
      {/* In every view: the table below stays narrowed whichever is looked at. */}
      {filter && (
        <Button variant="ghost" size="sm" onClick={() => onFilterChange(null)}>
          {t('workspace.clearFilter')}
        </Button>
      )}
      <SegToggle value={view} onChange={setChosen} options={views} />
    </>
  );

  if (!dim) {
    return (
      <ChartShell title={title} sub={t('server.chart.utilSub')} toolbar={toolbar}>
        <UtilisationScatter points={util?.scatter ?? []} />
      </ChartShell>
    );
  }

  const { filterId } = dim;
  // Equal counts keep the engine's order.
  const rows = (dim.entries ?? []).toSorted((one, other) => other.value - one.value).slice(0, MOST_BARS);
  const pick = ({ label, fv = label }: BarEntry) => {
    if (!filterId) return;
    const next = { id: filterId, value: fv, label };
    onFilterChange(isSameFilter(filter, next) ? null : next);
  };
  return (
    <ChartShell title={dim.label} sub={t(countKey, { dim: dim.label })} toolbar={toolbar}>
      {rows.length === 0 ? (
        <ChartEmpty message={t('server.chart.noData')} />
      ) : (
        <TrackBarList
          rows={rows}
          max={rows[0]!.value}
          color={colors[dim.key === 'flag' ? 2 : 0]}
          clickable={!!filterId}
          activeValue={filter && filter.id === filterId ? filter.value : null}
          onPick={pick}
        />
      )}
    </ChartShell>
  );
}
