import { useCallback } from 'react';
import type { InventoryProduct, InventoryResource } from '#common/inventoryRecords.ts';
import { useInventoryStats } from '#page/api/useInventory.ts';
import type { ColumnMeta, FilterOption } from '#page/components/table/ColumnMeta.ts';

/** A column without choices has no filter. */
export const filterMeta = (options: readonly FilterOption[]): ColumnMeta =>
  options.length > 0 ? { filterVariant: 'multiSelect', filterOptions: options } : {};

const optionOf = (text: string): FilterOption => ({ value: text, label: text });

/** The distinct texts, in plain order. */
export const textOptions = (texts: readonly (string | undefined)[]): FilterOption[] =>
  [...new Set(texts.flatMap(text => text || []))].sort().map(optionOf);

export const tagOptions = (rows: readonly InventoryResource[]): FilterOption[] =>
  textOptions(rows.flatMap(({ tags }) => (tags ?? []).map(({ key, value }) => `${key}:${value}`)));

/** Looks up the values that a product's resources have of a dimension. It changes with the statistics alone. */
export function useDistributionOptions(product: InventoryProduct): (dimension: string) => FilterOption[] {
  const distribution = useInventoryStats(product).data?.distribution;
  return useCallback(
    dimension => (distribution?.[dimension] ?? []).map(({ label }) => optionOf(label)),
    [distribution],
  );
}
