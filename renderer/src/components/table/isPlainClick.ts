import type { MouseEvent } from 'react';

const OWN_CLICK = 'button, a, input, select, textarea, [role="menu"], [role="menuitem"], [data-no-row-click]';

/** A click on the row itself, not on a control in it nor in a menu or dialog that a control of it has opened. */
export function isPlainClick(event: MouseEvent<HTMLElement>): boolean {
  const target = event.target as Element;
  return event.currentTarget.contains(target) && !target.closest(OWN_CLICK);
}
