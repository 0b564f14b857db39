/*
 * Lays out the controls above a table: search, filters, sorting, refresh and column visibility,
 * with slots for further content at either end. Search text, filters and sorting live in the table
 * model or, for a controlled search, with the caller; the toolbar passes values down and changes
 * back. The refresh button alone carries state, to keep one load running at a time and to report
 * its end. After a successful load it also invalidates older cached queries.
 */
import type { RowData } from '@tanstack/react-table';
import { RefreshCw, Search, X } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { queryClient } from '../../api/queryClient.ts';
import { cn } from '../classNames.ts';
import { Input } from '../Input.tsx';
import { keepFromSubmitting } from '../pickerParts.tsx';
import { useOverflowMode } from '../useOverflowMode.ts';
import { useToast } from '../useToast.tsx';
import { ColumnVisibilityMenu } from './ColumnVisibilityMenu.tsx';
import { DataTableFilterMenu } from './DataTableFilterMenu.tsx';
import { DataTableSortList } from './DataTableSortList.tsx';
import { filterVariantOf } from './filterVariantOf.ts';
import { refreshSucceeded } from './refreshSucceeded.ts';
import { useTableTexts } from './tableTexts.ts';
import { ToolbarButton } from './ToolbarButton.tsx';
import type { TableModel } from './useTableModel.ts';

/** What a table hands on to its toolbar as it is. */
export interface ToolbarOptions {
  /** Controlled search text; without it the box edits the model's global filter. */
  search?: string | undefined;
  /**
   * Called only when search is given; otherwise typing goes to the table's global filter and this
   * is passed over.
   */
  onSearchChange?: ((search: string) => void) | undefined;
  /**
   * Search and column visibility are on unless switched off, filters and sorting are off unless
   * switched on.
   */
  enableSearch?: boolean | undefined;
  enableColumnVisibility?: boolean | undefined;
  enableFilters?: boolean | undefined;
  enableSorting?: boolean | undefined;
  searchPlaceholder?: string | undefined;
  /** Loads anew. It has failed when it rejects, answers false or answers a query state with an error. */
  onRefresh?: (() => unknown) | undefined;
  /** A refresh runs that wasn't started here. */
  refreshing?: boolean | undefined;
  /** Null or empty: no toast. */
  refreshSuccessMessage?: string | null | undefined;
  /**
   * Undefined takes the standard text, whereas null or an empty string keeps a failure silent.
   * That is why the defaults are chosen by comparing with undefined and not with the ?? operator.
   */
  refreshErrorMessage?: string | null | undefined;
}

interface DataTableToolbarProps<Data extends RowData> extends ToolbarOptions {
  table: TableModel<Data>;
  onFilterOpenChange?: ((open: boolean) => void) | undefined;
  /** Stands before the search box. */
  leading?: ReactNode;
  /** Stands after the column menu. */
  children?: ReactNode;
}

export function DataTableToolbar<Data extends RowData>({
  table,
  search,
  onSearchChange,
  enableSearch = true,
  enableColumnVisibility = true,
  enableFilters = false,
  enableSorting = false,
  onFilterOpenChange,
  searchPlaceholder,
  onRefresh,
  refreshing = false,
  refreshSuccessMessage,
  refreshErrorMessage,
  leading,
  children,
}: DataTableToolbarProps<Data>) {
  const { style, text } = useTableTexts();
  // When compact, the controls on the right are told to show icons only, and in the general style
  // the search box grows into the free space instead of taking a fixed width.
  const { ref, compact } = useOverflowMode(600);
  // A column needs both a filter variant, which decides its editor, and the table's permission to
  // filter. With filters disabled the menu still gets an empty list.
  const filterable = enableFilters
    ? table.getAllLeafColumns().filter(column => filterVariantOf(column) && column.getCanFilter())
    : [];

  return (
    <div ref={ref} className="flex flex-wrap items-center gap-x-2 gap-y-1.5">
      {leading}
      {enableSearch && (
        <SearchBox
          className={
            style === 'general'
              ? cn('min-w-[220px]', compact ? 'flex-1' : 'w-full sm:w-64')
              : 'flex-1 sm:w-64 sm:flex-none'
          }
          placeholder={searchPlaceholder ?? text('search')}
          value={search ?? String(table.state.globalFilter ?? '')}
          onChange={value => (search === undefined ? table.setGlobalFilter(value) : onSearchChange?.(value))}
        />
      )}
      <div className="ml-auto flex flex-wrap items-center">
        <DataTableFilterMenu
          columns={filterable}
          onReset={() => table.setColumnFilters([])}
          onOpenChange={onFilterOpenChange}
          iconOnly={compact}
        />
        {enableSorting && <DataTableSortList table={table} iconOnly={compact} />}
        {onRefresh && (
          <RefreshButton
            iconOnly={compact}
            refreshing={refreshing}
            onRefresh={onRefresh}
            successMessage={refreshSuccessMessage === undefined ? text('refreshSuccess') : refreshSuccessMessage}
            errorMessage={refreshErrorMessage === undefined ? text('refreshFailed') : refreshErrorMessage}
          />
        )}
        {enableColumnVisibility && <ColumnVisibilityMenu table={table} iconOnly={compact} />}
        {children}
      </div>
    </div>
  );
}

