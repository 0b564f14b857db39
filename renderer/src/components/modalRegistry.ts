import { createPresence } from './presence.ts';

/** The page's open dialogs: native views drawn over the page would cover them. */
export const {
  enter: registerModal,
  leave: unregisterModal,
  useAnyOpen: useAnyModalOpen,
  Presence: ModalPresence,
} = createPresence();
