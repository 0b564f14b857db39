import { useCallback, useInsertionEffect, useRef } from 'react';
import { type Location, useLocation, useNavigate } from 'react-router';
import type { AddressPatch } from './BillsViewParams.ts';
import { patchSearch } from './patchSearch.ts';

/**
 * For each address on show the changes that haven't been rendered yet. The next patch starts from them, so that of two
 * patches in one moment none is lost.
 */
const pending = new WeakMap<Location, string>();

/** Changes parameters of the view's address in place: no history entry, and the other parameters stay. */
export function usePatchParams<Own extends string = never>(): (patch: AddressPatch<Own>) => void {
  const location = useLocation();
  const navigate = useNavigate();
  // Callbacks outlive the address they were made for.
  const latest = useRef({ location, navigate });
  useInsertionEffect(() => {
    latest.current = { location, navigate };
  });
  return useCallback((patch: AddressPatch<Own>) => {
    const { location: drawn, navigate: go } = latest.current;
    const now = pending.get(drawn) ?? drawn.search;
    const search = patchSearch(now, patch);
    if (search === now) return;
    pending.set(drawn, search);
    void go({ pathname: drawn.pathname, search }, { replace: true });
  }, []);
}
