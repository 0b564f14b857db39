/** A share of a hundred, as every view writes it. */
export const percentText = (percent: number): string => `${percent.toFixed(2)}%`;
