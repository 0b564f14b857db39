const compact = new Intl.NumberFormat('en', { notation: 'compact', maximumFractionDigits: 1 });

/** "21 s", "3 min 5 s": the same in every language. */
export function fmtElapsed(seconds: number): string {
  if (seconds < 60) return `${seconds} s`;
  const rest = seconds % 60;
  return `${Math.floor(seconds / 60)} min${rest ? ` ${rest} s` : ''}`;
}

export const fmtTokens = (count: number): string => `${compact.format(count)} tokens`;

/** Cents, and for less than one as many digits as tell something. */
export function fmtCost(dollars: number): string {
  const isTiny = dollars > 0 && dollars < 0.01;
  return `$${isTiny ? Number(dollars.toPrecision(1)).toFixed(Math.min(6, Math.ceil(-Math.log10(dollars)))) : dollars.toFixed(2)}`;
}
