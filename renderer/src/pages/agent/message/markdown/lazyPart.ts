import { useEffect } from 'react';
import { createStore, type Store, useStore } from '#page/components/createStore.ts';

/** A part of the program that is loaded when something needs it for the first time, once for the whole page. */
export interface LazyPart<T> extends Omit<Store<T | undefined>, 'set'> {
  load: () => void;
}

export function lazyPart<T>(importIt: () => Promise<T>): LazyPart<T> {
  const part = createStore<T | undefined>(undefined);
  let loading = false;
  return {
    load: () => {
      if (loading) return;
      loading = true;
      importIt().then(part.set, (error: unknown) => {
        console.warn('[agent] a part of the program could not be loaded', error);
        loading = false; // The next text that needs it tries again.
      });
    },
    subscribe: part.subscribe,
    get: part.get,
  };
}

/** Undefined while it isn't needed or hasn't come yet. */
export function useLazyPart<T>(part: LazyPart<T>, isNeeded: boolean): T | undefined {
  const loaded = useStore(part);
  useEffect(() => {
    if (isNeeded) part.load();
  }, [part, isNeeded]);
  return isNeeded ? loaded : undefined;
}
