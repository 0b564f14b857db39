import { type DragEvent, useState } from 'react';
import type { DropPlace } from './SessionGroup.tsx';

/** No text field takes this for something to insert. */
const SESSION_TYPE = 'application/x-tesvo-session';

/** Carries a conversation to a group, or with null out of all groups. */
export function useSessionDrag(onMove: (sessionId: string, groupId: string | null) => void) {
  const [dragged, setDragged] = useState<string>();
  const [target, setTarget] = useState<string | null>();
  const end = () => {
    setDragged(undefined);
    setTarget(undefined);
  };
  return {
    dragged,
    start: (event: DragEvent, sessionId: string) => {
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData(SESSION_TYPE, sessionId);
      setDragged(sessionId);
    },
    end,
    place: (groupId: string | null): DropPlace => ({
      over: dragged !== undefined && target === groupId,
      onDragOver: event => {
        if (dragged === undefined) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        setTarget(groupId);
      },
      onDragLeave: event => {
        // Also going from one row to the next is told.
        if (event.currentTarget.contains(event.relatedTarget as Node | null)) return;
        setTarget(now => (now === groupId ? undefined : now));
      },
      onDrop: event => {
        if (dragged === undefined) return;
        event.preventDefault();
        end();
        onMove(dragged, groupId);
      },
    }),
  };
}
