import type { KeyboardEvent } from 'react';

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** For the body of a table whose rows have buttons: the arrow keys lead from one to the same of the next row. */
export const rowKeys = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEPS[event.key];
    const focused = event.target as Element;
    const cell = focused.closest('td');
    const rows = event.currentTarget;
    // A row may have opened something elsewhere in the page. While a button's menu is open, the keys lead into that.
    if (!step || !cell || !rows.contains(cell) || focused.ariaExpanded === 'true') return;
    const next = rows.children[[...rows.children].indexOf(cell.parentElement!) + step];
    const button = next?.children[cell.cellIndex]?.querySelector('button');
    if (!button) return;
    button.focus();
    event.preventDefault();
  },
};
