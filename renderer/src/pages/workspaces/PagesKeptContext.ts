import { createContext, useContext } from 'react';

/** Pages wait under the screen that tells of the start. */
export const PagesKeptContext = createContext(false);

/** How to go on after a new start: without pages to return to, the page begins afresh. */
export function useResume(): () => void {
  const kept = useContext(PagesKeptContext);
  return () => {
    if (!kept) window.location.reload();
  };
}
