import { useEffect, useId, useSyncExternalStore } from 'react';
import { createStore } from './createStore.ts';

/** Counts what is open of one kind, so that others can give way to it. */
export function createPresence() {
  const open = createStore<readonly string[]>([]);
  const enter = (id: string) => {
    if (!open.get().includes(id)) open.set([...open.get(), id]);
  };
  const leave = (id: string) => {
    if (open.get().includes(id)) open.set(open.get().filter(each => each !== id));
  };
  const useAnyOpen = (): boolean => useSyncExternalStore(open.subscribe, () => open.get().length > 0);
  /** Counts for as long as it is mounted. */
  const Presence = (): null => {
    const id = useId();
    useEffect(() => {
      enter(id);
      return () => leave(id);
    }, [id]);
    return null;
  };
  return { enter, leave, useAnyOpen, Presence };
}
