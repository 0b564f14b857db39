import { useState } from 'react';

/**
 * Opens a row of the tree with every new search that finds something in it; what the user does then holds. `found`:
 * the query, or nothing where it finds nothing.
 */
export function useOpenOnFind(found: string, open: (expanded: true) => void): void {
  const [openedFor, setOpenedFor] = useState('');
  if (found === openedFor) return;
  setOpenedFor(found);
  if (found) open(true);
}
