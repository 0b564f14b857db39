/** A name for each id. Those that share one get the id behind it, so that a chart neither mixes them up nor adds them. */
export function distinctNames(entries: Iterable<{ id: string; name: string }>): Map<string, string> {
  const names = new Map<string, string>();
  for (const { id, name } of entries) names.set(id, name || id);
  const shared = Map.groupBy(names.keys(), id => names.get(id)!);
  for (const [name, ids] of shared) {
    if (ids.length > 1) for (const id of ids) names.set(id, `${name} (${id})`);
  }
  return names;
}

/** The same for what accounts have a part in. */
export const accountNames = (entries: readonly { accountId: string; accountName: string }[]) =>
  distinctNames(entries.map(({ accountId: id, accountName: name }) => ({ id, name })));
