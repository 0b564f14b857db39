import type { CellObject } from '@e965/xlsx';

export type Cell = string | number;
/** An amount, to the cent. */
export type Money = { money: number };

/** A workbook with one sheet. The library takes longer to load than the engine to start, and few ask for a file. */
export async function workbook(sheetName: string, rows: readonly (Cell | Money)[][]): Promise<Uint8Array> {
  const { utils, write } = await import('@e965/xlsx');
  const sheet = utils.aoa_to_sheet(rows.map(row => row.map(sheetCell)));
  sheet['!cols'] = widthsOf(rows).map(width => ({ wch: Math.min(width, 60) + 2 }));
  return write(utils.book_new(sheet, sheetName.slice(0, 31)), { type: 'buffer', compression: true }) as Buffer;
}

const sheetCell = (cell: Cell | Money): Cell | CellObject =>
  typeof cell === 'object' ? { t: 'n', v: Math.round(cell.money * 100) / 100, z: '#,##0.00' } : cell;

/** In a column that is too narrow spreadsheet programs show an amount as "####". */
function widthsOf(rows: readonly (Cell | Money)[][]): number[] {
  const widths: number[] = [];
  for (const row of rows) {
    // A remark below the table goes on over the empty cells beside it.
    if (row.length === 1) continue;
    for (const [column, cell] of row.entries()) widths[column] = Math.max(widths[column] ?? 8, widthOf(cell));
  }
  return widths;
}

const centsShown = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** In digits; a Chinese character is as wide as two. */
function widthOf(cell: Cell | Money): number {
  if (typeof cell === 'object') return centsShown.format(cell.money).length;
  return String(cell).replaceAll(/[\u1100-\uFFFF]/g, '  ').length;
}
