/*
 * Condenses the summary into three tiles: resources, products to review and current cost.
 * `summaryTotals` does the adding and keeps currencies apart, so the cost tile may hold several
 * amounts side by side. The comparison with the previous period appears only when the totals
 * provide a change. The percentage formatter is shared with the product cards.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventorySummaryItem } from '#common/inventoryRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { Card } from '#page/components/Card.tsx';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { summaryTotals } from './summaryTotals.ts';

interface SummaryStripProps {
  /**
   * Supplies the counts and costs; the review figure cannot be derived from it and is passed
   * separately.
   */
  summary: readonly InventorySummaryItem[];
  /** Null while not all products have said whether they need a look. */
  toReview: number | null;
}

/** The whole inventory in three figures. */
export function SummaryStrip({ summary, toReview }: SummaryStripProps) {
  const { t } = useTranslation('resource');
  const { count, active, costs } = summaryTotals(summary);
  // At most one entry qualifies, because `summaryTotals` sets `change` only when there is a single
  // currency. With USD and CNY together the note says that no comparison is available.
  const compared = costs.find(({ change }) => change !== null);
  // A null review count shows a dash, while 0 shows as a number; neither gets the warning colour.
  return (
    <Card className="shrink-0 flex-col gap-3 px-4 py-3 md:flex-row md:gap-0">
      <SummaryMetric
        label={t('overview.resourceCount')}
        value={
          <>
            {active}
            <span className="font-normal text-muted-foreground">{`/${count}`}</span>
          </>
        }
        note={t('overview.activeNote', { count: count - active })}
      />
      <SummaryMetric
        label={t('overview.signalCount')}
        value={toReview ?? '—'}
        note={t('overview.signalNote')}
        warning={!!toReview}
      />
      <SummaryMetric
        label={t('overview.currentCost')}
        value={
          <span className="flex flex-wrap gap-x-4">
            {costs.map(({ currency, cost }) => (
              <span key={currency}>
                <MoneyFigures text={formatCurrency(cost, currency)} />
              </span>
            ))}
          </span>
        }
        note={compared ? <Change {...compared} /> : t('overview.costCompareUnavailable')}
      />
    </Card>
  );
}

/**
 * The props follow the return type of `summaryTotals`, so an entry of `costs` can be spread in
 * directly. For 120 after 100 it shows an upward arrow, a difference of 20 and the percentage for
 * 0.2.
 */
function Change({ currency, cost, costPrev, change }: ReturnType<typeof summaryTotals>['costs'][number]) {
  const { t } = useTranslation('resource');
  const rises = cost > costPrev;
  return (
    <>
      <span className={cn('tnum font-medium', rises ? 'text-warning' : 'text-success')}>
        {`${rises ? '↑' : '↓'} ${formatCurrency(Math.abs(cost - costPrev), currency)} · ${percentOf(change ?? 0)}`}
      </span>
      {` ${t('overview.vsPrevious')}`}
    </>
  );
}

/** Without its sign: an arrow stands before it. */
export const percentOf = (change: number) => percentText(Math.abs(change) * 100);

/**
 * `value` and `note` accept nodes, as the tiles pass fragments and coloured text besides plain
 * strings.
 */
interface SummaryMetricProps {
  label: string;
  value: ReactNode;
  note: ReactNode;
  warning?: boolean;
}

function SummaryMetric({ label, value, note, warning = false }: SummaryMetricProps) {
  return (
    <div className="min-w-0 flex-1 border-rule md:border-l md:px-4 md:first:border-l-0 md:first:pl-0">
      <div className="text-caption text-muted-foreground">{label}</div>
      <div className={cn('tnum text-[28px] leading-8 font-semibold tracking-[-0.02em]', warning && 'text-warning')}>
        {value}
      </div>
      <div className="min-h-4 text-caption text-muted-foreground">{note}</div>
    </div>
  );
}
