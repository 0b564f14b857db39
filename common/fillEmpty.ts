/**
 * Some engines leave out what is empty, also a number that is 0: a missing field is its empty value. `empty` has the
 * fields that views compute with, a list its entries' ones and "*" those of whatever is filed there under names of its
 * own; lists themselves may be missing everywhere but where an empty one is asked for.
 */
export function fillEmpty(value: unknown, empty: object): void {
  if (typeof value !== 'object' || value === null) return;
  if (Array.isArray(empty)) {
    if (Array.isArray(value)) for (const entry of value) fillEmpty(entry, empty[0] as object);
    return;
  }
  const record = value as Record<string, unknown>;
  for (const [name, field] of Object.entries(empty)) {
    if (name === '*') for (const each of Object.values(record)) fillEmpty(each, field as object);
    else if (Array.isArray(field) && field.length === 0) record[name] ??= [];
    else if (typeof field === 'object') fillEmpty(record[name], field as object);
    else record[name] ??= field;
  }
}
