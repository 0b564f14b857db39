/*
 * Shows the charge items of a bill or of one of its groups, from an engine that may or may not
 * page. useEngineTable holds page, sorting, filters and search; they go into the request of
 * useUsageDetail and into the table model. Where the answer is paged, the model leaves sorting,
 * filtering and paging to the engine; otherwise it does them itself. Rows come from the current
 * answer, columns from the last that had rows.
 */
import type { ExpandedState } from '@tanstack/react-table';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillFilters, Metric, UsageGroup } from '#common/billRecords.ts';
import { granularityOf } from '#common/segments.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { mergeIncludesWithGroup } from '#page/api/mergeIncludesWithGroup.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { type TableRow, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { useEngineTable } from '#page/components/table/useEngineTable.ts';
import { useLast } from '#page/components/table/useLast.ts';
import { AnomalyUsageSubRBillPanel } from './AnomalyUsageSubRBillPanel.tsx';
import { searchUsage } from './searchUsage.ts';
import { usageColumns } from './usageColumns.tsx';
import type { UsageDetailModel } from './UsageDetailModel.ts';
import { useUsageDetail } from './useUsageDetail.ts';

export interface GroupUsageTableProps extends BillFilters {
  accountId: string;
  /** Provider type. */
  accountType: string;
  groupBy: string;
  /** Absent: the whole bill. "" is a group too, that of all that has no value. */
  groupKey?: string | undefined;
  /** Narrows to one charge item: its name, else its code, else "—". */
  chargeItemKey?: string | undefined;
  /** The bill that the group belongs to. */
  abill: Pick<ABill, 'timestamp' | 'granularity' | 'span'>;
  currency: string;
  /** "onDemand" or "subscription"; "" for both. */
  chargeType?: string;
  /** By default the bill's own period. */
  start?: string | undefined;
  /**
   * By default the span's end, else the bill's timestamp. A bill without a span so starts and ends
   * alike and counts as one period.
   */
  end?: string | undefined;
  /** Lets rows unfold into their resources. */
  subRBillExpand?: ({ groupBy: string; billType: Metric } & BillFilters) | undefined;
  /** Keeps only the essential columns where there is little room. */
  phoneMinimal?: boolean;
  toolbarLeading?: ReactNode;
}

const COMPACT_BELOW = 640;
/**
 * Its `rows` serve while there is no answer; a new array per render would look like new data to
 * the table.
 */
const NOTHING: UsageDetailModel = { rows: [], periods: [] };
const ALL_CLOSED: ExpandedState = {};

