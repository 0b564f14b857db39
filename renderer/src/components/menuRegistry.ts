import { createPresence } from './presence.ts';

/** The page's open menus and popovers. They are no dialogs, but native views would cover them as well. */
export const { useAnyOpen: useAnyMenuOpen, Presence: MenuPresence } = createPresence();
