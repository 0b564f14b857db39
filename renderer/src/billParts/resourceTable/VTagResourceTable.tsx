/*
 * Draws one page of rows with a toolbar, a sortable header, selection and a pager, in a card.
 * Rows, total and loading flags come from the caller, while page, sort, search text and the
 * select-all flag live in the state object, whose methods receive what the user does with them.
 * From the rows on the page the component derives which columns appear; header, rows and spanning
 * cells depend on that result and must be changed together.
 */
import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { cn } from '#page/components/classNames.ts';
import { TickBox } from '#page/components/pickerParts.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useCutTextTitle } from '#page/components/table/useCutTextTitle.ts';
import { useLastPage } from '#page/components/table/useLastPage.ts';
import { Pager } from './Pager.tsx';
import { ResourceRow, type ResourceTableRow } from './ResourceRow.tsx';
import { rowKeys } from './rowKeys.ts';
import { RowsToolbar } from './RowsToolbar.tsx';
import { SelectionBanner } from './SelectionBanner.tsx';
import type { RowState, TableSort } from './useRowQuery.ts';
import { useSameValueColumns } from './useSameValueColumns.ts';

interface VTagResourceTableProps<Row extends ResourceTableRow> {
  /** Of the current page, in their order. */
  resources: readonly Row[];
  /**
   * Counts all matching rows, not just those on the page; it feeds the pager and the offer to
   * select everything.
   */
  total: number;
  isLoading: boolean;
  isFetching: boolean;
  /** The rows of the list before still stand there, and can't be chosen. */
  earlier: boolean;
  /** Why there are no rows, or only older ones. */
  error: unknown;
  onRefresh: () => unknown;
  state: RowState;
  /**
   * Holds mrn values. It isn't changed in place: toggling b in {a, b} hands state.select a new set
   * {a}.
   */
  selected: ReadonlySet<string>;
  /** The rows are combinations, which have no resource of their own. */
  byDimList?: boolean;
  /**
   * Removes the tick column and the selection banner; what the value cell allows is up to
   * valueColumn.render.
   */
  readOnly?: boolean;
  valueColumn: { label: string; render: (row: Row) => ReactNode; className?: string };
  canSort?: boolean;
  searchPlaceholder: string;
  /** Dimensions with the same value in every matching row. */
  hideDims?: List<string> | undefined;
  toolbarStart?: ReactNode;
  toolbarExtra?: ReactNode;
  toolbarEnd?: ReactNode;
  toolbarBelow?: ReactNode;
}

