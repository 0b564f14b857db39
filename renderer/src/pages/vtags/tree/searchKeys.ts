import type { VTagKey, VTagValue } from '#page/api/VtService.ts';

export interface FoundKey {
  vTag: VTagKey;
  /** The place in the whole list, which gives the key its colour. */
  index: number;
  values: readonly VTagValue[];
}

/** A key that matches keeps all its values; one that doesn't is there for those that do. */
export function searchKeys(vTags: readonly VTagKey[], search: string): FoundKey[] {
  const query = search.trim().toLowerCase();
  const hits = (name: string) => name.toLowerCase().includes(query);
  return vTags.flatMap((vTag, index) => {
    const all = vTag.values ?? [];
    if (hits(vTag.key)) return { vTag, index, values: all };
    const values = all.filter(({ value }) => hits(value));
    return values.length ? { vTag, index, values } : [];
  });
}
