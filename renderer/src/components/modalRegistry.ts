import { useEffect, useId, useSyncExternalStore } from 'react';

const open = new Set<string>();
const listeners = new Set<() => void>();

const announce = () => {
  for (const listener of listeners) listener();
};

export function registerModal(id: string): void {
  if (open.has(id)) return;
  open.add(id);
  announce();
}

export function unregisterModal(id: string): void {
  if (open.delete(id)) announce();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** True while any dialog is open: native views drawn over the page would cover it. */
export function useAnyModalOpen(): boolean {
  return useSyncExternalStore(subscribe, () => open.size > 0);
}

/** Counts as an open dialog for as long as it is mounted. */
export function ModalPresence(): null {
  const id = useId();
  useEffect(() => {
    registerModal(id);
    return () => unregisterModal(id);
  }, [id]);
  return null;
}
