import { ArrowDown, ArrowUp, ChevronsUpDown, RefreshCw, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dimension, List } from '#common/billRecords.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { cn } from '#page/components/classNames.ts';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { TickBox } from '#page/components/pickerParts.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { useCutTextTitle } from '#page/components/table/useCutTextTitle.ts';
import { useLastPage } from '#page/components/table/useLastPage.ts';
import { useCopy } from '#page/components/useCopy.ts';
import { Pager } from './Pager.tsx';
import { SelectionBanner } from './SelectionBanner.tsx';
import type { RowState, TableSort } from './useRowQuery.ts';
import { useRowKeys } from './useRowKeys.ts';
import { useSameValueColumns } from './useSameValueColumns.ts';

/** A resource of an account, or one combination of its dimensions. */
export interface ResourceTableRow {
  mrn: string;
  resourceId: string;
  alias: string;
  dimList: List<Dimension>;
  lastMonth?: string;
}

interface VTagResourceTableProps<Row extends ResourceTableRow> {
  /** Of the current page, in their order. */
  resources: readonly Row[];
  total: number;
  isLoading: boolean;
  isFetching: boolean;
  /** The rows of the list before still stand there, and can't be chosen. */
  earlier: boolean;
  /** Why there are no rows, or only older ones. */
  error: unknown;
  onRefresh: () => unknown;
  state: RowState;
  selected: ReadonlySet<string>;
  /** The rows are combinations, which have no resource of their own. */
  byDimList?: boolean;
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
  const sort = canSort ? state.query.sort : undefined;
  const [showSame, setShowSame] = useSameValueColumns(user?.id ?? 'anonymous');
  const candidates = (resources[0]?.dimList ?? []).map(({ groupBy }) => groupBy);
  const same = candidates.filter(name => hideDims?.includes(name));
  const dims = candidates.filter(name => showSame || !same.includes(name));
  const hasLastMonth = resources.some(({ lastMonth }) => lastMonth);
  const ids = resources.map(({ mrn }) => mrn);
  const allSelected = ids.length > 0 && ids.every(id => selected.has(id));
  const columns =
    dims.length +
    (resources.length === 0 ? 1 : 0) +
    (readOnly ? 0 : 1) +
    (byDimList ? 0 : 1) +
    (hasLastMonth ? 1 : 0) +
    2;
  const minWidth = (readOnly ? 44 : 84) + (byDimList ? 0 : 240) + 140 * dims.length + (hasLastMonth ? 100 : 0) + 170;
  const header = (label: string, by: string) => <Header label={label} by={by} sort={sort} onSort={state.sortBy} />;
  const sortState = (by: string) => (sort?.by === by ? (sort.desc ? 'descending' : 'ascending') : undefined);
  const cutText = useCutTextTitle();
  const rowKeys = useRowKeys(resources);
  useLastPage(page, earlier ? 0 : total, pageIndex => state.setPage({ ...page, pageIndex }));
  const valueCell = cn(VALUE_CELL, valueColumn.className);

