import type { BillIncludes } from '#common/billRecords.ts';
import { unassigned } from '../bills/items.ts';

/** An account's name with the filters that its costs were narrowed by: a chat or a mailbox shows them nowhere else. */
export function filteredName(name: string, { dimensions = [], tag }: Partial<BillIncludes> = {}): string {
  const texts = [...dimensions, ...(tag?.key ? [{ ...tag, key: `tag::${tag.key}` }] : [])].flatMap(
    ({ key, values }) => {
      const [kind, tagKey = ''] = key.split('::');
      const chosen = values.map(value => (value && value !== unassigned ? value : '—')).join(', ');
      // Without values a virtual tag is only switched on.
      if (!chosen) return kind === 'vtag' ? [] : [tagKey || key];
      return [tagKey ? `${tagKey}: ${chosen}` : chosen];
    },
  );
  return [name, ...texts].join(' · ');
}
