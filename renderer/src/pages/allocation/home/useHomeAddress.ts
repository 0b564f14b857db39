import { useCallback } from 'react';
import { useSearchParams } from 'react-router';

export type HomeParam = 'ruleset' | 'tab' | 'account' | 'month' | 'unit';
export type HomeChange = Partial<Record<HomeParam, string>>;

/** What the home shows stands in its address. An empty value takes its parameter away. */
export function useHomeAddress() {
  const [params, setParams] = useSearchParams();
  const get = (name: HomeParam) => params.get(name) ?? '';
  const change = useCallback(
    (values: HomeChange, { replace = false } = {}) => {
      setParams(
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
    },
    [setParams],
  );
  return { get, change };
}
