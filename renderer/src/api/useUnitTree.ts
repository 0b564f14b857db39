import { BillsService } from './BillsService.ts';
import { useAsyncData } from './useAsyncData.ts';
import { useUnitList } from './useUnitList.ts';

/** The cost centres of an organisation; of a shared one under the access id of its grant. */
export function useUnitTree(domainId: string, grant = '', enabled = true) {
  const isShared = grant !== '';
  const own = useUnitList(domainId, enabled && !isShared);
  // The list of an organisation's cost centres doesn't honour a grant; its tree does.
  const shared = useAsyncData(() => BillsService.getUnitTree(domainId, '', grant), [domainId, grant], {
    enabled: enabled && isShared,
    name: ['bills', 'unitTree'],
  });
  return isShared ? shared : own;
}
