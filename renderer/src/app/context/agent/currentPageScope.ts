import { useSyncExternalStore } from 'react';
import { createStore } from '#page/components/createStore.ts';
import type { ViewContext } from './ViewContext.ts';

const views = createStore<ReadonlyMap<string, ViewContext>>(new Map());

/** Says what an open bill view shows, by the key of its tab; without a view the entry goes. */
export function publishView(key: string, view: ViewContext | null | undefined): void {
  const next = new Map(views.get());
  if (view) next.set(key, view);
  else next.delete(key);
  views.set(next);
}

/** The view published under a key. */
export const useCurrentPageScope = (key: string): ViewContext | undefined =>
  useSyncExternalStore(views.subscribe, () => views.get().get(key));
