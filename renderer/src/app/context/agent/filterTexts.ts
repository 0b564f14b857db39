import type { BillFilters } from '#common/billRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import { groupLabel } from '#page/api/groupLabel.ts';

/** A view's filters as the agent is told of them. */
export function filterTexts({ filterDimensions, filterTags }: BillFilters): string[] {
  const textOf = (name: string, values: readonly string[]) => [name, valuesText(values)].filter(Boolean).join(': ');
  return [
    ...filterDimensions.map(({ key, values }) => textOf(groupLabel(key), values)),
    ...(filterTags?.key ? [textOf(`${groupLabel('tag')} ${filterTags.key}`, filterTags.values)] : []),
  ];
}
