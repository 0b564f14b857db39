import { moneyFormat } from '#common/money.ts';

/**
 * A value in its unit, with the digits that tell it from its neighbours, a `step` away. `units` are those of thousands,
 * millions and so on.
 */
function inUnit(value: number, step?: number, units = 'KMB') {
  let power = 0;
  while (power < units.length && Math.abs(value) >= 1000 ** (power + 1)) power += 1;
  const scale = 1000 ** power;
  // Minus zero would show its sign.
  return {
    value: value / scale + 0,
    suffix: units[power - 1] ?? '',
    maximumFractionDigits: step === undefined ? 1 : axisDecimals(step / scale),
  };
}

/** How many decimals the labels of an axis need. Its steps have three digits at most. */
export const axisDecimals = (step: number): number =>
  step > 0 ? Math.min(20, Math.max(0, 2 - Math.floor(Math.log10(step)))) : 2;

/** The short money text of a value axis. */
export function formatAxisCurrency(amount: number, currency: string, step: number): string {
  const { value, suffix, maximumFractionDigits } = inUnit(amount, step);
  try {
    return moneyFormat(currency || 'USD', 0, maximumFractionDigits).format(value) + suffix;
  } catch {
    // Not a currency code.
    return Number(value.toFixed(maximumFractionDigits)) + suffix;
  }
}

/** The short text of anything else that an axis counts: "12.3K". Absent `step`: a value by itself. */
export function formatAxisNumber(amount: number, step?: number, units?: string): string {
  const { value, suffix, maximumFractionDigits } = inUnit(amount, step, units);
  return Number(value.toFixed(maximumFractionDigits)) + suffix;
}

export const formatAxisPercent = (percent: number, step: number): string =>
  `${Number(percent.toFixed(axisDecimals(step)))}%`;
