/** A quantity in its shortest form: no more decimals than asked for, no trailing zeros. */
export function trimNumber(value: number, decimals: number): string {
  return String(Number(value.toFixed(decimals)));
}
