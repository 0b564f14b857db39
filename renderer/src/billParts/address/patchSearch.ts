import type { AddressPatch } from './BillsViewParams.ts';

/** A query string with some parameters changed. */
export function patchSearch(search: string, patch: AddressPatch): string {
  const params = new URLSearchParams(search);
  let changed = false;
  for (const [name, value] of Object.entries(patch)) {
    if (value === undefined || value === params.get(name)) continue;
    changed = true;
    if (value === null) params.delete(name);
    else params.set(name, value);
  }
  if (!changed) return search;
  const text = params.toString();
  return text && `?${text}`;
}
