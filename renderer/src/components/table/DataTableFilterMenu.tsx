/*
 * Offers the filters of a table in one popover with two views: a list of columns, each with a
 * summary of its filter, and the choices of the column picked from it. Which view is shown follows
 * from columnId, while the filter values themselves stay in the columns. Opening and closing are
 * reported to the owner, which DataTable uses to hold its height meanwhile.
 */
import type { RowData } from '@tanstack/react-table';
import { ChevronLeft, ChevronRight, ListFilter } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Popover, PopoverContent, PopoverTrigger } from '../Popover.tsx';
import { columnLabel } from './columnLabel.ts';
import { FacetedFilterBody } from './FacetedFilterBody.tsx';
import { filterSummary } from './filterSummary.tsx';
import { isFilterActive } from './isFilterActive.ts';
import { menuEntry } from './menuEntry.ts';
import { useTableTexts } from './tableTexts.ts';
import { ToolbarButton } from './ToolbarButton.tsx';
import type { TableColumn } from './useTableModel.ts';

interface DataTableFilterMenuProps<Data extends RowData> {
  columns: readonly TableColumn<Data>[];
  /** Clears all filters; without it the menu has no such entry. */
  onReset?: (() => void) | undefined;
  onOpenChange?: ((open: boolean) => void) | undefined;
  iconOnly?: boolean | undefined;
}

/**
 * The check stands outside FilterMenu so that no hook is skipped. When the last column goes, the
 * menu unmounts and its open state is lost with it.
 */
export function DataTableFilterMenu<Data extends RowData>(props: DataTableFilterMenuProps<Data>) {
  return props.columns.length ? <FilterMenu {...props} /> : null;
}

function FilterMenu<Data extends RowData>({
  columns,
  onReset,
  onOpenChange,
  iconOnly,
}: DataTableFilterMenuProps<Data>) {
  const { style, text } = useTableTexts();
  const [open, setOpen] = useState(false);
  const [columnId, setColumnId] = useState<string | null>(null);
  // The column the user has just come back from. Its button takes the focus when the list is drawn
  // again; null on a fresh opening leaves all of them without it.
  const [leftId, setLeftId] = useState<string | null>(null);
  // If the chosen column drops out of the list, this is undefined and the menu shows the list
  // again.
  const chosen = columns.find(column => column.id === columnId);
  const activeCount = columns.filter(isFilterActive).length;

  // As an effect, so that a menu that leaves the screen while open reports its closing too.
  const report = useEffectEvent((isOpen: boolean) => onOpenChange?.(isOpen));
  // Reports come in pairs, which matters because DataTable counts open menus up and down. The
  // effect event calls the latest onOpenChange without being a dependency; otherwise a new
  // callback would report a closing and an opening in between.
  useEffect(() => {
    if (!open) return;
    report(true);
    return () => report(false);
  }, [open]);

  // Closing forgets both ids, so the next opening starts at the list.
  function change(next: boolean) {
    setOpen(next);
    if (next) return;
    setColumnId(null);
    setLeftId(null);
  }

  // The columnId read here is still the one of this render, so it's stored although it has just
  // been cleared.
  function backToColumns() {
    setColumnId(null);
    setLeftId(columnId);
  }

  return (
    <Popover open={open} onOpenChange={change}>
      <PopoverTrigger asChild>
        <ToolbarButton
          icon={<ListFilter aria-hidden />}
          label={text('filter')}
          iconOnly={iconOnly}
          count={activeCount}
        />
      </PopoverTrigger>
      <PopoverContent align="end" className="w-64">
        {chosen ? (
          <>
            <div className="flex items-center gap-1 border-b border-rule p-1">
              <button
                type="button"
                // oxlint-disable-next-line jsx-a11y/no-autofocus -- the column's own button, which had the focus, is gone
                autoFocus
                aria-label={text('back')}
                className={menuEntry('w-8 shrink-0 justify-center px-0')}
                onClick={backToColumns}
              >
                <ChevronLeft aria-hidden className="size-4" />
              </button>
              <span className="truncate font-medium">{columnLabel(chosen)}</span>
            </div>
            <FacetedFilterBody
              key={chosen.id}
              column={chosen}
              onPicked={style === 'general' ? backToColumns : undefined}
            />
          </>
        ) : (
          <>
            <div className="max-h-80 overflow-y-auto p-1">
              {columns.map(column => {
                // Null means no badge; otherwise a text such as 'Compute、Network' or '3 selected'.
                const summary = filterSummary(column, text);
                return (
                  <button
                    key={column.id}
                    type="button"
                    // oxlint-disable-next-line jsx-a11y/no-autofocus -- back where the user came from
                    autoFocus={column.id === leftId}
                    className={menuEntry()}
                    onClick={() => setColumnId(column.id)}
                  >
                    <span className="min-w-0 flex-1 truncate">{columnLabel(column)}</span>
                    {summary !== null && (
                      <span className="max-w-[110px] truncate rounded-[4px] bg-brand/12 px-1.5 text-caption leading-5 text-brand-ink">
                        {summary}
                      </span>
                    )}
                    <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-foreground" />
                  </button>
                );
              })}
            </div>
            {activeCount > 0 && onReset && (
              <div className="border-t border-rule p-1">
                <button
                  type="button"
                  className={menuEntry('justify-center')}
                  onClick={() => {
                    // Closed through change rather than setOpen, so that the ids are cleared too.
                    onReset();
                    change(false);
                  }}
                >
                  {text('reset')}
                </button>
              </div>
            )}
          </>
        )}
      </PopoverContent>
    </Popover>
  );
}
