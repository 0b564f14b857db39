import { useMemo } from 'react';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { namedUnits } from './units.ts';

/** The cost centres of an own organisation: as a tree, and as the list that decides their colours. */
export function useUnits(domainId: string, enabled = true) {
  const read = useAsyncData(() => BillsService.listUnits(domainId), [domainId], {
    queryKey: qk.units.list(domainId),
    enabled,
  });
  const list = read.data?.data?.list;
  return { ...read, tree: read.data?.data?.tree, units: useMemo(() => namedUnits(list ?? []), [list]) };
}
