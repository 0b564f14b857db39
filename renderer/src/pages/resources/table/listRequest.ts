/*
 * Builds the column filters of a list request so that a value chosen outside the menu joins its
 * column's values instead of making a second filter for that column.
 */
import type { InventoryListRequest } from '#common/inventoryRecords.ts';
import type { WorkspaceFilter } from '../workspace/productContracts.ts';

type ColumnFilters = InventoryListRequest['columnFilters'];

/** What the table's own menu filters by, and what the figures above it chose. */
export function mergeExternalFilter(
  filters: readonly { id: string; value?: unknown }[],
  external: WorkspaceFilter | null,
): ColumnFilters {
  // A value that isn't an array, such as undefined, becomes an empty list.
  const own = filters.map(({ id, value }) => ({ id, value: Array.isArray(value) ? value.map(String) : [] }));
  if (!external) return own;
  const { id, value } = external;
  if (!own.some(filter => filter.id === id)) return [...own, { id, value: [value] }];
  return own.map(filter =>
    filter.id !== id || filter.value.includes(value) ? filter : { id, value: [...filter.value, value] },
  );
}
