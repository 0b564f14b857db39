/*
 * Lists the resources that one charge item was charged for, with the quantities and money of that
 * item rather than the resource's totals. The item's group key, its dimensions and the caller's
 * filters become the conditions of the request, while the table's state supplies its scope. Rows
 * come from the current answer, columns from the last one known, and a cost cell finds the item by
 * its code among the row's charge items.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { buildAnomalySubRBillIncludes } from '#common/billFilters.ts';
import type { BillFilters, Metric, ResourceBillSummary, UsageGroup } from '#common/billRecords.ts';
import type { ResourceSummaryAnswer } from '#page/api/accountBillCalls.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { resourceColumns } from '../resources/resourceColumns.tsx';
import { ResourceTable } from '../resources/ResourceTable.tsx';
import { tableQueryScope, useEngineTable } from '#page/components/table/useEngineTable.ts';
import { useLast } from '#page/components/table/useLast.ts';
import { quantityColumns } from './quantityColumns.tsx';
import { quantitiesOf } from './quantitiesOf.ts';

export interface AnomalyUsageSubRBillProps extends BillFilters {
  accountId: string;
  /** Provider type. */
  accountType: string;
  groupBy: string;
  /** The charge item whose resources are listed. */
  group: UsageGroup;
  /** The amount that the anomaly concerns. */
  billType: Metric;
}

/**
 * One object for as long as the module lives: `known` is a dependency of the columns' memo, and a
 * new empty object per render would rebuild them.
 */
const NO_ANSWER: ResourceSummaryAnswer = {};
/**
 * The amount of the anomaly gets a coloured edge. The payment entry repeats PINNED_LAST because it
 * replaces the plain one under the same key when `billType` is 'payment'; without it the column
 * would lose its pinning.
 */
const marks = {
  invoice: { cellClassName: 'border-r-[3px] border-r-destructive' },
  payment: {
    ...PINNED_LAST,
    cellClassName: `${PINNED_LAST.cellClassName} border-r-[3px] border-r-info`,
  },
};

/** The resources behind a charge item, each with what this one item cost there. */
export function AnomalyUsageSubRBillTable({
  accountId,
  accountType,
  groupBy,
  group,
  billType,
  filterDimensions,
  filterTags,
}: AnomalyUsageSubRBillProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { timestamp, granularity, currency } = group.bill;
  const { chargeItemCode } = group;

  // A group without a key is passed on with an empty one, and a group without dimensions with an
  // empty list.
  const includes = buildAnomalySubRBillIncludes(
    groupBy,
    { groupKey: group.groupKey ?? { key: '', desc: '' }, dimList: group.dimList ?? [] },
    filterDimensions,
    filterTags,
  );
  const asked = useEngineTable(accountId, [accountId, timestamp, includes], billType);
  // The resources are asked for in the currency and period of the item's own bill. Any granularity
  // but 'daily' goes out as 'monthly'.
  const request = {
    timestamp,
    granularity: granularity === 'daily' ? ('daily' as const) : ('monthly' as const),
    includes,
    toCurrency: currency,
    scope: tableQueryScope(asked, billType),
  };
  const { data, loading, refreshing, error, refresh } = useAsyncData(
    async () => (await BillsService.listResourceBillSummary(accountId, request, rbacAccessId)).data ?? NO_ANSWER,
    // oxlint-disable-next-line react/exhaustive-deps -- the request counts by what it holds
    [accountId, request, rbacAccessId],
  );

  const known = useLast(data, NO_ANSWER);

  const columns = useMemo(() => {
    const itemOf = ({ chargeItems }: ResourceBillSummary) => chargeItems?.find(({ code }) => code === chargeItemCode);
    return [
      ...resourceColumns({ t, summaries: known.summaries ?? [], dimensions: known.dimList ?? [], accountType }),
      ...quantityColumns<ResourceBillSummary>({
        t,
        quantitiesOf: row => quantitiesOf(itemOf(row)),
        withDelta: true,
      }),
      ...moneyColumns<ResourceBillSummary>({
        t,
        currency,
        // For a resource that cost 9 in all and 3 by this item, the cell gets the 3; a resource
        // that lacks the item gives undefined.
        moneyOf: row => itemOf(row)?.bill,
        meta: { payment: PINNED_LAST, [billType]: marks[billType] },
      }),
    ];
  }, [t, known, accountType, chargeItemCode, currency, billType]);

  return (
    <ResourceTable
      asked={asked}
      rows={data?.summaries ?? undefined}
      total={data?.total}
      columns={columns}
      loading={loading}
      refreshing={refreshing}
      error={error}
      onRefresh={refresh}
      emptyMessage={t('detail.noResources')}
    />
  );
}
