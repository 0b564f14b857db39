import type { DimensionFilter } from '#common/billRecords.ts';

/** Whether a filter chooses nothing, so that everything would go. An empty value chooses what has none. */
export const isDimEmpty = (filter: readonly DimensionFilter[]): boolean =>
  !filter.some(({ key, values }) => key && values?.length);
