import { keepPreviousData } from '@tanstack/react-query';
import { AllocationService, type Combo, type CombosRequest } from '#page/api/AllocationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import type { EditedRow, EditedRows, EditedRowsInput } from './useEditedRows.ts';

/** The combinations of dimensions that an account is divided by, and the request that they answer. */
export function useComboRows(
  { domainId, rulesetId, account, month, unitFilter, query, page }: EditedRowsInput,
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
  const ask = async (asked = request) =>
    requireQuerySuccess(await AllocationService.listCombos(domainId, rulesetId, asked));
  const combos = useRead(
    {
      queryKey: qk.allocation.combos(domainId, rulesetId, request),
      queryFn: () => ask(),
      placeholderData: keepPreviousData,
    },
    enabled,
  );
  const answer = combos.data?.data;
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
    async now(all = false) {
      const scope = all ? { paginator: { page: 1, pageSize: answer?.total ?? 1 } } : request.scope;
      const { data } = await ask({ ...request, scope });
      return { rows: (data?.list ?? []).map(comboRow), total: data?.total ?? 0 };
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
