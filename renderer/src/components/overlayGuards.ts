import { useEffect, useRef, useState } from 'react';
import { placeOf } from './placeOf.ts';

/** What floats beside its trigger, outside the panel that it belongs to. */
const FLOATING = [
  '[role="listbox"]',
  '[role="menu"]',
  '[data-radix-select-viewport]',
  '[data-radix-popper-content-wrapper]',
  '[data-popover-content]',
].join(',');

/** Pressing anywhere closes these, and these alone. */
const OPEN_LAYERS = '[role="listbox"][data-state="open"], [role="menu"][data-state="open"], [data-popover-content]';

interface OutsideEvent {
  target: EventTarget | null;
  preventDefault: () => void;
}

type OutsideHandler<E> = ((event: E) => void) | undefined;

/** Only the topmost layer closes. Wraps a panel's handlers of outside presses; to be called inside the mounted panel. */
export function useOutsideGuard() {
  const layerWasOpen = useRef(false);
  useEffect(() => {
    // Before any other handler: by the time the panel hears of the press, the layer above it is gone.
    const remember = () => {
      layerWasOpen.current = document.querySelector(OPEN_LAYERS) !== null;
    };
    document.addEventListener('pointerdown', remember, true);
    return () => document.removeEventListener('pointerdown', remember, true);
  }, []);
  return <E extends OutsideEvent>(handler: OutsideHandler<E>) =>
    (event: E) => {
      const isFloating = event.target instanceof Element && event.target.closest(FLOATING) !== null;
      if (layerWasOpen.current || isFloating) event.preventDefault();
      handler?.(event);
    };
}

/** Where to return to: for a menu's item, which is about to go, the button that opened the menu. */
function placeOfOpener() {
  const focused = document.activeElement;
  const menuButton = focused?.closest('[role="menu"]')?.getAttribute('aria-labelledby');
  const opener = menuButton ? document.getElementById(menuButton) : focused;
  return opener instanceof HTMLElement ? placeOf(opener) : undefined;
}

/** Gives the focus back to where it was before the panel opened, also when no trigger element opened it. */
export function useReturnFocus(onCloseAutoFocus: ((event: Event) => void) | undefined): (event: Event) => void {
  // Noted while rendering: a field inside may take the focus before the panel tells that it has opened.
  const [place] = useState(placeOfOpener);
  return event => {
    onCloseAutoFocus?.(event);
    // What was deleted in the panel may have taken the opener along.
    const opener = event.defaultPrevented ? undefined : place?.(true);
    if (!opener) return;
    event.preventDefault();
    opener.focus({ preventScroll: true });
  };
}
