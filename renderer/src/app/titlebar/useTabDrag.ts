/*
 * Turns pointer events into a tab drag. A press only records where it began; listeners on the
 * window then follow the pointer, publish the drag state with the place under it, and on release
 * move the tab to the last place found. The record lives in a ref that the press and the listeners
 * share, so a press alone draws nothing anew.
 */
import { type PointerEvent as ReactPointerEvent, useEffect, useRef, useState } from 'react';
import { type TabDragState, usePanes } from '../context/PanesContext.tsx';

/** A shorter way is a click with an unsteady hand. */
const DRAG_START = 5;

interface DragRecord {
  tabId: string;
  startX: number;
  startY: number;
  /**
   * Once true, it stays so until the press ends, even if the pointer comes back to its start.
   */
  started: boolean;
  /**
   * Found by the latest move; the release uses it without looking again.
   */
  target: DropTarget | null;
}

interface DropTarget {
  groupId: string;
  /** Null: at the end. */
  beforeTabId: string | null;
  indicator: TabDragState['indicator'];
}

const tabsOf = (groupId: string) =>
  [...document.querySelectorAll<HTMLElement>('[data-tab-strip] [data-tab-id]')].filter(
    tab => tab.closest<HTMLElement>('[data-tab-strip]')?.dataset['tabStrip'] === groupId,
  );

/** Where a tab let go at this point would go; nowhere outside a pane and its strip. */
function dropTargetAt(x: number, y: number): DropTarget | null {
  // Finds the topmost element that takes pointer events, so a preview drawn at the pointer has to
  // let them through.
  const under = document.elementFromPoint(x, y);
  const groupId = under?.closest<HTMLElement>('[data-pane-group]')?.dataset['paneGroup'];
  if (!groupId) return null;
  const tabs = tabsOf(groupId);
  // Off the tabs `closest` gives null and `indexOf` -1, which leads to the case below.
  const over = tabs.indexOf(under.closest<HTMLElement>('[data-tab-id]')!);
  const line = (tab: HTMLElement, edge: 'left' | 'right') => {
    const box = tab.getBoundingClientRect();
    return { x: box[edge], top: box.top, height: box.height };
  };
  // Over the pane's content or the free part of its strip the tab goes to the end; a strip without
  // tabs has no edge to mark.
  if (over < 0) {
    const last = tabs.at(-1);
    return { groupId, beforeTabId: null, indicator: last ? line(last, 'right') : null };
  }
  const tab = tabs[over]!;
  const { left, width } = tab.getBoundingClientRect();
  // The middle decides: on a tab from 200 to 300, 249 drops before it and 250 after it.
  if (x < left + width / 2) return { groupId, beforeTabId: tab.dataset['tabId']!, indicator: line(tab, 'left') };
  return { groupId, beforeTabId: tabs[over + 1]?.dataset['tabId'] ?? null, indicator: line(tab, 'right') };
}

/** Lets the user reorder a strip's tabs. `pointer` is where the dragged tab's preview belongs. */
export function useTabDrag(groupId: string) {
  const { setDragState, moveTab } = usePanes();
  const drag = useRef<DragRecord | null>(null);
  const swallowClick = useRef(false);
  const [pointer, setPointer] = useState<{ x: number; y: number } | null>(null);

  useEffect(() => {
    const move = ({ clientX: x, clientY: y }: PointerEvent) => {
      const record = drag.current;
      if (!record) return;
      record.started ||= Math.hypot(x - record.startX, y - record.startY) >= DRAG_START;
      if (!record.started) return;
      record.target = dropTargetAt(x, y);
      setPointer({ x, y });
      setDragState({
        tabId: record.tabId,
        fromGroupId: groupId,
        overGroupId: record.target?.groupId ?? null,
        indicator: record.target?.indicator ?? null,
      });
    };
    const end = (event: PointerEvent) => {
      const record = drag.current;
      // Cleared before anything else, so later moves find no drag, also after a plain click.
      drag.current = null;
      if (!record?.started) return;
      setPointer(null);
      setDragState(null);
      const { target } = record;
      // A cancelled pointer tidies up in the same way but moves nothing.
      if (target && event.type === 'pointerup') moveTab(record.tabId, groupId, target.groupId, target.beforeTabId);
      // The release also produces a click, which would activate the tab.
      swallowClick.current = true;
      // The timer runs after that click, and also resets the flag if no click comes, so the next
      // real one counts.
      setTimeout(() => {
        swallowClick.current = false;
      });
    };
    window.addEventListener('pointermove', move);
    window.addEventListener('pointerup', end);
    window.addEventListener('pointercancel', end);
    return () => {
      window.removeEventListener('pointermove', move);
      window.removeEventListener('pointerup', end);
      window.removeEventListener('pointercancel', end);
    };
  }, [groupId, moveTab, setDragState]);

  return {
    pointer,
    press: (tabId: string, event: ReactPointerEvent) => {
      if (event.button !== 0) return;
      drag.current = { tabId, startX: event.clientX, startY: event.clientY, started: false, target: null };
    },
    // A function, since a change of the ref draws nothing anew: the click handler has to ask at
    // that moment.
    endedDrag: () => swallowClick.current,
  };
}
