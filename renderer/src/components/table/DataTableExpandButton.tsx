/*
 * Draws the arrow button that toggles a row's expanded state, which lives in the table model and
 * not here.
 */
import type { RowData } from '@tanstack/react-table';
import { ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '../classNames.ts';
import type { TableRow } from './useTableModel.ts';

/** Opens and closes a row's detail panel. */
export function DataTableExpandButton<Data extends RowData>({ row }: { row: TableRow<Data> }) {
  const { t } = useTranslation('common');
  const expanded = row.getIsExpanded();
  // The click isn't stopped here and bubbles to the row, whose own handler has to disregard
  // presses on controls so that expanding doesn't also open the row.
  return (
    <button
      type="button"
      aria-label={t(expanded ? 'action.collapse' : 'action.expand')}
      aria-expanded={expanded}
      className="flex size-6 items-center justify-center rounded-control text-muted-foreground hover:bg-accent hover:text-foreground"
      onClick={() => row.toggleExpanded()}
    >
      <ChevronRight aria-hidden className={cn('size-3.5 transition-transform duration-150', expanded && 'rotate-90')} />
    </button>
  );
}
