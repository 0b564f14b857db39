import { FlexRender, type RowData } from '@tanstack/react-table';
import { Fragment, memo, type ReactNode, useCallback, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '../classNames.ts';
import { LoadingState } from '../LoadingState.tsx';
import { RefreshStatus } from '../RefreshStatus.tsx';
import { StatePanel } from '../StatePanel.tsx';
import { columnLabel } from './columnLabel.ts';
import { DataTableToolbar, type ToolbarOptions } from './DataTableToolbar.tsx';
import { isNarrowed } from './isNarrowed.ts';
import { isPlainClick } from './isPlainClick.ts';
import { keepHeadings } from './keepHeadings.ts';
import { sameToolbar } from './sameToolbar.ts';
import { SortIndicator } from './SortIndicator.tsx';
import { useTableTexts } from './tableTexts.ts';
import { useCutTextTitle } from './useCutTextTitle.ts';
import type { TableColumn, TableHeader, TableModel, TableRow } from './useTableModel.ts';
import { VirtualRows } from './VirtualRows.tsx';

export interface DataTableProps<Data extends RowData> extends ToolbarOptions {
  table: TableModel<Data>;
  /** The data are being loaded. Rows that are there stay. */
  loading?: boolean | undefined;
  error?: unknown;
  emptyMessage?: string | undefined;
  /** Stands under the empty message. */
  emptyAction?: ReactNode;
  renderDetailPanel?: ((record: { row: TableRow<Data> }) => ReactNode) | undefined;
  /** Stands under the table, usually a `DataTablePagination`. */
  footer?: ReactNode;
  toolbar?: boolean | undefined;
  toolbarLeading?: ReactNode;
  toolbarExtra?: ReactNode;
  /** By default `onRefresh`. */
  onRetry?: (() => unknown) | undefined;
  getRowClassName?: ((row: TableRow<Data>) => string | undefined) | undefined;
  onRowClick?: ((row: TableRow<Data>) => void) | undefined;
  /** All text columns that declare no width share what the others leave; otherwise the first of them takes it. */
  fixedLayout?: boolean | undefined;
  dense?: boolean | undefined;
}

/** From here on only the rows on the screen are drawn. */
const MAX_DRAWN_ROWS = 200;
const ROW_HEIGHT = 36;
const DENSE_ROW_HEIGHT = 32;

const alignments = { left: 'text-left', right: 'text-right', center: 'text-center' };
const alignmentOf = <Data extends RowData>(column: TableColumn<Data>) =>
  alignments[column.columnDef.meta?.align ?? 'left'] ?? alignments.left;

export function DataTable<Data extends RowData>({
  table,
  loading = false,
  error,
  emptyMessage,
  emptyAction,
  renderDetailPanel,
  footer,
  toolbar = false,
  toolbarLeading,
  toolbarExtra,
  onRetry,
  getRowClassName,
  onRowClick,
  fixedLayout = false,
  dense = false,
  ...toolbarOptions
}: DataTableProps<Data>) {
  const { t } = useTranslation('common');
  const { style, text } = useTableTexts();
  const { block, minHeight, onFilterOpenChange } = useHeightHold();
  const cutText = useCutTextTitle();
  const retry = onRetry ?? toolbarOptions.onRefresh;
  const rows = table.getRowModel().rows;
  const columns = table.getVisibleLeafColumns();
  const narrowed = rows.length === 0 && isNarrowed(table, toolbarOptions.search);
  const isRefreshing = loading || (toolbarOptions.refreshing ?? false);

  // The name gives way so that no amount is cut off: it takes what the other columns leave.
  const isFree = ({ accessorFn, columnDef }: TableColumn<Data>) =>
    style === 'general' && !!accessorFn && !columnDef.size && !isAside(columnDef.meta?.align);
  const freeColumns = fixedLayout ? columns.filter(isFree) : columns.filter(isFree).slice(0, 1);

  // Says whose they are when a screen reader comes to a row's buttons.
  const rowName = columns.find(({ accessorFn, columnDef }) => accessorFn && !isAside(columnDef.meta?.align));

  // Once per column, since joining class names for every cell takes longer than drawing it.
  const cellLooks = new Map(
    columns.map((column, place) => [
      column.id,
      {
        ...cellLook(column, { isLast: place === columns.length - 1, isFree: freeColumns.includes(column) }),
        role: column === rowName ? 'rowheader' : undefined,
      },
    ]),
  );
  const rowLook = cn(dense ? 'h-8' : 'h-9', onRowClick && 'cursor-pointer hover:bg-accent/55');

  const renderRow = (row: TableRow<Data>, index?: number) => {
    const isOpen = renderDetailPanel !== undefined && row.getIsExpanded() && row.getCanExpand();
    const ownLook = getRowClassName?.(row);
    return (
      <>
        <tr
          aria-rowindex={index === undefined ? undefined : index + 2}
          className={isOpen || ownLook ? cn(rowLook, isOpen && openMark, ownLook) : rowLook}
          onClick={onRowClick && (event => isPlainClick(event) && onRowClick(row))}
        >
          {row.getVisibleCells().map(cell => (
            <td key={cell.id} {...cellLooks.get(cell.column.id)}>
              {drawCell(cell)}
            </td>
          ))}
        </tr>
        {isOpen && (
          <tr className={openMark}>
            <td colSpan={columns.length} className="p-0">
              <div className={inView}>{renderDetailPanel({ row })}</div>
            </td>
          </tr>
        )}
      </>
    );
  };

  return (
    <div className="min-w-0 text-body">
      {toolbar && (
        <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
          <Toolbar {...toolbarOptions} table={table} leading={toolbarLeading} onFilterOpenChange={onFilterOpenChange}>
            {toolbarExtra}
          </Toolbar>
        </div>
      )}
      <div ref={block} className={cn('@container', minHeight && 'flex flex-col')} style={{ minHeight }}>
        {rows.length > 0 && (Boolean(error) || isRefreshing) && (
          // A refresh that goes well must not push the rows down and up again: its note lies over the header.
          <div className={error ? 'border-b border-rule px-3 py-2' : 'pointer-events-none relative z-3 h-0'}>
            <div className={cn(!error && refreshNote)}>
              <RefreshStatus refreshing={isRefreshing} error={error} onRetry={retry} />
            </div>
          </div>
        )}
        <div ref={keepHeadings} className="grow overflow-x-clip data-wide:overflow-x-auto data-wide:overflow-y-hidden">
          <table
            className="w-full border-separate border-spacing-0"
            aria-rowcount={rows.length > MAX_DRAWN_ROWS ? rows.length + 1 : undefined}
            {...cutText}
          >
            <thead className="sticky top-0 z-2 bg-(--ground)">
              {table.getHeaderGroups().map(group => (
                <tr key={group.id} className="h-7">
                  {group.headers.map(header => (
                    <HeaderCell
                      key={header.id}
                      header={header}
                      sortText={text('sort')}
                      sized={style === 'inventory'}
                      freeWidth={freeColumns.includes(header.column) ? 100 / freeColumns.length : undefined}
                    />
                  ))}
                </tr>
              ))}
            </thead>
            {rows.length > MAX_DRAWN_ROWS ? (
              <VirtualRows rows={rows} rowHeight={dense ? DENSE_ROW_HEIGHT : ROW_HEIGHT} renderRow={renderRow} />
            ) : (
              <tbody>
                {rows.map(row => (
                  <Fragment key={row.id}>{renderRow(row)}</Fragment>
                ))}
                {rows.length === 0 && (
                  <tr>
                    <td colSpan={columns.length} className="border-t border-rule p-0">
                      <div className={inView}>
                        {loading ? (
                          <LoadingState variant="table" label={style === 'general' ? text('loading') : undefined} />
                        ) : error ? (
                          <StatePanel {...noRows} kind="error" error={error} onRetry={retry} />
                        ) : narrowed ? (
                          <StatePanel
                            {...noRows}
                            className={cn(noRows.className, 'justify-center')}
                            kind="empty"
                            title={t('state.noResults')}
                          />
                        ) : (
                          <StatePanel
                            {...noRows}
                            className={cn(noRows.className, 'justify-center', emptyAction && 'flex-col')}
                            kind="empty"
                            title={emptyMessage ?? text('empty')}
                            action={emptyAction}
                          />
                        )}
                      </div>
                    </td>
                  </tr>
                )}
              </tbody>
            )}
          </table>
        </div>
        {footer && <div className="border-t border-rule px-3 py-2 sm:pl-4">{footer}</div>}
      </div>
    </div>
  );
}

/**
 * The library would take a column's function for a component, and build every cell anew when new columns come: a menu that is
 * open in one would close.
 */
function drawCell<Data extends RowData>(cell: ReturnType<TableRow<Data>['getVisibleCells']>[number]): ReactNode {
  const { cell: draw } = cell.column.columnDef;
  return typeof draw === 'function' ? draw(cell.getContext()) : draw;
}

/** How the cells of a column look. A free column takes the width that the others leave. */
function cellLook<Data extends RowData>(
  column: TableColumn<Data>,
  { isLast, isFree }: { isLast: boolean; isFree: boolean },
) {
  const { accessorFn, columnDef } = column;
  const { align, cellClassName } = columnDef.meta ?? {};
  const isText = accessorFn && !isAside(align);
  // A column that only shows something stands under its heading; one without a heading holds controls.
  const isControl = !accessorFn && !(typeof columnDef.header === 'string' && columnDef.header);
  const className = cn(
    'border-t border-rule py-0 whitespace-nowrap',
    isControl ? 'pr-1.5 pl-2.5' : 'px-3',
    isLast && (isControl ? 'pr-3' : 'pr-6'),
    alignmentOf(column),
    isText && 'max-w-80 overflow-hidden text-ellipsis',
    isFree && `max-w-0 ${nameWidth}`,
    align === 'right' && 'tnum',
    cellClassName,
  );
  return { className, style: isText && !isFree ? { maxWidth: columnDef.size } : undefined };
}

const Toolbar = memo(DataTableToolbar, sameToolbar) as typeof DataTableToolbar;

const openMark = '[&>td:first-child]:shadow-[inset_2px_0_0_rgb(var(--brand))]';
/** As wide as what is seen of the table, and staying there when a wide table is scrolled sideways. */
const inView = 'sticky left-0 w-[100cqw]';
const noRows = { variant: 'inline', className: 'min-h-24 px-4 py-6' } as const;
const refreshNote =
  'absolute top-0.5 left-1/2 -translate-x-1/2 rounded-full border border-border bg-popover px-2.5 py-[3px] whitespace-nowrap shadow-float';

/** See `keepHeadings`. */
const nameWidth = 'min-w-[calc(160px-var(--given-way,0px))]';

const isAside = (align?: string) => align === 'right' || align === 'center';

interface HeaderCellProps<Data extends RowData> {
  header: TableHeader<Data>;
  /** The column's share, in percent, of the width that the others leave. */
  freeWidth: number | undefined;
  /** Takes the engine's width even if the column declares none. */
  sized: boolean;
  sortText: string;
}

function HeaderCell<Data extends RowData>({ header, freeWidth, sized, sortText }: HeaderCellProps<Data>) {
  const { column, colSpan, isPlaceholder } = header;
  const sortable = !isPlaceholder && column.getCanSort();
  const direction = column.getIsSorted();
  const size = sized ? header.getSize() : column.columnDef.size;
  const sortState = direction === 'asc' ? 'ascending' : direction === 'desc' ? 'descending' : 'none';
  return (
    <th
      colSpan={colSpan}
      aria-sort={sortable ? sortState : undefined}
      // The button in it is named after what it does.
      aria-label={sortable ? columnLabel(column) : undefined}
      data-free={freeWidth && ''}
      // A minimum, since the free columns would squeeze a plain width down to the content.
      style={freeWidth ? { width: `${freeWidth}%` } : { width: size, minWidth: size }}
      className={cn(
        'px-3 py-0 last:pr-6 text-[11px] leading-4 font-medium tracking-[0.04em] whitespace-nowrap text-muted-foreground uppercase',
        alignmentOf(column),
        freeWidth && nameWidth,
        column.columnDef.meta?.headerClassName,
      )}
    >
      {!isPlaceholder &&
        (sortable ? (
          <button
            type="button"
            aria-label={sortText}
            className={cn(
              'relative inline-flex h-5 items-center rounded-[3px] uppercase hover:text-foreground',
              direction && 'font-semibold text-foreground',
            )}
            onClick={column.getToggleSortingHandler()}
          >
            <FlexRender header={header} />
            {/* Outside the text, so that the text ends where the figures under it end. */}
            <span className="absolute left-full ml-[5px]">
              <SortIndicator dir={direction} />
            </span>
          </button>
        ) : (
          <span className="inline-flex h-5 items-center">
            <FlexRender header={header} />
          </span>
        ))}
    </th>
  );
}

/**
 * Holds the table's height while a filter menu is open, so that filtering doesn't pull the rows, and the page, away
 * under the pointer.
 */
function useHeightHold() {
  const block = useRef<HTMLDivElement>(null);
  const openMenus = useRef(0);
  const [minHeight, setMinHeight] = useState<number>();
  const onFilterOpenChange = useCallback((open: boolean) => {
    openMenus.current = Math.max(0, openMenus.current + (open ? 1 : -1));
    const height = openMenus.current > 0 ? block.current?.offsetHeight : undefined;
    setMinHeight(held => height && (held ?? height));
  }, []);
  return { block, minHeight, onFilterOpenChange };
}
