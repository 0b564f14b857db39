import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** Where in a table's body an element stands; nowhere if a row has opened it elsewhere in the page. */
function placeOf(element: EventTarget, body: HTMLElement) {
  const cell = (element as Element).closest('td');
  if (!cell || !body.contains(cell)) return undefined;
  return { body, row: [...body.children].indexOf(cell.parentElement!), column: cell.cellIndex };
}

function focusButton(body: HTMLElement, row: number, column: number) {
  const button = body.children[row]?.children[column]?.querySelector('button');
  button?.focus();
  return button;
}

/**
 * For the body of a table whose rows have buttons: the arrow keys lead from one to the same of the next row. Where a row
 * leaves the table with the focus in it, the row that takes its place has it.
 */
export function useRowKeys(rows: unknown) {
  const last = useRef<{ element: Element; body: HTMLElement; row: number; column: number }>(null);
  useLayoutEffect(() => {
    if (!last.current || last.current.element.isConnected || document.activeElement !== document.body) return;
    const { body, row, column } = last.current;
    focusButton(body, Math.min(row, body.children.length - 1), column);
  }, [rows]);
  return {
    onFocus({ target, currentTarget }: FocusEvent<HTMLElement>) {
      const place = placeOf(target, currentTarget);
      last.current = place ? { element: target, ...place } : null;
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const step = STEPS[event.key];
      const place = step && placeOf(event.target, event.currentTarget);
      // While a button's menu is open, the arrow keys lead into that.
      if (!place || (event.target as Element).ariaExpanded === 'true') return;
      if (focusButton(place.body, place.row + step, place.column)) event.preventDefault();
    },
  };
}
