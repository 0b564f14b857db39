/*
 * Shows a popover in which the table's sort keys are edited as an ordered list of lines. The lines
 * are drawn straight from the table's sorting state, and every edit hands a new array to
 * setSorting; the only local state is the drag in progress. A drag starts with a press on a line,
 * entering other lines moves the marker, and a release over a line reorders. The window listeners
 * end the drag afterwards wherever the pointer was released.
 */
import type { ColumnSort, RowData } from '@tanstack/react-table';
import { ArrowUpDown, GripVertical, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { BareButton } from '../BareButton.tsx';
import { cn } from '../classNames.ts';
import { Popover, PopoverContent, PopoverTrigger } from '../Popover.tsx';
import { Select } from '../Select.tsx';
import { columnLabel } from './columnLabel.ts';
import { menuEntry } from './menuEntry.ts';
import { moveSortKey } from './moveSortKey.ts';
import { useTableTexts } from './tableTexts.ts';
import { ToolbarButton } from './ToolbarButton.tsx';
import type { TableModel } from './useTableModel.ts';

/** Keeps the keyboard in the open panel when the pressed button goes away. */
const focusPanel = (button: Element) => button.closest<HTMLElement>('[data-popover-content]')?.focus();

interface DataTableSortListProps<Data extends RowData> {
  table: TableModel<Data>;
  /**
   * Takes effect in the general style only; in the others the button keeps its label.
   */
  iconOnly?: boolean | undefined;
}

/** Sorts by several columns; the first line counts most. */
export function DataTableSortList<Data extends RowData>({ table, iconOnly = false }: DataTableSortListProps<Data>) {
  const { style, text } = useTableTexts();
  // Index of the line being dragged, null when no drag runs. Zero is a valid line, hence the
  // comparisons with null.
  const [dragged, setDragged] = useState<number | null>(null);
  const [over, setOver] = useState<number | null>(null);
  const sorting = table.state.sorting;
  const columns = table.getAllLeafColumns().filter(column => column.getCanSort());
  // Sortable columns without a key yet. A line offers these and its own column, so no column can
  // be chosen twice, and the add button is disabled once none is left.
  const free = columns.filter(column => !sorting.some(key => key.id === column.id));
  const isGeneral = style === 'general';

  // Released outside every line: nothing moves.
  useEffect(() => {
    if (dragged === null) return;
    // The handler on a line runs before this one, as the event reaches React's listener before it
    // bubbles up to the window. So a drop still sees the dragged index, and only then is it
    // cleared.
    const stop = () => {
      setDragged(null);
      setOver(null);
    };
    window.addEventListener('pointerup', stop);
    window.addEventListener('pointercancel', stop);
    return () => {
      window.removeEventListener('pointerup', stop);
      window.removeEventListener('pointercancel', stop);
    };
  }, [dragged]);

  // Works on a copy, since with() leaves the state's array untouched. It throws for an index
  // outside the array, so the index must come from the lines being drawn.
  const replace = (index: number, key: ColumnSort) => table.setSorting(sorting.with(index, key));

  return (
    <Popover>
      <PopoverTrigger asChild>
        <ToolbarButton
          icon={<ArrowUpDown aria-hidden />}
          label={text('sort')}
          title={isGeneral ? text('sort') : undefined}
          iconOnly={isGeneral && iconOnly}
          keepLabel={!isGeneral}
          count={sorting.length}
        />
      </PopoverTrigger>
      <PopoverContent align="end" className="w-max max-w-120 min-w-80">
        {sorting.length === 0 ? (
          <p className="px-3 py-2.5 text-muted-foreground">{text('noSort')}</p>
        ) : (
          <div className="flex max-h-80 flex-col overflow-y-auto p-1.5">
            {sorting.map((key, index) => (
              <div
                key={index}
                className={cn(
                  'flex touch-none items-center gap-1.5 rounded-control border-y-2 border-transparent py-0.5',
                  dragged === index && 'opacity-50',
                  dragged !== null && over === index && over < dragged && 'border-t-brand',
                  dragged !== null && over === index && over > dragged && 'border-b-brand',
                )}
                onPointerDown={event => {
                  // The primary button alone starts a drag, and not from a button inside the line,
                  // so that pressing the remove button doesn't begin to move the line.
                  if (event.button === 0 && !(event.target as Element).closest('button')) setDragged(index);
                }}
                onPointerEnter={() => dragged !== null && setOver(index)}
                onPointerUp={() => {
                  // A release over the line where the drag began changes nothing.
                  if (dragged !== null && dragged !== index) table.setSorting(moveSortKey(sorting, dragged, index));
                }}
              >
                <GripVertical aria-hidden className="size-4 shrink-0 cursor-grab text-muted-foreground" />
                <Select
                  ariaLabel={text('sort')}
                  className="h-8 min-w-0 flex-1 px-2"
                  value={key.id}
                  options={columns
                    .filter(column => column.id === key.id || free.includes(column))
                    .map(column => ({ value: column.id, label: columnLabel(column) }))}
                  onChange={id => replace(index, { ...key, id })}
                />
                <Select
                  ariaLabel={`${text('asc')} / ${text('desc')}`}
                  className="h-8 w-auto min-w-22 shrink-0 px-2"
                  value={key.desc ? 'desc' : 'asc'}
                  options={[
                    { value: 'asc', label: text('asc') },
                    { value: 'desc', label: text('desc') },
                  ]}
                  onChange={direction => replace(index, { ...key, desc: direction === 'desc' })}
                />
                <button
                  type="button"
                  aria-label={text('removeSort')}
                  className={menuEntry('w-8 shrink-0 justify-center px-0 text-muted-foreground')}
                  onClick={event => {
                    // The last line takes the focused button with it.
                    if (index === sorting.length - 1) focusPanel(event.currentTarget);
                    // Lines are keyed by index, so after a removal further up the next line takes
                    // over this button and the focus stays; only the last index loses its element.
                    table.setSorting(sorting.toSpliced(index, 1));
                  }}
                >
                  <X aria-hidden className="size-4" />
                </button>
              </div>
            ))}
          </div>
        )}
        <div className="flex gap-1 border-t border-rule p-1">
          <BareButton
            className={menuEntry('w-auto whitespace-nowrap')}
            disabled={!free.length}
            onClick={() => free[0] && table.setSorting([...sorting, { id: free[0].id, desc: false }])}
          >
            {`+ ${text('addSort')}`}
          </BareButton>
          {sorting.length > 0 && (
            <button
              type="button"
              className={menuEntry('ml-auto w-auto whitespace-nowrap')}
              onClick={event => {
                // Has to come before the sorting is emptied, because this button is drawn only
                // while there are keys.
                focusPanel(event.currentTarget);
                table.setSorting([]);
              }}
            >
              {text('resetSort')}
            </button>
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}
