/** A share of a hundred, as every view writes it. What rounds to nothing has no sign. */
export const percentText = (percent: number): string => `${percent.toFixed(2).replace(/^-(?=0\.00$)/, '')}%`;
