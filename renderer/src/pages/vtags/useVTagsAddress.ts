import { useSearchParams } from 'react-router';

const NAMES = ['key', 'value', 'view', 'account', 'tab', 'month', 'unitMonth', 'onlyVal'] as const;

/** What the page's address says, each "" where it says nothing. */
type VTagsAddress = Record<(typeof NAMES)[number], string>;

/** Which part of the page is open. A change replaces the address and leaves the rest of it as it is. */
export function useVTagsAddress() {
  const [search, setSearch] = useSearchParams();
  const params = Object.fromEntries(NAMES.map(name => [name, search.get(name) ?? ''])) as VTagsAddress;
  const patch = (change: Partial<VTagsAddress>) => {
    const next = new URLSearchParams(search);
    for (const [name, value] of Object.entries(change)) {
      if (value) next.set(name, value);
      else next.delete(name);
    }
    setSearch(next, { replace: true });
  };
  return { params, patch };
}
