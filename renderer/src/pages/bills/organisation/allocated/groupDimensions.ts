import type { Dimension, List } from '#common/billRecords.ts';

/**
 * The dimensions of a row that tell its group: those by which its account is allocated. Others may have the same values, as
 * where an environment is called like a cloud account. A row without any of them may tell it by each of its dimensions.
 */
export function groupDimensions(
  dims: List<Dimension> | undefined,
  groupBys: readonly (string | undefined)[],
): readonly Dimension[] {
  const own = (dims ?? []).filter(({ groupBy }) => groupBys.includes(groupBy));
  return own.length > 0 ? own : (dims ?? []);
}
