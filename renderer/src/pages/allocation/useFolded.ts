import { useCallback, useState } from 'react';
import { recall, remember } from '#page/components/usePinnedPanel.ts';

const KEY = 'allocation.tree.folded';

/** Whether the docked panel is only a rail, as it is until someone unfolds it. */
export function useFolded(): [boolean, (folded: boolean) => void] {
  const [folded, setFolded] = useState(() => recall(KEY));
  const choose = useCallback((next: boolean) => {
    remember(KEY, next);
    setFolded(next);
  }, []);
  return [folded, choose];
}
