/*
 * Renders a product as one clickable card, combining its summary item with statistics that may
 * still be on their way. Size, active count and cost come from the summary and can be shown at
 * once. Utilization bars and signal chips depend on the statistics, so the bars stay away and the
 * chips give way to a quiet message until these arrive. A click anywhere hands the product key to
 * `onOpen`.
 */
import { ArrowDownRight, ArrowUpRight, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { InventoryProduct, InventoryStats, InventorySummaryItem } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { providersWith } from '#common/providerFeatures.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { ProductEntry } from '../inventoryProducts.ts';
import { signalsFor } from './signals.ts';
import { percentOf } from './SummaryStrip.tsx';
import { changeOf } from './summaryTotals.ts';
import { UtilizationMetric } from './UtilizationMetric.tsx';

interface ProductOverviewCardProps {
  item: InventorySummaryItem;
  product: ProductEntry;
  /** They come after the summary. */
  stats: InventoryStats | null | undefined;
  /**
   * Loading and failure are passed beside `stats`, since a missing value alone could not tell
   * waiting from a failed request.
   */
  statsLoading: boolean;
  statsError: boolean;
  onOpen: (product: InventoryProduct) => void;
}

/**
 * Computed once when the module loads, and spread into an array so that it can be mapped. Each
 * card therefore shows the same logos, whichever providers its resources belong to.
 */
const PROVIDERS = [...providersWith('inventory')];

/** One product: how much there is, how busy it is, what needs a look and what it costs. */
export function ProductOverviewCard({
  item,
  product,
  stats,
  statsLoading,
  statsError,
  onOpen,
}: ProductOverviewCardProps) {
  const { t } = useTranslation('resource');
  const { activeCount, count, cost, costPrev, currency } = item;
  // Null when the previous cost is not above zero; the arrow and percentage are then left out. A
  // cost of 120 after 100 gives 0.2.
  const change = changeOf(cost, costPrev);
  // `useSpecs` calls a hook itself, so it has to run on each render and not only when
  // specifications are shown.
  const specs = useSpecs(item);
  // These count the resources' metrics behind the averages. They default to 0 so that a bar is
  // hidden without measurements, instead of showing an average of 0% that nobody measured.
  const { cpuMetricCount = 0, memMetricCount = 0 } = stats?.signals ?? {};
  // CPU and memory bars are limited to servers and databases, even if another product's statistics
  // carry such counts.
  const isMeasured = product.key === 'server' || product.key === 'rds';
  const Arrow = change !== null && change > 0 ? ArrowUpRight : ArrowDownRight;
  // The whole card is a button, which may hold only phrasing content. That is why the layout
  // inside is built from spans with flex classes; a div or heading here would be invalid HTML.
  return (
    <button
      type="button"
      className="flex min-w-0 flex-col rounded-card border border-border bg-card p-4 text-left shadow-[0_1px_2px_rgb(0_0_0/0.03)] transition-colors duration-150 hover:border-muted-foreground/40"
      onClick={() => onOpen(product.key)}
    >
      <span className="flex w-full items-center gap-2">
        <product.icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2">
          <span className="text-[14px] font-semibold">{t(product.labelKey)}</span>
          <span className="tnum text-caption text-muted-foreground">
            <span className={cn('font-medium', activeCount > 0 && 'text-success')}>{activeCount}</span>
            {` / ${count} ${t('overview.activeUnit')}`}
          </span>
        </span>
        <span className="flex shrink-0 items-center gap-1">
          {PROVIDERS.map(type => (
            <ProviderLogo key={type} type={type} size="xs" />
          ))}
          <ChevronRight aria-hidden className="ml-1 size-4 text-muted-foreground" />
        </span>
      </span>
      {specs.length > 0 && (
        <span className="tnum mt-2.5 flex flex-wrap gap-x-6 text-caption">
          {specs.map(({ label, value }) => (
            <span key={label} className="text-muted-foreground">
              {`${label} `}
              <span className="font-semibold text-foreground">{value}</span>
            </span>
          ))}
        </span>
      )}
      {isMeasured && (cpuMetricCount > 0 || memMetricCount > 0) && (
        <span className="mt-2.5 flex w-full gap-4">
          {cpuMetricCount > 0 && <UtilizationMetric low label={t('overview.cpuP95')} value={stats?.avgCpu ?? 0} />}
          {memMetricCount > 0 && (
            <UtilizationMetric low={false} label={t('overview.memP95')} value={stats?.avgMem ?? 0} />
          )}
        </span>
      )}
      <span className="mt-auto flex flex-wrap gap-1.5 pt-3">
        <Signals product={product.key} stats={stats} loading={statsLoading} failed={statsError} />
      </span>
      <span className="mt-3 flex w-full items-baseline gap-3 border-t border-rule pt-2.5">
        <span className="mr-auto text-caption text-muted-foreground">{t('overview.currentCost')}</span>
        <span className="tnum text-[17px] leading-6 font-semibold">
          <MoneyFigures text={formatCurrency(cost, currency)} />
        </span>
        {change !== null && (
          <span
            className={cn(
              'tnum flex min-w-16 items-center justify-end gap-0.5 text-caption font-medium',
              change > 0 ? 'text-warning' : 'text-success',
            )}
          >
            <Arrow aria-hidden className="size-3.5" />
            {percentOf(change)}
          </span>
        )}
      </span>
    </button>
  );
}

/** How large a category is, where that can be said. */
function useSpecs({ category, cpuCores = 0, memGB = 0, storageGB = 0 }: InventorySummaryItem) {
  // The result is a list in each case, so the card can test its length. Block storage yields one
  // entry, compute and databases three, other categories none. Sizes missing from the item are
  // shown as 0.
  const { t } = useTranslation('resource');
  if (category === 'block') return [{ label: t('card.capacity'), value: `${storageGB} GB` }];
  if (category !== 'compute' && category !== 'db') return [];
  return [
    { label: t('card.cpu'), value: `${cpuCores} ${t('card.cores')}` },
    { label: t('card.mem'), value: `${memGB} GB` },
    { label: t('card.storage'), value: `${storageGB} GB` },
  ];
}

/**
 * Mirrors the card's statistics props, so the chips can settle which state to show on their own.
 */
interface SignalsProps {
  product: InventoryProduct;
  stats: InventoryStats | null | undefined;
  loading: boolean;
  failed: boolean;
}

const chip = 'inline-flex h-6 items-center gap-1.5 rounded-control px-2 text-caption [&_svg]:size-3.5';

/**
 * The order of the checks matters: loading comes first, so a pending request without data is not
 * announced as unavailable. Next come failure or missing statistics, then an empty signal list,
 * and only then the chips.
 */
function Signals({ product, stats, loading, failed }: SignalsProps) {
  const { t } = useTranslation('resource');
  const quiet = (text: string) => <span className={cn(chip, 'bg-foreground/5 text-muted-foreground')}>{text}</span>;
  if (loading) return quiet(t('overview.loadingSignals'));
  // A failed query hides the signals even when earlier statistics are still present.
  if (failed || !stats) return quiet(t('overview.signalsUnavailable'));
  const signals = signalsFor(stats, product);
  // Load balancers have no kinds of signal defined, so an empty list there says that nothing is
  // checked, not that everything checked was in order.
  if (signals.length === 0) return quiet(t(product === 'lb' ? 'overview.noSignalType' : 'overview.noSignals'));
  return signals.map(({ key, labelKey, icon: Icon, count }) => (
    <span key={key} className={cn(chip, 'bg-warning/12 text-warning-ink')}>
      <Icon aria-hidden />
      {t(labelKey)}
      <span className="tnum font-semibold">{count}</span>
    </span>
  ));
}
