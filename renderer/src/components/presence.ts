import { useEffect, useId, useSyncExternalStore } from 'react';

/** Counts what is open of one kind, so that others can give way to it. */
export function createPresence() {
  const open = new Set<string>();
  const listeners = new Set<() => void>();
  const announce = () => {
    for (const listener of listeners) listener();
  };
  const enter = (id: string) => {
    if (open.has(id)) return;
    open.add(id);
    announce();
  };
  const leave = (id: string) => {
    if (open.delete(id)) announce();
  };
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
  const useAnyOpen = (): boolean => useSyncExternalStore(subscribe, () => open.size > 0);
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
