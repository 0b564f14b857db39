import { useSyncExternalStore } from 'react';
import type { ViewContext } from './ViewContext.ts';

const views = new Map<string, ViewContext>();
const listeners = new Set<() => void>();
let revision = 0;

/** What each open bill view shows, by the key of its tab. */
export const currentPageScope = {
  /** Without a view the entry goes. */
  publish(key: string, view: ViewContext | null | undefined): void {
    if (view) views.set(key, view);
    else views.delete(key);
    revision += 1;
    for (const listener of listeners) listener();
  },
  subscribe: (listener: () => void): (() => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};

/** The view published under a key. */
export function useCurrentPageScope(key: string): ViewContext | undefined {
  useSyncExternalStore(currentPageScope.subscribe, () => revision);
  return views.get(key);
}
