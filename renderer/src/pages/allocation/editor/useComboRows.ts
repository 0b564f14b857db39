import { keepPreviousData } from '@tanstack/react-query';
import { AllocationService, type Combo, type CombosRequest } from '#page/api/AllocationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { basisKey } from '../basis/basisLabel.ts';
import { isException, isLocked } from '../months/monthRules.ts';
import type { EditedRow, EditedRows, EditedRowsInput } from './useEditedRows.ts';

const LARGEST_PAGE = 1000;

/** The combinations of dimensions that an account is divided by, and the request that they answer. */
export function useComboRows(
  { domainId, rulesetId, account, month, monthsState, unitFilter, query, page }: EditedRowsInput,
  enabled: boolean,
): EditedRows & { request: CombosRequest } {
  const request: CombosRequest = {
    accountId: account.accountId,
    rbacAccessId: account.rbacAccessId,
    month,
    search: query.search,
    sortBy: query.sort.by,
    sortDesc: query.sort.desc,
    withAmounts: false,
    unitId: query.onlyFree ? 'unassigned' : unitFilter,
    includes: { dimensions: query.dimensions, ...(query.tag && { tag: query.tag }) },
    scope: { paginator: { page: page.pageIndex + 1, pageSize: page.pageSize } },
  };
  const ask = async () => requireQuerySuccess(await AllocationService.listCombos(domainId, rulesetId, request));
  const combos = useRead(
    {
      // The same request has other rows once the account is divided by something else, or the month gets a split of its
      // own or loses it.
      queryKey: [
        ...qk.allocation.combos(domainId, rulesetId, request),
        basisKey(account),
        isException(monthsState, month),
        isLocked(monthsState, month),
      ] as const,
      queryFn: ask,
      placeholderData: keepPreviousData,
    },
    enabled,
  );
  const answer = combos.data?.data;
  const matchingNow = async (number: number, pageSize: number) => {
    const { sortBy: _, sortDesc: __, ...matching } = request;
    const scope = { paginator: { page: number, pageSize } };
    return requireQuerySuccess(await AllocationService.listCombos(domainId, rulesetId, { ...matching, scope })).data;
  };
  return {
    request,
    rows: (answer?.list ?? []).map(comboRow),
    total: answer?.total ?? 0,
    count: answer?.count ?? 0,
    unassigned: answer?.unassigned ?? 0,
    loaded: combos.data !== null,
    unitCounts: answer?.unitCounts ?? undefined,
    loading: combos.loading,
    fetching: combos.refreshing,
    earlier: combos.earlier,
    error: combos.cause,
    pageNow: async () => ((await ask()).data?.list ?? []).map(comboRow),
    countNow: async () => (await matchingNow(1, 1))?.total ?? 0,
    async allNow() {
      const found: EditedRow[] = [];
      for (let number = 1; ; number++) {
        const next = await matchingNow(number, LARGEST_PAGE);
        found.push(...(next?.list ?? []).map(comboRow));
        if (!next?.list?.length || found.length >= (next.total ?? 0)) return found;
      }
    },
    groupBy: answer?.groupBy,
    groupCounts: answer?.groupCounts ?? undefined,
    sameDims: answer?.sameDims,
  };
}

const comboRow = ({ dimListId, dimList, unitMappingList }: Combo): EditedRow => ({
  mrn: dimListId,
  resourceId: '',
  alias: '',
  dimList: dimList ?? [],
  shares: unitMappingList ?? [],
});
