import { type RefCallback, useState } from 'react';
import { useOverflowMode } from './useOverflowMode.ts';
import { useRemembered } from './usePinnedPanel.ts';

/** Views in which rows are assigned need this much, in pixels; in narrower ones nothing can be changed. */
export const ASSIGNING_WIDTH = 760;

interface FoldedList {
  /** For the element that holds the list and the view beside it. */
  ref: RefCallback<HTMLDivElement>;
  folded: boolean;
  setFolded: (folded: boolean) => void;
}

interface FoldedListOptions {
  /** Where the user's choice is remembered. */
  key: string;
  initial: boolean;
  /** Of the unfolded list, in pixels. */
  width: number;
  /** The view beside it is one in which rows are assigned. */
  assigning: boolean;
}

/** Whether a list is folded: by the user, or because the view beside it would be too narrow to assign anything. */
export function useFoldedList({ key, initial, width, assigning }: FoldedListOptions): FoldedList {
  const [chosen, choose] = useRemembered(key, initial);
  const { ref, compact } = useOverflowMode<HTMLDivElement>(width + ASSIGNING_WIDTH);
  const givesWay = assigning && compact;
  // Who unfolds it all the same sees it, until there is room again.
  const [insists, setInsists] = useState(false);
  if (insists && !givesWay) setInsists(false);
  return {
    ref,
    folded: chosen || (givesWay && !insists),
    setFolded: folded => {
      setInsists(!folded && givesWay);
      choose(folded);
    },
  };
}
