import type { SortingState } from '@tanstack/react-table';

/** Takes a key out of the list and puts it at another place; those between shift by one. */
export function moveSortKey(sorting: SortingState, from: number, to: number): SortingState {
  const moved = sorting[from];
  return moved ? sorting.toSpliced(from, 1).toSpliced(to, 0, moved) : sorting;
}
