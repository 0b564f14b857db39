import { useEffect, useSyncExternalStore } from 'react';

/** A part of the program that is loaded when something needs it for the first time, once for the whole page. */
export interface LazyPart<T> {
  load: () => void;
  subscribe: (listener: () => void) => () => void;
  get: () => T | undefined;
}

export function lazyPart<T>(importIt: () => Promise<T>): LazyPart<T> {
  const listeners = new Set<() => void>();
  let part: T | undefined;
  let loading = false;
  return {
    load: () => {
      if (loading) return;
      loading = true;
      importIt().then(
        loaded => {
          part = loaded;
          for (const listener of listeners) listener();
        },
        (error: unknown) => {
          console.warn('[agent] a part of the program could not be loaded', error);
          loading = false; // The next text that needs it tries again.
        },
      );
    },
    subscribe: listener => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    get: () => part,
  };
}

/** Undefined while it isn't needed or hasn't come yet. */
export function useLazyPart<T>(part: LazyPart<T>, isNeeded: boolean): T | undefined {
  const loaded = useSyncExternalStore(part.subscribe, part.get);
  useEffect(() => {
    if (isNeeded) part.load();
  }, [part, isNeeded]);
  return isNeeded ? loaded : undefined;
}
