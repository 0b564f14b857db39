import { useState } from 'react';
import { remember } from '#page/components/usePinnedPanel.ts';

const KEY = 'vt.keys.folded';

/** Whether only a rail is left of the tree. */
export function useFolded(): [boolean, (folded: boolean) => void] {
  const [folded, setFolded] = useState(readFolded);
  const choose = (next: boolean) => {
    remember(KEY, next);
    setFolded(next);
  };
  return [folded, choose];
}

function readFolded(): boolean {
  try {
    return localStorage.getItem(KEY) === '1';
  } catch {
    return false;
  }
}
