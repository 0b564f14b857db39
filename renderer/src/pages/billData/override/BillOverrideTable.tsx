import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { buildBillIncludes } from '#common/billFilters.ts';
import type { DimensionFilter } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { AccountService, type BillOverrideRow } from '#page/api/AccountService.ts';
import { changeStored } from '#page/api/changeStored.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useHasPrevious } from '#page/billParts/slice/useHasPrevious.ts';
import { Button } from '#page/components/Button.tsx';
import { useKeptState } from '#page/components/KeptChoices.tsx';
import { NO_NUMBER } from '#page/components/NumberInput.tsx';
import { reportBadNumber } from '#page/components/reportBadNumber.ts';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { moneyColumns } from '#page/components/table/moneyColumns.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import { labelled } from '#page/config/labelled.ts';
import { DraftContext, OverrideInput, RemoveOverride } from './OverrideCells.tsx';
import {
  groupOf,
  mergedOverrides,
  type OverrideDraft,
  overrideText,
  readable,
  storedOverrides,
  storedText,
} from './overrideDraft.ts';

interface BillOverrideTableProps {
  account: ProvAccount;
  /** YYYY-MM. */
  month: string;
  groupBy: string;
  filterDimensions: DimensionFilter[];
  filterTags: DimensionFilter | undefined;
}

const column = tableColumns<BillOverrideRow>();
const search = searchFilterFn<BillOverrideRow>(({ origin: { groupKey } }) => `${groupKey.key} ${groupKey.desc ?? ''}`);
const NO_ROWS: BillOverrideRow[] = [];
const PAGE_SIZES = [10, 20, 30, 50];

const WIDE: Record<string, boolean> = {};
const COMPACT: Record<string, boolean> = { discount: false, invoice: false, coupon: false };

