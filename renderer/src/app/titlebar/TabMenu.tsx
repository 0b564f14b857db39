/*
 * Opens a menu at a given point, above a layer over the whole window that catches presses outside
 * it. The menu doesn't hold its own open state: it exists while the parent renders it, and asks to
 * be removed through onDismiss. Focus moves to an item on mount and back to where it was on
 * unmount.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { MenuPresence } from '#page/components/menuRegistry.ts';

interface TabMenuProps {
  x: number;
  y: number;
  onDismiss: () => void;
  children: ReactNode;
}

export function TabMenu({ x, y, onDismiss, children }: TabMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Must be read before the next line moves the focus, or the menu item itself would be
    // remembered.
    const opener = document.activeElement;
    menu.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus({ preventScroll: true });
    return () => {
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, []);
  useEffect(() => {
    // Listens on the window, so Escape works even when the focus isn't in the menu.
    const dismiss = (event: KeyboardEvent) => event.key === 'Escape' && onDismiss();
    window.addEventListener('keydown', dismiss);
    return () => window.removeEventListener('keydown', dismiss);
  }, [onDismiss]);
  return createPortal(
    <>
      <MenuPresence />
      {/* Catches the press that closes the menu; the keyboard has Escape. */}
      <div
        role="presentation"
        className="app-no-drag fixed inset-0 z-401"
        onClick={onDismiss}
        onContextMenu={event => {
          // Keeps the system's or browser's own menu from opening when a right-click closes this
          // one.
          event.preventDefault();
          onDismiss();
        }}
      />
      <div
        ref={menu}
        role="menu"
        style={{ left: x, top: y }}
        className="app-no-drag fixed z-401 min-w-42 rounded-card border border-border bg-popover p-1 shadow-float"
      >
        {children}
      </div>
    </>,
    document.body,
  );
}

/**
 * A click doesn't close the menu, because the catching layer is a sibling and never sees it. The
 * handler passed in has to do that.
 */
export function MenuItem({
  onClick,
  disabled = false,
  children,
}: {
  onClick: () => void;
  disabled?: boolean;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      role="menuitem"
      disabled={disabled}
      className="flex h-8 w-full items-center gap-2 rounded-control px-2 text-left outline-none hover:bg-accent focus-visible:bg-accent disabled:pointer-events-none disabled:opacity-40"
      onClick={onClick}
    >
      {children}
    </button>
  );
}
