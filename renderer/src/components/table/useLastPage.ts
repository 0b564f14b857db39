import { useEffectEvent, useLayoutEffect } from 'react';

/** Leads back from a page that a search, a filter or a deletion has left without rows. `count`: over all pages. */
export function useLastPage(
  { pageIndex, pageSize }: { pageIndex: number; pageSize: number },
  count: number,
  onOpen: (pageIndex: number) => void,
) {
  // Without any row the next ones may still be on their way.
  const isBeyond = count > 0 && pageIndex > 0 && pageIndex * pageSize >= count;
  const open = useEffectEvent(() => onOpen(Math.ceil(count / pageSize) - 1));
  useLayoutEffect(() => {
    if (isBeyond) open();
  }, [isBeyond, count]);
}
