import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { DataTableToolbar } from '#page/components/table/DataTableToolbar.tsx';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { CompactRow } from './CompactRow.tsx';
import { type GrantHandlers, GrantHandlersContext } from './GrantActions.tsx';
import { type GrantRow, grantSearchText } from './GrantRow.ts';
import { useGrantColumns } from './useGrantColumns.tsx';

interface GrantTableProps extends GrantHandlers {
  rows: readonly GrantRow[];
  /** Tells own grants from those held through a team. */
  showSource?: boolean;
  /** Follows the message that there are no grants. */
  emptyAction?: ReactNode;
  /** Ends when the lists are read again. */
  onRefresh: () => unknown;
}

/** The grants of one recipient or team. */
export function GrantTable({ rows, showSource = false, emptyAction, onRefresh, onEdit, onRevoke }: GrantTableProps) {
  const { t } = useTranslation('sharing');
  const { ref, compact } = useOverflowMode(showSource ? 860 : 710);
  const [search, setSearch] = useState('');
  const query = normalizeSearchQuery(search);
  const found = useMemo(() => rows.filter(row => grantSearchText(row).includes(query)), [rows, query]);
  const table = useTableModel({
    data: found,
    columns: useGrantColumns(showSource),
    getRowId: ({ source, id }) => `${source}-${id}`,
    // The page stays when a grant is changed.
    autoResetPageIndex: false,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 } },
  });

  const toolbar = {
    search,
    onSearchChange: (text: string) => {
      setSearch(text);
      table.setPageIndex(0);
    },
    searchPlaceholder: t('searchGrants'),
    onRefresh,
  };
  const footer = <DataTablePagination table={table} />;
  const handlers = useMemo(() => ({ onEdit, onRevoke }), [onEdit, onRevoke]);
  return (
    <GrantHandlersContext value={handlers}>
      <section ref={ref} className="min-w-0 rounded-card border border-border bg-card">
        {compact ? (
          <>
            <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
              <DataTableToolbar table={table} enableColumnVisibility={false} {...toolbar} />
            </div>
            {found.length === 0 ? (
              <StatePanel
                variant="inline"
                title={query ? t('common:state.noResults') : t('noGrants')}
                action={rows.length === 0 && emptyAction}
                className="flex-col justify-center px-4 py-6"
              />
            ) : (
              <ul>
                {table.getRowModel().rows.map(({ id, original }) => (
                  <CompactRow key={id} row={original} showSource={showSource} />
                ))}
              </ul>
            )}
            <div className="border-t border-rule px-3 py-2">{footer}</div>
          </>
        ) : (
          <DataTable
            table={table}
            toolbar
            enableSorting
            {...toolbar}
            emptyMessage={t('noGrants')}
            emptyAction={rows.length === 0 && emptyAction}
            getRowClassName={({ original }) => (original.editable ? 'h-[45px]' : 'h-[45px] bg-foreground/3')}
            footer={footer}
          />
        )}
      </section>
    </GrantHandlersContext>
  );
}
