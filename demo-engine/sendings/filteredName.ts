import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { unassigned } from '../bills/items.ts';

/**
 * An account's name with the filters that its costs were narrowed by, be it in the view or by a share: a chat or a mailbox
 * shows them nowhere else.
 */
export function filteredName(name: string, ...filters: (Partial<BillIncludes> | undefined)[]): string {
  const texts = filters.flatMap(({ dimensions = [], tag } = {}) => [
    ...dimensions.flatMap(textOf),
    ...(tag?.key ? textOf({ ...tag, key: `tag::${tag.key}` }) : []),
  ]);
  return [name, ...new Set(texts)].join(' · ');
}

/** The tag by which something is grouped, if it is one. */
export const tagOf = (groupBy: string): string => groupBy.split('::').slice(1).join('::');

/** A group's value, with the tag that it is of: "platform", or what lacks a tag, says little without it. */
export const groupName = (groupBy: string, value: string): string =>
  value && [tagOf(groupBy), value].filter(Boolean).join(': ');

function textOf({ key, values }: DimensionFilter): string[] {
  const [kind, tagKey = ''] = key.split('::');
  const chosen = (values ?? []).map(value => (value && value !== unassigned ? value : '—')).join(', ');
  // Without values a virtual tag is only switched on.
  if (!chosen) return kind === 'vtag' ? [] : [tagKey || key];
  return [tagKey ? `${tagKey}: ${chosen}` : chosen];
}
