import type { GroupKey } from './billRecords.ts';

/** What a group of a bill is called, and told apart by where its key alone is empty. */
export function groupKeyLabel(groupKey?: Partial<GroupKey> | null): string {
  return groupKey?.name || groupKey?.key || groupKey?.desc || '—';
}
