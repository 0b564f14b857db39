import { useCallback, useInsertionEffect, useRef } from 'react';
import { type Location, useLocation, useNavigate } from 'react-router';
import type { AddressPatch } from './BillsViewParams.ts';
import { patchSearch } from './patchSearch.ts';

/**
 * Changes made to a drawn address that haven't been drawn yet. Whoever patches next, wherever in the view, goes on
 * from them: two patches of one moment must both survive.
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
