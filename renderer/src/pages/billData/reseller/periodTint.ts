const TINTS = ['rgb(var(--brand))', 'rgb(var(--success))', 'rgb(var(--chart-4))', 'rgb(var(--chart-3))'] as const;

/** The colour that a period has everywhere, by its place in the list. */
export const periodTint = (index: number): string => TINTS[index % TINTS.length]!;