interface SearchBoxProps {
  value: string;
  placeholder: string;
  className: string;
  onChange: (value: string) => void;
}

function SearchBox({ value, placeholder, className, onChange }: SearchBoxProps) {
  const { text } = useTableTexts();
  // Needed to give the focus back to the input after clearing.
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className={cn('relative', className)}>
      <Search
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-2.5 size-3.5 -translate-y-1/2 text-muted-foreground"
      />
      <Input
        ref={field}
        value={value}
        placeholder={placeholder}
        aria-label={placeholder}
        className={cn('h-7 pl-8', value && 'pr-7')}
        onChange={event => onChange(event.target.value)}
        onKeyDown={keepFromSubmitting}
      />
      {value && (
        <button
          type="button"
          aria-label={text('clearSearch')}
          className="absolute top-1/2 right-1 flex size-5 -translate-y-1/2 items-center justify-center rounded-[4px] text-muted-foreground hover:bg-accent hover:text-foreground"
          onClick={() => {
            onChange('');
            // The clear button vanishes with the text, so without this the keyboard focus would be
            // lost along with it.
            field.current?.focus();
          }}
        >
          <X aria-hidden className="size-3.5" />
        </button>
      )}
    </div>
  );
}

interface RefreshButtonProps {
  iconOnly: boolean;
  /**
   * Spins the icon and disables the button like a load begun here, but its end brings no toast, as
   * that belongs to whoever started it.
   */
  refreshing: boolean;
  onRefresh: () => unknown;
  successMessage: string | null;
  errorMessage: string | null;
}

function RefreshButton({ iconOnly, refreshing, onRefresh, successMessage, errorMessage }: RefreshButtonProps) {
  const { text } = useTableTexts();
  const toast = useToast();
  // The state below changes only with the next render, so a second call before that would still
  // see busy as false. The ref changes at once and stops it.
  const running = useRef(false);
  const [busy, setBusy] = useState(false);

  // The callback is called inside the promise chain, so one that throws straight away ends as
  // false just like one that rejects, and the flags are reset in either case.
  async function refresh() {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    // Taken before the load so that queries it updates itself aren't invalidated again. If the
    // load began at 1000, a query updated at 900 is invalidated and one updated at 1200 is left
    // alone.
    const began = Date.now();
    // What went wrong is the table's to show; here it is only said that it did.
    const succeeded = await Promise.resolve()
      .then(onRefresh)
      .then(refreshSucceeded, () => false);
    running.current = false;
    setBusy(false);
    // What is shown beside the table follows, so that the figures still agree.
    if (succeeded) void queryClient.invalidateQueries({ predicate: ({ state }) => state.dataUpdatedAt < began });
    // An empty message is falsy like null, so both skip the toast.
    if (succeeded && successMessage) toast.success(successMessage);
    if (!succeeded && errorMessage) toast.error(errorMessage);
  }

  return (
    <ToolbarButton
      icon={<RefreshCw aria-hidden className={cn((busy || refreshing) && 'motion-safe:animate-spin')} />}
      label={text('refresh')}
      iconOnly={iconOnly}
      disabled={busy || refreshing}
      onClick={() => void refresh()}
    />
  );
}
