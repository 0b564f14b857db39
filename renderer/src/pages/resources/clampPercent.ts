/** As long as a bar can be. */
export const clampPercent = (value: number): number => Math.min(100, Math.max(0, value));
