import type { InventoryProduct, InventoryStats } from '#common/inventoryRecords.ts';
import { useInventoryStats } from '#page/api/useInventory.ts';
import { Card } from '#page/components/Card.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import type { ProductStatsProps } from '../workspace/productContracts.ts';
import { KpiCard, type KpiItem } from './KpiCard.tsx';
import { type ChartDim, ResourceChartCard } from './ResourceChartCard.tsx';
import { type KpiAlert, toggleAlertFilter } from './toggleAlertFilter.ts';

export interface ProductFigures {
  dims: readonly ChartDim[];
  /** For products whose use is measured. */
  util?: Pick<InventoryStats, 'scatter'>;
  items: readonly [KpiItem, ...KpiItem[]];
  /** Absent where nothing is ever flagged. */
  alerts?: readonly KpiAlert[];
}

interface StatisticsStripProps extends ProductStatsProps {
  product: InventoryProduct;
  describe: (stats: InventoryStats) => ProductFigures;
}

const COUNTED: Record<InventoryProduct, string> = {
  server: 'resource:server.chart.distSub',
  disk: 'resource:disk.chart.distSub',
  oss: 'resource:oss.chart.distSub',
  rds: 'resource:rds.chart.distSub',
  lb: 'resource:lb.chart.distSub',
  eip: 'resource:eip.chart.distSub',
  nat: 'resource:nat.chart.distSub',
};

const strip = 'grid gap-3 xl:grid-cols-[minmax(0,2.2fr)_minmax(0,1fr)]';

/** A product's chart beside its key figures. */
export function StatisticsStrip({
  product,
  describe,
  filter,
  onFilterChange,
  onOpenProduct,
  actions,
  footnote,
}: StatisticsStripProps) {
  const { data: stats, loading, cause, refresh } = useInventoryStats(product);
  if (loading) {
    return (
      <div className={strip} aria-busy>
        <LoadingCard />
        <LoadingCard />
      </div>
    );
  }
  if (!stats) return cause !== null && <QueryErrorState error={cause} onRetry={refresh} />;

  const { dims, util, items, alerts } = describe(stats);
  return (
    <div className={strip}>
      {cause !== null && (
        <div className="xl:col-span-2">
          <RefreshStatus error={cause} onRetry={refresh} />
        </div>
      )}
      <ResourceChartCard
        countKey={COUNTED[product]}
        dims={dims}
        util={util && { scatter: util.scatter }}
        filter={filter}
        onFilterChange={onFilterChange}
      />
      <KpiCard
        items={items}
        {...(alerts && { alerts, showClear: true })}
        activeFilterId={filter ? `${filter.id}:${filter.value}` : undefined}
        onAlertClick={alert => (alert.go ? onOpenProduct(alert.go) : onFilterChange(toggleAlertFilter(filter, alert)))}
        actions={actions}
        footnote={footnote}
      />
    </div>
  );
}

const LoadingCard = () => (
  <Card className="h-75 px-4">
    <Skeleton className="w-32" />
    <Skeleton className="h-auto grow" />
  </Card>
);
