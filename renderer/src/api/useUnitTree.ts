import { BillsService } from './BillsService.ts';
import { qk } from './queryKeys.ts';
import { useAsyncData } from './useAsyncData.ts';

/** The cost centres of an organisation; of a shared one under the access id of its grant. */
export function useUnitTree(domainId: string, grant = '', enabled = true) {
  // The list of an organisation's cost centres doesn't honour a grant; its tree does.
  const load = () => (grant ? BillsService.getUnitTree(domainId, '', grant) : BillsService.listUnits(domainId));
  return useAsyncData(load, [domainId, grant], {
    enabled,
    queryKey: grant ? ['bills', 'unitTree', domainId, grant] : qk.units.list(domainId),
  });
}
