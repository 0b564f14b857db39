import { useEffect, useRef, useState } from 'react';
import { followFocus } from './followFocus.ts';

const SELECT_MENU = [
  '[role="listbox"]',
  '[data-radix-select-viewport]',
  '[data-radix-popper-content-wrapper]',
  '[data-popover-content]',
].join(',');

const OPEN_LIST = '[role="listbox"][data-state="open"]';

const isInside = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null;

/** A select list, or anything else that floats beside its trigger. */
export function isSelectMenuNode(target: EventTarget | null): boolean {
  return isInside(target, SELECT_MENU);
}

export function isPortaledMenuNode(target: EventTarget | null): boolean {
  return isInside(target, `${SELECT_MENU},[role="menu"]`);
}

/** What keeps a panel open while the user works in something that floats outside it. */
export interface OutsideGuard {
  isMenuNode: (target: EventTarget | null) => boolean;
  /** Pressing anywhere closes these, and must not close the panel as well. */
  openMenus: string;
}

export const DIALOG_GUARD: OutsideGuard = { isMenuNode: isSelectMenuNode, openMenus: OPEN_LIST };
export const SHEET_GUARD: OutsideGuard = {
  isMenuNode: isPortaledMenuNode,
  openMenus: `${OPEN_LIST},[role="menu"][data-state="open"],[data-popover-content]`,
};

interface OutsideEvent {
  target: EventTarget | null;
  preventDefault: () => void;
}

type OutsideHandler<E> = ((event: E) => void) | undefined;

/** Wraps a panel's handlers of outside presses; to be called inside the mounted panel. */
export function useOutsideGuard({ isMenuNode, openMenus }: OutsideGuard) {
  const menuWasOpen = useRef(false);
  useEffect(() => {
    // Before any other handler: by the time the panel hears of the press, the menu is gone.
    const remember = () => {
      menuWasOpen.current = document.querySelector(openMenus) !== null;
    };
    document.addEventListener('pointerdown', remember, true);
    return () => document.removeEventListener('pointerdown', remember, true);
  }, [openMenus]);
  return <E extends OutsideEvent>(handler: OutsideHandler<E>) =>
    (event: E) => {
      if (menuWasOpen.current || isMenuNode(event.target)) event.preventDefault();
      handler?.(event);
    };
}

/** The element to return to: for a menu's item, which is about to go, the button that opened the menu. */
function focusedOpener(): HTMLElement | null {
  const focused = document.activeElement;
  const menuButton = focused?.closest('[role="menu"]')?.getAttribute('aria-labelledby');
  const opener = menuButton ? document.getElementById(menuButton) : focused;
  return opener instanceof HTMLElement ? opener : null;
}

/** Gives the focus back to where it was before the panel opened, also when no trigger element opened it. */
export function useReturnFocus(onCloseAutoFocus: ((event: Event) => void) | undefined): (event: Event) => void {
  // Noted while rendering: a field inside may take the focus before the panel tells that it has opened.
  const [opener] = useState(focusedOpener);
  return event => {
    onCloseAutoFocus?.(event);
    if (event.defaultPrevented || !opener?.isConnected) return;
    event.preventDefault();
    opener.focus({ preventScroll: true });
    // What was deleted in the panel takes the opener along, as soon as its list is read again.
    followFocus(opener);
  };
}
