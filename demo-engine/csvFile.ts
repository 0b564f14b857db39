import type { Cell } from './xlsx.ts';

/** A table as a file. The mark at its start tells spreadsheet programs that the text is UTF-8. */
export const csvFile = (rows: readonly (readonly Cell[])[]): string => `\uFEFF${rows.map(csvLine).join('')}`;

function csvLine(cells: readonly Cell[]): string {
  // Spreadsheet programs run a text that begins like a formula.
  const safe = cells.map(cell => (typeof cell === 'string' && /^[=+\-@\t\r]/.test(cell) ? `'${cell}` : String(cell)));
  return `${safe.map(cell => (/[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell)).join(',')}\r\n`;
}
