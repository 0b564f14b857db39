/*
 * Draws rows as a table in a scrolling box, with the columns deciding the order, the head and the
 * alignment. Cells are looked up by column key, so fields of a row that no column names are not
 * shown, and a missing one leaves its cell empty.
 */
import type { ReactNode } from 'react';
import type { BlockColumn } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { alignClass, type BlockRow, cellText } from './blockData.ts';

interface BlockTableProps {
  columns: readonly BlockColumn[];
  rows: readonly BlockRow[];
  className?: string;
  /**
   * Gets the text that cellText made, not the raw value, so it need not deal with null or objects.
   */
  renderCell?: (text: string) => ReactNode;
}

/** The head stays in sight where the table scrolls. Names give way, figures are never broken. */
export function BlockTable({ columns, rows, className, renderCell = text => text }: BlockTableProps) {
  // Borders are separate because collapsed ones don't travel with a sticky head. The head also
  // needs its own background, or rows would show through as they scroll beneath it. Right
  // alignment is what marks a column as figures here: those cells don't wrap, while the others may
  // break anywhere but keep a minimum width.
  return (
    <div className={cn('overflow-auto', className)}>
      <table className="w-full border-separate border-spacing-0">
        <thead>
          <tr>
            {columns.map(({ key, label, align }) => (
              <th
                key={key}
                className={cn(
                  'sticky top-0 h-8 border-b border-rule bg-(--ground) px-3 first:pl-4 last:pr-4 text-caption font-medium whitespace-nowrap text-muted-foreground',
                  alignClass(align),
                )}
              >
                {cellText(label)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="[&>tr:last-child>td]:border-0">
          {rows.map((row, index) => (
            <tr key={index}>
              {columns.map(({ key, align }) => (
                <td
                  key={key}
                  className={cn(
                    'tnum h-8 border-b border-rule px-3 py-1 first:pl-4 last:pr-4',
                    align === 'right' ? 'whitespace-nowrap' : 'min-w-24 wrap-anywhere',
                    alignClass(align),
                  )}
                >
                  {renderCell(cellText(row[key]))}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
