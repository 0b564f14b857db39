import { FOCUSABLE } from './focusAtOnce.ts';

const controlsOf = (part: Element): HTMLElement[] => [
  ...(part.matches(FOCUSABLE) ? [part as HTMLElement] : []),
  ...part.querySelectorAll<HTMLElement>(FOCUSABLE),
];

/** Answers what stands in a place by now; where nothing alike does, the nearest control if that is wanted. */
export type Place = (orNearest: boolean) => HTMLElement | undefined;

/**
 * Remembers where a control stands. Once it has left the page, the same one of the row that took its row's place stands
 * there.
 */
export function placeOf(element: HTMLElement): Place {
  const places: { parent: Element; branch: Element; at: number }[] = [];
  let branch: Element = element;
  while (branch.parentElement && !branch.parentElement.matches('main, aside, body')) {
    const parent = branch.parentElement;
    places.push({ parent, branch, at: [...parent.children].indexOf(branch) });
    branch = parent;
  }
  return orNearest => {
    if (element.isConnected) return element;
    for (const place of places.filter(({ parent }) => parent.isConnected)) {
      const siblings = [...place.parent.children];
      const at = Math.min(place.at, siblings.length - 1);
      const successor = siblings[at];
      if (successor?.tagName === place.branch.tagName) {
        const same = controlsOf(successor)[controlsOf(place.branch).indexOf(element)];
        if (same) return same;
      }
      if (!orNearest) return undefined;
      const [nearest] = [...siblings.slice(at), ...siblings.slice(0, at).toReversed()].flatMap(controlsOf);
      if (nearest) return nearest;
    }
    return undefined;
  };
}
