const format = new Intl.NumberFormat('en-US', {
  notation: 'compact',
  compactDisplay: 'short',
  maximumFractionDigits: 1,
  useGrouping: false,
});

/** The shortest form of an amount, for cells that have no room for its currency. */
export function compactCalendarAmount(amount: number): string {
  if (!Number.isFinite(amount)) return '—';
  const shown = Math.abs(amount) < 1000 ? Math.round(amount) : amount;
  // Rounding up from -0.4 gives a zero with a sign.
  return format.format(shown === 0 ? 0 : shown);
}
