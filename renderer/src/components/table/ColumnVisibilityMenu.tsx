/*
 * Lets the user tick, in a popover behind a toolbar button, which columns of a table are drawn.
 * Visibility is kept by the table model, not here: each checkbox reads it from its column and
 * writes it back, so the menu holds no state of its own.
 */
import type { RowData } from '@tanstack/react-table';
import { Columns3 } from 'lucide-react';
import { Popover, PopoverContent, PopoverTrigger } from '../Popover.tsx';
import { menuEntry } from './menuEntry.ts';
import { useTableTexts } from './tableTexts.ts';
import { ToolbarButton } from './ToolbarButton.tsx';
import type { TableModel } from './useTableModel.ts';

interface ColumnVisibilityMenuProps<Data extends RowData> {
  table: TableModel<Data>;
  iconOnly?: boolean | undefined;
}

/** Shows and hides columns. */
export function ColumnVisibilityMenu<Data extends RowData>({ table, iconOnly }: ColumnVisibilityMenuProps<Data>) {
  const { style, text } = useTableTexts();
  const isGeneral = style === 'general';
  // Columns that refuse to be hidden are left out. In the general style a column with the header
  // '' is left out too, as it has no text to list. A header given as a function isn't '' and
  // stays, listed by its id.
  const columns = table
    .getAllLeafColumns()
    .filter(column => column.getCanHide() && !(isGeneral && column.columnDef.header === ''));
  return (
    <Popover>
      <PopoverTrigger asChild>
        <ToolbarButton
          icon={<Columns3 aria-hidden />}
          label={text('columns')}
          title={isGeneral ? text('columns') : undefined}
          iconOnly={iconOnly}
        />
      </PopoverTrigger>
      <PopoverContent align="end" className="min-w-[180px]">
        <div className="max-h-64 overflow-y-auto p-1">
          {columns.map(column => (
            <label key={column.id} className={menuEntry()}>
              <input
                type="checkbox"
                className="size-4 shrink-0 accent-brand"
                checked={column.getIsVisible()}
                onChange={event => column.toggleVisibility(event.target.checked)}
              />
              {typeof column.columnDef.header === 'string' ? column.columnDef.header : column.id}
            </label>
          ))}
        </div>
      </PopoverContent>
    </Popover>
  );
}
