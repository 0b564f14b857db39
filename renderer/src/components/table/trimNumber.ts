/** A quantity: thousands set apart, no more decimals than asked for, no trailing zeros. */
export function trimNumber(value: number, decimals: number): string {
  return value.toLocaleString('en-US', { maximumFractionDigits: decimals });
}
