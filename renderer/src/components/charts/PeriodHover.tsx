/*
 * Wraps a table cell's content so that hovering it lists the values of all periods, newest first,
 * in up to three columns. The entries are looked up by month, and a listed period without a value
 * gets a placeholder. Without entries the content is returned bare, with neither underline nor
 * tooltip.
 */
import { Fragment, type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '../classNames.ts';
import { NoValue } from '../NoValue.tsx';
import { WithTooltip } from '../WithTooltip.tsx';
import { TooltipContainerContext } from './TooltipContainerContext.ts';

interface PeriodHoverProps {
  entries: readonly { month: string; value: ReactNode }[];
  /** The periods to list, in any order; by default those of the entries. */
  periods?: readonly string[] | undefined;
  children: ReactNode;
}

const ROWS_PER_COL = 12;
const MAX_COLS = 3;

/** Shows on hover what a cell's value was in every month of the span. */
export function PeriodHover({ entries, periods, children }: PeriodHoverProps) {
  const { t } = useTranslation('bills');
  // The tooltip is placed in the container that the surrounding context names.
  const dialogBody = useContext(TooltipContainerContext);
  if (!entries.length) return children;

  // If a month occurs twice, its last entry wins.
  const values = new Map(entries.map(({ month, value }) => [month, value]));
  // Sorting is by text, which is time order for names like 2026-09. The spread makes a copy first,
  // as sort would otherwise reorder the caller's periods. An empty list of periods counts as none
  // given.
  const months = [...(periods?.length ? periods : values.keys())].sort().toReversed();
  const wanted = Math.ceil(months.length / ROWS_PER_COL);
  // 30 months want 3 columns and get them; 40 would want 4, so they go into a single column that
  // scrolls. There is at least one month here, so the count is never 0 in the division below.
  const count = wanted > MAX_COLS ? 1 : wanted;
  // Evens out the columns: 25 months in 3 columns stand as 9, 9 and 7, not as 12, 12 and 1.
  const perColumn = Math.ceil(months.length / count);
  const columns = Array.from({ length: count }, (_, index) => months.slice(index * perColumn, (index + 1) * perColumn));
  return (
    <WithTooltip
      side="left"
      container={dialogBody}
      className="max-w-none p-2.5"
      tip={
        <>
          <div className="mb-1.5 font-medium text-muted-foreground">{t('trend.byPeriod')}</div>
          <div className={cn('flex gap-5', wanted > MAX_COLS && 'max-h-64 overflow-y-auto')}>
            {columns.map(column => (
              <div key={column[0]} className="tnum grid grid-cols-[auto_auto] content-start gap-x-3 gap-y-0.5">
                {column.map(month => (
                  <Fragment key={month}>
                    <span className="text-muted-foreground">{month}</span>
                    <span className="text-right">{values.get(month) ?? <NoValue />}</span>
                  </Fragment>
                ))}
              </div>
            ))}
          </div>
        </>
      }
    >
      <span
        className={cn(
          'cursor-help underline decoration-muted-foreground/60 decoration-dotted underline-offset-4',
          // The line doesn't reach into amounts and quantities, which are boxes of their own.
          '*:[text-decoration:inherit]',
        )}
      >
        {children}
      </span>
    </WithTooltip>
  );
}