export function BillOverrideTable({ account, month, groupBy, filterDimensions, filterTags }: BillOverrideTableProps) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const hasPrevious = useHasPrevious(account.id);
  const { ref, compact } = useOverflowMode(760);
  const includes = buildBillIncludes(filterDimensions, filterTags);
  const readList = () => AccountService.getBillOverride(account.id, { month, groupBy, includes });
  const read = useAsyncData(readList, [account.id, month, groupBy, includes], {
    enabled: Boolean(account.id && groupBy),
  });
  const rows = read.data?.data?.override?.groups ?? NO_ROWS;

  // What was typed belongs to the list that it was typed into.
  const list = JSON.stringify([account.id, month, groupBy, includes]);
  const stored = useMemo(() => storedOverrides(rows), [rows]);
  const { draft, changes, change } = useDraft(
    list,
    stored,
    // Who enters amounts looks them up in the other views.
    'overrides',
  );
  /**
   * By list and group, the amounts that the user knows of: what was typed over, and what was sent, since its answer may be
   * lost. They wait with what was typed.
   */
  const [seen] = useKeptState('overrides seen', { current: new Map<string, readonly string[]>() });
  const knownOf = (group: string) => seen.current.get(list + group) ?? [stored[group] ?? ''];
  const edit = (group: string, text: string) => {
    if (changes[group] === undefined) seen.current.set(list + group, [stored[group] ?? '']);
    change({ [group]: text });
  };
  /** An amount that a colleague has entered since is replaced only by who knows of it. */
  const askForOthers = (now: readonly BillOverrideRow[], typed: OverrideDraft) => {
    for (const row of now) {
      const [group, text] = [groupOf(row), storedText(row)];
      if (typed[group] === undefined || ['', typed[group], ...knownOf(group)].includes(text)) continue;
      seen.current.set(list + group, [text]);
      const amount = formatCurrency(Number(text), row.origin.currency);
      throw new Error(labelled(group, t('management.rawBill.hasBill', { amount })));
    }
  };
  const count = Object.keys(changes).length;
  const { save, saving } = useSave(
    async () => {
      const typed = readable(changes);
      change(typed);
      let isAsked = false;
      await changeStored(
        ['billOverride', account.id, month, groupBy],
        async () => (await readList()).data?.override?.groups,
        now => {
          if (!isAsked) askForOthers(now, typed);
          isAsked = true;
          for (const [group, text] of Object.entries(typed)) seen.current.set(list + group, [...knownOf(group), text]);
          return mergedOverrides(now, typed, includes);
        },
        overrides => AccountService.setBillOverride(account.id, { timestamp: month, groupBy, overrides }),
      );
      await read.refresh();
    },
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );

  const columns = useMemo(
    (): TableColumnDef<BillOverrideRow>[] => [
      column.accessor(groupOf, {
        id: 'group',
        header: t('management.group'),
        enableHiding: false,
        cell: ({ row: { original } }) => (
          <TwoLines first={original.origin.groupKey.key} second={original.origin.groupKey.desc} />
        ),
      }),
      ...moneyColumns<BillOverrideRow>({
        t,
        currency: account.currency,
        moneyOf: row => row.origin,
        withChange: (_, id) => id === 'payment' && !compact && hasPrevious({ timestamp: month }),
      }),
      column.display({
        id: 'override',
        header: t('management.overrideHeader'),
        enableHiding: false,
        size: 170,
        meta: { align: 'right' },
        cell: ({ row }) => <OverrideInput row={row.original} />,
      }),
      column.display({
        id: 'delete',
        header: '',
        enableHiding: false,
        size: 52,
        meta: { align: 'right' },
        cell: ({ row }) => <RemoveOverride row={row.original} />,
      }),
    ],
    [t, account.currency, compact, month, hasPrevious],
  );
  const [columnVisibility, setColumnVisibility] = useKeyedState(compact, compact ? COMPACT : WIDE);
  const table = useTableModel({
    data: rows,
    columns,
    getRowId: groupOf,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
    state: { columnVisibility },
    onColumnVisibilityChange: change =>
      setColumnVisibility(typeof change === 'function' ? change(columnVisibility) : change),
    globalFilterFn: search,
    getColumnCanGlobalFilter: ({ id }) => id === 'group',
  });
  /** Turns to an amount that is no number and was left on another page. */
  const showBadRow = () => {
    const bad = rows.find(row => overrideText(row, draft) === NO_NUMBER);
    if (!bad) return false;
    const place = table.getPrePaginatedRowModel().rows.findIndex(({ id }) => id === groupOf(bad));
    if (place >= 0) table.setPageIndex(Math.floor(place / table.state.pagination.pageSize));
    toast.error(labelled(groupOf(bad), t('management.rawBill.amountInvalid')));
    return true;
  };
  return (
    <DraftContext value={{ draft, edit }}>
      <div ref={ref} data-overrides className="min-w-0 rounded-card border border-border bg-card">
        <DataTable
          table={table}
          toolbar
          enableSorting
          loading={read.loading}
          error={read.cause}
          emptyMessage={t('management.noData')}
          searchPlaceholder={t('management.searchGroups')}
          onRefresh={read.refresh}
          refreshing={read.refreshing}
          refreshSuccessMessage={t('management.refreshSuccess')}
          refreshErrorMessage={t('management.saveFailed')}
          toolbarExtra={
            <>
              {count > 0 && (
                <span className="tnum mr-2 ml-1 text-caption text-warning">
                  {t('management.changedCount', { count })}
                </span>
              )}
              <Button
                size="sm"
                variant={count > 0 ? 'default' : 'outline'}
                disabled={count === 0 || saving}
                onClick={event => {
                  const list = event.currentTarget.closest('[data-overrides]');
                  if (!(list && reportBadNumber(list)) && !showBadRow()) void save();
                }}
              >
                {t(saving ? 'management.saving' : 'management.save')}
              </Button>
            </>
          }
          footer={<DataTablePagination table={table} pageSizeOptions={PAGE_SIZES} />}
        />
      </div>
    </DraftContext>
  );
}
