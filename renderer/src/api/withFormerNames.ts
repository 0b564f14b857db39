import type { VTagKey, VTagValue } from './VtService.ts';

/** The tags as they are now, each knowing by which names it and its values went in the list read before. */
export function withFormerNames(now: readonly VTagKey[], before: readonly VTagKey[]): VTagKey[] {
  const keys = new Map(before.map(tag => [tag.keyId, tag]));
  return now.map(tag => {
    const old = keys.get(tag.keyId);
    if (!old) return tag;
    const values = new Map((old.values ?? []).map(value => [value.id, value]));
    const valueOf = (value: VTagValue): VTagValue => {
      const was = values.get(value.id);
      return was ? { ...value, ...formerNames(value.value, was.value, was.formerly) } : value;
    };
    return {
      ...tag,
      ...formerNames(tag.key, old.key, old.formerly),
      ...(tag.values && { values: tag.values.map(valueOf) }),
    };
  });
}

function formerNames(name: string, last: string, earlier: readonly string[] = []): { formerly?: string[] } {
  const formerly = [...earlier, last].filter(other => other !== name);
  return formerly.length > 0 ? { formerly } : {};
}
