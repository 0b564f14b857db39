/*
 * Listens for key presses on the whole window and turns them into zoom steps for one tab, the
 * active one of the focused group. It renders nothing, and the zoom itself is kept by the panes
 * context.
 */
import { useEffect } from 'react';
import { usePanes } from './context/PanesContext.tsx';

/** Control or Command with "+", "-" and "0" zooms the focused tab. */
export function ContentZoomKeybindings(): null {
  const { groups, focusedGroupId, stepContentZoom, resetContentZoom } = usePanes();
  // If no group has the focused id, the first one counts; with no groups there is no tab and the
  // keys do nothing.
  const tabId = (groups.find(group => group.id === focusedGroupId) ?? groups[0])?.activeId;
  useEffect(() => {
    const zoom = (event: KeyboardEvent) => {
      if (!tabId || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
      if (event.key === '=' || event.key === '+') stepContentZoom(tabId, 1);
      else if (event.key === '-') stepContentZoom(tabId, -1);
      else if (event.key === '0') resetContentZoom(tabId);
      else return;
      // Reached only by a key that was handled, so the browser's own zoom is held back and other
      // shortcuts go through.
      event.preventDefault();
    };
    window.addEventListener('keydown', zoom);
    return () => window.removeEventListener('keydown', zoom);
  }, [tabId, stepContentZoom, resetContentZoom]);
  return null;
}
