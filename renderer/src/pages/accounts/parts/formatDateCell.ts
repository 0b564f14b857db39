import { formatDate } from '#common/period.ts';

/** The local day of a time text as YYYY-MM-DD. */
export function formatDateCell(time: string | null | undefined): string {
  const date = new Date(time || Number.NaN);
  return Number.isNaN(date.getTime()) ? '—' : formatDate(date);
}
