import { keepPreviousData } from '@tanstack/react-query';
import type { Dimension } from '#common/billRecords.ts';
import type { SimpleResource, SimpleResourceRequest } from '#page/api/accountBillCalls.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { isLocked } from '../months/monthRules.ts';
import { resourceCountsKey, resourceMonth, resScope, useLatestResourceMonth } from '../months/resourceMonth.ts';
import type { EditedRow, EditedRows, EditedRowsInput } from './useEditedRows.ts';

/** The resources that an account is divided by, and the month in which they were charged. */
export function useResourceRows(
  { domainId, rulesetId, account, month, monthsState, unitFilter, query, page }: EditedRowsInput,
  enabled: boolean,
): EditedRows & { listMonth: string } {
  const { accountId, rbacAccessId } = account;
  // Only a locked month has a division by resource of its own.
  const mappingMonth = isLocked(monthsState, month) ? month : 'default';
  const latestMonth = useLatestResourceMonth();
  const billMonth = month || latestMonth;
  const counts = useRead(
    {
      queryKey: resourceCountsKey({ domainId, rulesetId }, account, billMonth, mappingMonth),
      queryFn: () => resourceMonth(accountId, rbacAccessId, { domainId, rulesetId }, billMonth, mappingMonth),
    },
    enabled,
  );
  const { month: listMonth = '', total: count = 0, assigned = 0, unitCounts } = counts.data ?? {};

  const request: SimpleResourceRequest = {
    domainId,
    rulesetId,
    unitId: query.onlyFree ? 'NONE' : unitFilter || 'ALL',
    timestamp: listMonth,
    mappingMonth,
    granularity: 'monthly',
    toCurrency: '',
    includes: { dimensions: query.dimensions, ...(query.tag && { tag: query.tag }) },
    scope: resScope(page.pageIndex + 1, page.pageSize, query.search),
  };
  const ask = async () =>
    requireQuerySuccess(await BillsService.listResourceBillSimple(accountId, request, rbacAccessId || undefined));
  const resources = useRead(
    {
      queryKey: [...qk.allocation.ruleset(domainId, rulesetId), 'resources', accountId, rbacAccessId, request] as const,
      queryFn: ask,
      placeholderData: keepPreviousData,
    },
    enabled && listMonth !== '',
  );
  const answer = resources.data?.data;
  return {
    listMonth,
    rows: (answer?.list ?? []).map(resourceRow),
    total: answer?.total ?? 0,
    count,
    unassigned: Math.max(0, count - assigned),
    loaded: counts.data !== null,
    unitCounts,
    loading: counts.loading || resources.loading,
    fetching: counts.refreshing || resources.refreshing,
    earlier: resources.earlier,
    error: counts.cause ?? resources.cause,
    async now() {
      const { data } = await ask();
      return { rows: (data?.list ?? []).map(resourceRow), total: data?.total ?? 0 };
    },
  };
}

function resourceRow(resource: SimpleResource): EditedRow {
  const dims: [string, string, string][] = [
    ['service', resource.serviceCode, resource.serviceName],
    ['resourceType', resource.resourceTypeCode, resource.resourceTypeName],
    ['region', resource.regionCode, resource.regionName],
    ['chargeType', resource.chargeType, resource.chargeType],
  ];
  return {
    mrn: resource.mrn,
    resourceId: resource.resourceId,
    alias: resource.alias,
    dimList: dims.flatMap(([groupBy, code, name]): Dimension[] =>
      code || name ? [{ groupBy, groupKey: { key: name || code, desc: code } }] : [],
    ),
    shares: resource.unitId
      ? [{ unitId: resource.unitId, coverage: 1, ...(resource.unitName && { unitName: resource.unitName }) }]
      : [],
  };
}
