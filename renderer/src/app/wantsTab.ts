import type { MouseEvent } from 'react';

/** As in every browser: what is clicked with a key held, or with the middle button, opens as a tab. */
export const wantsTab = (event: MouseEvent): boolean =>
  event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1;