/** The charge items behind a group of a bill, with their prices, quantities and costs. */
export function GroupUsageTable({
  accountId,
  accountType,
  groupBy,
  groupKey,
  chargeItemKey,
  abill,
  currency,
  filterDimensions,
  filterTags,
  chargeType = '',
  start = abill.span?.start || abill.timestamp,
  end = abill.span?.end || abill.timestamp,
  subRBillExpand,
  phoneMinimal = false,
  toolbarLeading,
}: GroupUsageTableProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { ref, compact } = useOverflowMode(COMPACT_BELOW);

  const includes = mergeIncludesWithGroup(filterDimensions, filterTags, groupBy, groupKey);
  const request = { groupBy, chargeType, includes, toCurrency: currency };
  const asked = useEngineTable(accountId, [accountId, request, start, end, chargeItemKey], 'payment');
  const { page, sorting, columnFilters, search, setSearch } = asked;
  // The table counts pages from 0, the engine from 1. For a part of a month the granularity
  // follows from `start`, not from the bill.
  const { data, loading, error, refresh } = useUsageDetail({
    accountId,
    request,
    start,
    end,
    granularity: abill.span ? granularityOf(start) : abill.granularity,
    rbacAccessId,
    chargeItemKey,
    page: {
      page: page.pageIndex + 1,
      pageSize: page.pageSize,
      sorting,
      globalFilter: search,
      columnFilters,
    },
  });

  // Columns and filters stay while the next rows load, or when a search finds none.
  const known = useLast(data?.rows.length ? data : null, NOTHING);

  const { granularity } = abill;
  // A range such as 2024-01 to 2024-03-10 has no single period before it, so its columns show no
  // change.
  const compared = start === end;
  // As a boolean it keeps the columns' memo independent of the object's identity, which may be new
  // whenever the parent renders.
  const expandable = subRBillExpand !== undefined;
  const columns = useMemo(
    () => [
      ...(expandable ? [expandColumn<UsageGroup>()] : []),
      ...usageColumns({ t, model: known, currency, accountType, granularity, compared }),
    ],
    [t, known, currency, accountType, granularity, compared, expandable],
  );

  const [visibility, setVisibility] = useState<Record<string, boolean>>({});
  const [expanded, setExpanded] = useState<ExpandedState>({});
  const minimal = phoneMinimal && compact;
  // Where room is short, the expand column and those of dimensions, such as 'dim-region', are set
  // to false over the user's own choice. That choice stays in `visibility` and holds again once
  // there is room. Open rows are treated alike: `expanded` keeps them while the table gets
  // ALL_CLOSED.
  const columnVisibility = useMemo(() => {
    const hidden = columns.flatMap(({ id }) => (id && (id === 'expand' || id.startsWith('dim-')) ? [id] : []));
    return minimal ? { ...visibility, ...Object.fromEntries(hidden.map(id => [id, false])) } : visibility;
  }, [minimal, columns, visibility]);

  // Until an answer arrives, the last one with rows decides, so that the table doesn't start to
  // sort and cut the rows itself between two pages.
  const paged = (data ?? known).paged ?? false;
  const table = useTableModel<UsageGroup>({
    data: data?.rows ?? NOTHING.rows,
    columns,
    ...asked.options,
    state: {
      ...asked.options.state,
      globalFilter: search,
      columnVisibility,
      expanded: minimal ? ALL_CLOSED : expanded,
    },
    // Row ids end in the index, which starts at 0 again on an engine's next page. Left open,
    // 'Storage::0' of one page could unfold the first row of the next.
    onPaginationChange: change => {
      setExpanded({});
      asked.options.onPaginationChange?.(change);
    },
    onColumnVisibilityChange: setVisibility,
    onExpandedChange: setExpanded,
    getRowCanExpand: () => expandable,
    // Two rows may share their key.
    getRowId: ({ uniqKey }, index) => `${uniqKey || 'row'}::${index}`,
    manualPagination: paged,
    manualSorting: paged,
    manualFiltering: paged,
    ...(paged && { rowCount: data?.total ?? 0 }),
    globalFilterFn: searchUsage,
    // The search runs for this one column, which is enough because a filter function is given the
    // whole row.
    getColumnCanGlobalFilter: ({ id }) => id === 'chargeItem',
  });

  // The footer gets a total just for an engine's pages; otherwise it counts what the search has
  // left in the table. Rows have a detail panel only where `subRBillExpand` is given.
  return (
    <div ref={ref} className="min-w-0 overflow-clip rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        toolbarLeading={toolbarLeading}
        search={search}
        onSearchChange={setSearch}
        searchPlaceholder={t('detail.searchUsage')}
        enableFilters
        enableSorting
        loading={loading}
        error={error}
        onRetry={refresh}
        emptyMessage={t('usage.empty')}
        renderDetailPanel={
          subRBillExpand &&
          (({ row }: { row: TableRow<UsageGroup> }) => (
            <AnomalyUsageSubRBillPanel
              accountId={accountId}
              accountType={accountType}
              {...subRBillExpand}
              group={row.original}
            />
          ))
        }
        footer={<DataTablePagination table={table} total={paged ? (data?.total ?? 0) : undefined} />}
      />
    </div>
  );
}
