import { useReducer, useState } from 'react';

/** What stands open in the trees, for as long as the page lives: wherever a row is drawn again, it is as it was left. */
const expandedNodes = new Set<string>();

/** For what isn't drawn yet. */
export const expandAtFirst = (id: string) => void expandedNodes.add(id);

export function useExpanded(id: string, opensByDefault = false): [boolean, (expanded: boolean) => void] {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useState(() => opensByDefault && expandedNodes.add(id));
  const setExpanded = (expanded: boolean) => {
    if (expanded) expandedNodes.add(id);
    else expandedNodes.delete(id);
    redraw();
  };
  return [expandedNodes.has(id), setExpanded];
}
