import type { Cell } from './xlsx.ts';

export function csvLine(cells: readonly Cell[]): string {
  // Spreadsheet programs run a text that begins like a formula.
  const safe = cells.map(cell => (typeof cell === 'string' && /^[=+\-@\t\r]/.test(cell) ? `'${cell}` : String(cell)));
  return `${safe.map(cell => (/[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell)).join(',')}\r\n`;
}
