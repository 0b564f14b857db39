import type { UtilMetric } from '#common/inventoryRecords.ts';

/** The peak of a figure as a table's fact; nothing where it wasn't measured. */
export const peakFact = (figure: UtilMetric | undefined, write: (max: number) => string): string | undefined =>
  figure?.available && figure.max !== undefined ? write(figure.max) : undefined;
