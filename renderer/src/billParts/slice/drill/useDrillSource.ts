import { useMemo } from 'react';
import { tagKeyOf } from '#common/billFilters.ts';
import type { BillDetailRow, BillFilters, TimePeriod } from '#common/billRecords.ts';
import type { GroupDimension } from '#page/api/accountBillCalls.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useBillTagKeys } from '#page/api/useBillTagKeys.ts';
import { useRead } from '#page/api/useRead.ts';
import type { DrillAccount } from '../DrillAccount.ts';
import { filtersInGroup, includesOf } from './drillFilters.ts';
import type { DrillSource } from './drillPath.ts';
import { ACCOUNT_DIM, dimsPresent, dimsToDrill, isTagDim, rowsOfAccounts } from './drillRows.ts';

interface DrillSourceInput {
  rows: readonly BillDetailRow[];
  accounts: readonly DrillAccount[] | undefined;
  groupBy: string;
  groupKey: string;
  filters: BillFilters;
}

interface EngineScope {
  /** Empty: nothing may be asked of the engine. */
  accountId: string;
  period: TimePeriod;
  rbacAccessId: string | undefined;
}

const NOT_DIMENSIONS = new Set(['', 'total', 'tag']);

const monthsOf = ({ start, end }: TimePeriod) => ({ start: start.slice(0, 7), end: end.slice(0, 7) });

/** The rows that a drill starts with, and what they can be told apart by. */
export function useDrillRows({ rows, accounts, groupBy, groupKey }: DrillSourceInput) {
  return useMemo(() => {
    const working = accounts ? rowsOfAccounts(accounts) : rows;
    const present = dimsPresent(working);
    return { rows: working, present, rowDims: dimsToDrill(working, present, groupBy, groupKey) };
  }, [rows, accounts, groupBy, groupKey]);
}

/** The dimensions of a drill: those of its rows, or the engine's where the rows have none. */
export function useDrillSource(
  input: DrillSourceInput,
  { rows, present, rowDims }: ReturnType<typeof useDrillRows>,
  { accountId, period, rbacAccessId }: EngineScope,
) {
  const { accounts, groupBy, groupKey, filters } = input;
  // The list names every tag key, so a tag group asks as widely as the view does.
  const scope = isTagDim(groupBy) ? filters : filtersInGroup(filters, groupBy, groupKey);
  const req = { timePeriod: monthsOf(period), includes: includesOf(scope) };
  const engine = useRead(
    {
      queryKey: ['bills', 'drillDims', accountId, req, rbacAccessId ?? ''],
      queryFn: async () => (await BillsService.listABillDims(accountId, req, rbacAccessId)).data?.groupDimList ?? [],
      gcTime: 0,
    },
    accountId !== '' && rowDims.length === 0,
  );

  const source = useMemo<DrillSource>(() => {
    // Where costs have no region, say, a column of regions would be empty.
    const hasValues = ({ groups }: GroupDimension) => !groups?.length || groups.some(({ key }) => key);
    const engineDims = (engine.data ?? []).filter(hasValues).map(dim => dim.groupBy);
    const dims = rowDims.length ? rowDims : engineDims.filter(id => !NOT_DIMENSIONS.has(id) && id !== groupBy);
    const withAccounts = accounts && !dims.includes(ACCOUNT_DIM) ? [ACCOUNT_DIM, ...dims] : dims;
    return { rows, present, catalogue: withAccounts };
  }, [rows, present, rowDims, engine.data, accounts, groupBy]);
  return { source, loading: engine.loading, error: engine.error, retry: engine.refresh };
}

/** The tag keys on offer after those that the rows carry. */
export function useDrillTagKeys(
  { groupBy, filters }: DrillSourceInput,
  present: ReadonlySet<string>,
  { accountId, period, rbacAccessId }: EngineScope,
): readonly string[] {
  // A request has room for one tag.
  const locked = Boolean(filters.filterTags) || tagKeyOf(groupBy) !== undefined || [...present].some(isTagDim);
  const { start, end } = monthsOf(period);
  const { data } = useBillTagKeys(accountId, start, end, rbacAccessId, !locked);
  return (!locked && data) || NO_KEYS;
}

const NO_KEYS: readonly string[] = [];