  return (
    <div className="shrink-0 overflow-clip rounded-card border border-border bg-card">
      <div className="flex min-h-11 flex-wrap items-center gap-x-2 gap-y-1.5 border-b border-rule px-2 py-1.5">
        <IconButton label={t('common:refresh')} onClick={() => void onRefresh()}>
          <RefreshCw aria-hidden className={cn(isFetching && 'animate-spin')} />
        </IconButton>
        {toolbarStart}
        <div className="relative w-64 max-w-full">
          <Search
            aria-hidden
            className="pointer-events-none absolute top-1/2 left-2.5 size-3.5 -translate-y-1/2 text-muted-foreground"
          />
          <Input
            value={searchInput}
            aria-label={searchPlaceholder}
            placeholder={searchPlaceholder}
            className="h-8 pl-8"
            onChange={event => state.setSearchInput(event.target.value)}
          />
        </div>
        {toolbarExtra}
        <div className="ml-auto flex items-center gap-3">
          {same.length > 0 && (
            <label
              className="flex items-center gap-2 text-caption text-muted-foreground"
              title={`${t('vt:account.showSameValueColumns')} · ${t(
                showSame ? 'vt:account.shownSameValueColumns' : 'vt:account.hiddenSameValueColumns',
                { count: same.length },
              )}`}
            >
              <Switch
                size="sm"
                checked={showSame}
                aria-label={t('vt:account.showSameValueColumns')}
                onCheckedChange={setShowSame}
              />
              {t('vt:account.sameValueColumnsShort')}
            </label>
          )}
          {toolbarEnd}
        </div>
      </div>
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
              {!byDimList && <th className="px-3 font-medium">{t('detail.resourceId')}</th>}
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
              <tr
                key={row.mrn}
                aria-selected={selected.has(row.mrn)}
                className={cn(
                  'group/row h-10',
                  selected.has(row.mrn)
                    ? '[&>td]:bg-[color-mix(in_srgb,rgb(var(--brand))_8%,rgb(var(--card)))]'
                    : !readOnly && 'hover:[&>td]:bg-accent',
                )}
              >
                {!readOnly && (
                  <td className="border-t border-rule pl-3">
                    <button
                      type="button"
                      aria-label={nameOf(row) || String(page.pageIndex * page.pageSize + index + 1)}
                      aria-pressed={selected.has(row.mrn)}
                      aria-disabled={earlier || undefined}
                      className="-m-2 block rounded-[4px] p-2 aria-disabled:opacity-50"
                      onClick={() => !earlier && state.select(selected.symmetricDifference(new Set([row.mrn])))}
                    >
                      <TickBox ticked={selected.has(row.mrn)} />
                    </button>
                  </td>
                )}
                <td className="tnum border-t border-rule pr-3 text-right text-muted-foreground">
                  {page.pageIndex * page.pageSize + index + 1}
                </td>
                {!byDimList && (
                  <td className="max-w-64 border-t border-rule px-3">
                    <ResourceCell row={row} />
                  </td>
                )}
                {dims.map(name => (
                  <td key={name} className="max-w-64 border-t border-rule px-3">
                    <DimCell dim={row.dimList?.find(({ groupBy }) => groupBy === name)} />
                  </td>
                ))}
                {hasLastMonth && <td className="tnum border-t border-rule px-3">{row.lastMonth || '—'}</td>}
                <td className={cn(valueCell, 'border-t border-rule px-1')}>{valueColumn.render(row)}</td>
              </tr>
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

const nameOf = ({ resourceId, dimList }: ResourceTableRow) =>
  resourceId || (dimList ?? []).flatMap(({ groupKey }) => groupKey.key || []).join(', ');

/** It stays at the right edge while the rest scrolls. */
const VALUE_CELL = 'sticky right-0 w-[300px] min-w-[170px] border-l border-l-rule bg-card';

interface HeaderProps {
  label: string;
  by: string;
  /** Absent where the rows can't be sorted. */
  sort: TableSort | undefined;
  onSort: (by: string) => void;
}

function Header({ label, by, sort, onSort }: HeaderProps) {
  if (!sort) return <>{label}</>;
  const active = sort.by === by;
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

function DimCell({ dim }: { dim: Dimension | undefined }) {
  if (!dim) return <>{'—'}</>;
  const { key, desc } = dim.groupKey;
  return (
    <>
      <span className="block truncate leading-4">{key || '—'}</span>
      {desc && desc !== key && (
        <span className="block truncate text-[11px] leading-4 text-muted-foreground">{desc}</span>
      )}
    </>
  );
}

function ResourceCell({ row }: { row: ResourceTableRow }) {
  const { t } = useTranslation('common');
  const { copied, copy } = useCopy(1200);
  const id = row.resourceId || row.mrn;
  return (
    <>
      <span className="flex items-center gap-1 leading-4">
        <span className="min-w-0 truncate">{id}</span>
        <button
          type="button"
          aria-label={t(copied ? 'help.copied' : 'help.copy')}
          className="shrink-0 rounded text-muted-foreground opacity-0 group-hover/row:opacity-100 hover:text-foreground focus-visible:opacity-100"
          onClick={() => void copy(id)}
        >
          <CopyMark copied={copied} className="size-3" />
        </button>
      </span>
      {row.alias && <span className="block truncate text-[11px] leading-4 text-muted-foreground">{row.alias}</span>}
    </>
  );
}
