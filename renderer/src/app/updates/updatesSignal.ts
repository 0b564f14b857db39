/** The window's event, and the entry in its storage for a dialog that isn't there to hear it. */
const SIGNAL = 'settings:updates';

/** Opens the settings on the updates, whatever they showed before. */
export function showUpdates(openSettings: () => void): void {
  sessionStorage.setItem(SIGNAL, 'true');
  openSettings();
  window.dispatchEvent(new Event(SIGNAL));
}

export const areUpdatesWanted = (): boolean => sessionStorage.getItem(SIGNAL) === 'true';

/** Calls back whenever the updates are to be shown, until stopped. What was wanted before counts as done. */
export function onUpdatesWanted(show: () => void): () => void {
  const forget = () => sessionStorage.removeItem(SIGNAL);
  const listener = () => {
    forget();
    show();
  };
  forget();
  window.addEventListener(SIGNAL, listener);
  return () => window.removeEventListener(SIGNAL, listener);
}