/** One page of an account's rows, each with a value that the user can set. */
export function VTagResourceTable<Row extends ResourceTableRow>({
  resources,
  total,
  isLoading,
  isFetching,
  earlier,
  error,
  onRefresh,
  state,
  selected,
  byDimList = false,
  readOnly = false,
  valueColumn,
  canSort = true,
  searchPlaceholder,
  hideDims,
  toolbarStart,
  toolbarExtra,
  toolbarEnd,
  toolbarBelow,
}: VTagResourceTableProps<Row>) {
  const { t } = useTranslation('bills');
  const { user } = useAuth();
  const { page, searchInput, selectAll } = state;
  // Without a sort the headers become plain text and no aria-sort is set.
  const sort = canSort ? state.query.sort : undefined;
  const [showSame, setShowSame] = useSameValueColumns(user?.id ?? 'anonymous');
  // The first row decides the dimension columns and their order; an empty page has none.
  const candidates = (resources[0]?.dimList ?? []).map(({ groupBy }) => groupBy);
  // Only names that are also candidates here count, so the toolbar's number matches what its
  // switch reveals.
  const same = candidates.filter(name => hideDims?.includes(name));
  // With region, type and zone as candidates and type in hideDims, region and zone remain until
  // showSame brings type back in its old place.
  const dims = candidates.filter(name => showSame || !same.includes(name));
  // One value on the page is enough to give the column to all its rows.
  const hasLastMonth = resources.some(({ lastMonth }) => lastMonth);
  const ids = resources.map(({ mrn }) => mrn);
  // The length check matters because every is true for an empty list, which would tick the header
  // box of an empty table.
  const allSelected = ids.length > 0 && ids.every(id => selected.has(id));
  // Must equal the number of header cells, as the banner and the empty message span them. The 2
  // covers the number and the value. Three dimensions with ticks, resource and last month on a
  // filled page make 3 + 0 + 1 + 1 + 1 + 2 = 8.
  const columns =
    dims.length +
    (resources.length === 0 ? 1 : 0) +
    (readOnly ? 0 : 1) +
    (byDimList ? 0 : 1) +
    (hasLastMonth ? 1 : 0) +
    2;
  // In pixels: 44 for the number, or 84 with the 40 of the tick column, and 170 for the least
  // width of the value cell. An editable table with resources, three dimensions and last month
  // gets 84 + 240 + 420 + 100 + 170 = 1014 and scrolls sideways where there is less room.
  const minWidth = (readOnly ? 44 : 84) + (byDimList ? 0 : 240) + 140 * dims.length + (hasLastMonth ? 100 : 0) + 170;
  const header = (label: string, by: string) => <Header label={label} by={by} sort={sort} onSort={state.sortBy} />;
  const sortState = (by: string) => (sort?.by === by ? (sort.desc ? 'descending' : 'ascending') : undefined);
  const cutText = useCutTextTitle();
  // While the rows of the earlier list stand here, 0 goes in instead of the total. The callback
  // changes the index and keeps the page size.
  useLastPage(page, earlier ? 0 : total, pageIndex => state.setPage({ ...page, pageIndex }));
  // Header and rows share these classes, so both stick at the same edge. VALUE_CELL is declared
  // further down, which works because it is read at render and not while the module loads.
  const valueCell = cn(VALUE_CELL, valueColumn.className);

  // An error appears in a strip above the rows if there are some, else in the body, where the
  // spinner takes precedence while loading. The pager also stays while the index is above 0, so
  // that a later page can be left even if the total now fits on one.
  return (
    <div className="shrink-0 overflow-clip rounded-card border border-border bg-card">
      <RowsToolbar
        state={state}
        searchPlaceholder={searchPlaceholder}
        isFetching={isFetching}
        onRefresh={onRefresh}
        sameCount={same.length}
        showSame={showSame}
        setShowSame={setShowSame}
        start={toolbarStart}
        extra={toolbarExtra}
        end={toolbarEnd}
      />
      {toolbarBelow}
      {resources.length > 0 && Boolean(error) && (
        <div className="border-b border-rule px-3 py-2">
          <RefreshStatus error={error} onRetry={onRefresh} />
        </div>
      )}
      <div className="overflow-x-auto">
        <table className="w-full border-separate border-spacing-0" style={{ minWidth }} {...cutText}>
          <thead>
            <tr className="h-7 text-left text-[11px] tracking-[0.04em] text-muted-foreground uppercase">
              {!readOnly && (
                <th className="w-10 min-w-10 pl-3">
                  <button
                    type="button"
                    aria-label={t('common:select.selectAll')}
                    aria-pressed={allSelected}
                    aria-disabled={earlier || undefined}
                    className="block rounded-[4px] aria-disabled:opacity-50"
                    onClick={() => !earlier && state.select(new Set(allSelected ? [] : ids))}
                  >
                    <TickBox ticked={allSelected} />
                  </button>
                </th>
              )}
              <th className="w-11 min-w-11 pr-3 text-right font-medium">{'#'}</th>
              {!byDimList && <th className="px-3 font-medium whitespace-nowrap">{t('detail.resourceId')}</th>}
              {dims.map(name => (
                <th key={name} aria-sort={sortState(name)} className="px-3 font-medium">
                  {header(groupLabel(name), name)}
                </th>
              ))}
              {/* Without it the few columns of an empty table would share the whole width. */}
              {resources.length === 0 && <td aria-hidden className="w-full" />}
              {hasLastMonth && (
                <th aria-sort={sortState('lastMonth')} className="px-3 font-medium">
                  {header(t('vt:lastMonth'), 'lastMonth')}
                </th>
              )}
              <th aria-sort={sortState('value')} className={cn(valueCell, 'px-3 font-medium')}>
                {header(valueColumn.label, 'value')}
              </th>
            </tr>
          </thead>
          <tbody {...rowKeys}>
            {!readOnly && allSelected && total > ids.length && (
              <tr>
                <td colSpan={columns} className="border-t border-rule bg-brand/8 px-3 py-1.5 text-center">
                  <SelectionBanner
                    all={selectAll}
                    onPage={ids.length}
                    total={total}
                    onSelectAll={() => state.select(selected, true)}
                    onClear={state.clearSelection}
                  />
                </td>
              </tr>
            )}
            {resources.map((row, index) => (
              <ResourceRow
                key={row.mrn}
                row={row}
                number={page.pageIndex * page.pageSize + index + 1}
                selected={selected.has(row.mrn)}
                onToggle={readOnly ? undefined : () => state.select(selected.symmetricDifference(new Set([row.mrn])))}
                earlier={earlier}
                byDimList={byDimList}
                dims={dims}
                hasLastMonth={hasLastMonth}
                valueClassName={valueCell}
              >
                {valueColumn.render(row)}
              </ResourceRow>
            ))}
            {resources.length === 0 && (
              <tr>
                <td colSpan={columns} className="border-t border-rule">
                  <div className="grid min-h-24 place-items-center px-3 py-4 text-muted-foreground">
                    {isLoading ? (
                      <Spinner />
                    ) : error ? (
                      <StatePanel kind="error" variant="inline" error={error} onRetry={onRefresh} />
                    ) : (
                      t(searchInput.trim() ? 'common:state.noResults' : 'common:noData')
                    )}
                  </div>
                </td>
              </tr>
            )}
          </tbody>
        </table>
      </div>
      {(total > page.pageSize || page.pageIndex > 0) && <Pager page={page} total={total} onChange={state.setPage} />}
    </div>
  );
}

/** It stays at the right edge while the rest scrolls. */
const VALUE_CELL = 'sticky right-0 w-[300px] min-w-[170px] border-l border-l-rule bg-card';

interface HeaderProps {
  label: string;
  /**
   * Compared with sort.by; the table passes a dimension's name, 'lastMonth' or 'value'.
   */
  by: string;
  /** Absent where the rows can't be sorted. */
  sort: TableSort | undefined;
  /**
   * Reports just the column; the direction that follows is decided by the receiver.
   */
  onSort: (by: string) => void;
}

function Header({ label, by, sort, onSort }: HeaderProps) {
  if (!sort) return <>{label}</>;
  const active = sort.by === by;
  // The double arrow marks a sortable column that isn't active, and shows on hover only.
  const Icon = !active ? ChevronsUpDown : sort.desc ? ArrowDown : ArrowUp;
  return (
    <button
      type="button"
      className={cn('group/sort flex items-center gap-1 uppercase', active && 'text-foreground')}
      onClick={() => onSort(by)}
    >
      <span className="truncate">{label}</span>
      <Icon aria-hidden className={cn('size-3 shrink-0', !active && 'opacity-0 group-hover/sort:opacity-60')} />
    </button>
  );
}
