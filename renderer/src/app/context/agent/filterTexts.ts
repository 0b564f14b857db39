import type { BillFilters } from '#common/billRecords.ts';
import { valuesText } from '#common/valuesText.ts';
import { groupLabel } from '#page/api/groupLabel.ts';

/** A virtual tag is often called like the cloud tag that it is made of. */
function nameOf(key: string): string {
  const [, kind, tag] = /^(v?tag)::(.*)$/s.exec(key) ?? [];
  return kind ? `${groupLabel(kind)} ${tag}` : groupLabel(key);
}

/** A view's filters as the agent is told of them. */
export function filterTexts({ filterDimensions, filterTags }: BillFilters): string[] {
  const textOf = (name: string, values: readonly string[]) => [name, valuesText(values)].filter(Boolean).join(': ');
  return [
    ...filterDimensions.map(({ key, values }) => textOf(nameOf(key), values)),
    ...(filterTags?.key ? [textOf(nameOf(`tag::${filterTags.key}`), filterTags.values)] : []),
  ];
}
