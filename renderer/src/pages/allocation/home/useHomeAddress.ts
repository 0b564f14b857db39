import { useCallback, useLayoutEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';

export type HomeParam = 'ruleset' | 'tab' | 'account' | 'month' | 'unit';
export type HomeChange = Partial<Record<HomeParam, string>>;

/** What the home shows stands in its address. An empty value takes its parameter away. */
export function useHomeAddress() {
  const [params, setParams] = useSearchParams();
  const get = (name: HomeParam) => params.get(name) ?? '';
  // The breadcrumb keeps what it was given first, which must still change the address as it stands then.
  const latest = useRef(setParams);
  useLayoutEffect(() => {
    latest.current = setParams;
  }, [setParams]);
  const change = useCallback((values: HomeChange, { replace = false } = {}) => {
    latest.current(
      current => {
        const next = new URLSearchParams(current);
        for (const [name, value] of Object.entries(values)) {
          if (value) next.set(name, value);
          else next.delete(name);
        }
        return next;
      },
      { replace },
    );
  }, []);
  return { get, change };
}
