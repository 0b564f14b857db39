import { type MouseEvent, useLayoutEffect, useRef } from 'react';

/** So long it takes to see that something has moved, and to hold back the hand. */
const REACTION_MS = 350;

/**
 * For what holds a list that entries leave once they are saved or removed: those after them move up, and a press that was
 * meant for one would hit its neighbour. It does nothing instead.
 */
export function useStillList(ids: readonly string[]) {
  const places = useRef<ReadonlyMap<string, number>>(new Map());
  const movedAt = useRef(-Infinity);
  const isStray = useRef(false);
  useLayoutEffect(() => {
    const before = places.current;
    if (ids.some((id, place) => (before.get(id) ?? place) !== place)) movedAt.current = performance.now();
    places.current = new Map(ids.map((id, place) => [id, place]));
  }, [ids]);
  return {
    onPointerDownCapture() {
      isStray.current = performance.now() - movedAt.current < REACTION_MS;
    },
    onClickCapture(event: MouseEvent) {
      // A click without a count comes from the keyboard.
      if (!isStray.current || event.detail === 0) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
