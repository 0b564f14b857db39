/*
 * Lays out the landing view of all resources: a strip of totals above a grid of product cards. The
 * summary request decides between loading, error, empty and full views, while statistics per
 * product arrive separately and fill in the cards. Both results meet by position and category, and
 * a card reports its product key back through `onOpenProduct`.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryProduct } from '#common/inventoryRecords.ts';
import { useAllInventoryStats, useInventorySummary } from '#page/api/useInventory.ts';
import { Card } from '#page/components/Card.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { INVENTORY_PRODUCTS } from '../inventoryProducts.ts';
import { ProductOverviewCard } from './ProductOverviewCard.tsx';
import { signalsFor } from './signals.ts';
import { SummaryStrip } from './SummaryStrip.tsx';

/**
 * The order matters: `stats` is read by index, against this list and against `INVENTORY_PRODUCTS`.
 * Filtering or sorting one of them alone would give a card another product's statistics.
 */
const PRODUCT_KEYS = INVENTORY_PRODUCTS.map(({ key }) => key);
const cards = 'grid shrink-0 gap-3 md:grid-cols-2 xl:grid-cols-3';

/** Everything that runs, one card for each product. */
export function InventoryOverview({ onOpenProduct }: { onOpenProduct: (product: InventoryProduct) => void }) {
  const { t } = useTranslation('resource');
  const { data: summary, loading, cause, refresh } = useInventorySummary();
  // Stands above the early returns because hooks must run in the same order on each render.
  const stats = useAllInventoryStats(PRODUCT_KEYS);
  if (loading) return <LoadingOverview />;
  // An error replaces the page only when there is no summary to show. With one at hand, the page
  // stays and `RefreshStatus` appears above it.
  if (!summary) return <QueryErrorState error={cause} onRetry={refresh} />;
  if (summary.length === 0) return <StatePanel title={t('empty.title')} description={t('empty.hint')} />;

  // Counts products, not signals: a server product with three kinds of signal adds one. Products
  // whose statistics have not arrived are left out, which is why the strip gets null until each
  // query has succeeded.
  const needReview = PRODUCT_KEYS.filter((key, index) => {
    const known = stats[index]?.data;
    return known && signalsFor(known, key).length > 0;
  });
  return (
    <>
      {cause !== null && <RefreshStatus error={cause} onRetry={refresh} />}
      <SummaryStrip summary={summary} toReview={stats.every(({ isSuccess }) => isSuccess) ? needReview.length : null} />
      <div className="mt-1 flex items-baseline gap-2.5 px-1">
        <h2 className="text-[14px] font-semibold">{t('overview.byCategory')}</h2>
        <span className="text-caption text-muted-foreground">{t('overview.clickHint')}</span>
      </div>
      <div className={cards}>
        {INVENTORY_PRODUCTS.map((product, index) => {
          // A product whose category is absent from the summary gets no card.
          const item = summary.find(({ category }) => category === product.category);
          return (
            item && (
              <ProductOverviewCard
                key={product.key}
                item={item}
                product={product}
                stats={stats[index]?.data}
                statsLoading={stats[index]?.isPending ?? true}
                statsError={stats[index]?.isError ?? false}
                onOpen={onOpenProduct}
              />
            )
          );
        })}
      </div>
    </>
  );
}

function LoadingOverview() {
  return (
    <div aria-busy className="flex flex-col gap-3">
      <Card className="h-24 px-4">
        <Skeleton className="w-40" />
      </Card>
      <div className={cards}>
        {PRODUCT_KEYS.map(key => (
          <Card key={key} className="h-44 px-4">
            <Skeleton className="w-32" />
            <Skeleton className="w-full" />
            <Skeleton className="mt-auto w-40" />
          </Card>
        ))}
      </div>
    </div>
  );
}
