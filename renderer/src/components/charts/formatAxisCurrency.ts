/**
 * Shortens an amount to a label with at most one decimal and a unit suffix, or with more decimals
 * when it is below a thousand. The first unit that fits is taken, so the list must run from the
 * largest to the smallest.
 */
const units = [
  { from: 1e9, suffix: 'B' },
  { from: 1e6, suffix: 'M' },
  { from: 1e3, suffix: 'K' },
];

/**
 * Smaller amounts get more decimals, so that they don't all round to zero: 0.00123 gets four and
 * reads 0.0012.
 */
function decimalsOf(size: number): number {
  if (size === 0 || size >= 100) return 0;
  if (size >= 1) return 2;
  return size >= 0.01 ? 3 : 4;
}

/** The short money text of a value axis. */
export function formatAxisCurrency(amount: number, currency: string): string {
  const size = Math.abs(amount);
  const unit = units.find(({ from }) => size >= from);
  // The size picks the unit, but the signed amount is divided, so -2,500,000 becomes -2.5 with the
  // suffix M.
  const value = amount / (unit?.from ?? 1);
  const suffix = unit?.suffix ?? '';
  const maximumFractionDigits = unit ? 1 : decimalsOf(size);
  try {
    const format = new Intl.NumberFormat('zh-CN', {
      style: 'currency',
      currency: currency || 'USD',
      currencyDisplay: 'narrowSymbol',
      minimumFractionDigits: 0,
      maximumFractionDigits,
    });
    return format.format(value) + suffix;
  } catch {
    // Not a currency code.
    return Number(value.toFixed(maximumFractionDigits)) + suffix;
  }
}
