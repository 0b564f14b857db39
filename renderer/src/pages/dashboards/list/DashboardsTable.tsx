import { Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { pathTo } from '#common/pathTo.ts';
import { formatDateTime } from '#common/time.ts';
import { type DashboardListItem, DashboardService } from '#page/api/DashboardService.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { DeleteDashboardModal } from '../DeleteDashboardModal.tsx';

interface DashboardsTableProps {
  dashboards: DashboardListItem[];
  /** How their reading goes. */
  list: AsyncData<unknown>;
}

const column = tableColumns<DashboardListItem>();
const search = searchFilterFn<DashboardListItem>(({ name, updatedAt }) => `${name}\n${updatedAt}`);

export function DashboardsTable({ dashboards, list }: DashboardsTableProps) {
  const { t } = useTranslation('bills');
  const { ref, compact } = useOverflowMode(640);
  const [deleted, setDeleted] = useState<DashboardListItem | null>(null);
  const columns = useMemo(
    (): TableColumnDef<DashboardListItem>[] => [
      column.accessor('name', {
        header: t('dashboard.col.name'),
        cell: ({ row: { original } }) => (
          <Link to={pathTo`/dashboard/${original.id}`} className="block min-w-0 py-2 leading-[18px]">
            <span title={original.name} className="block truncate font-medium text-brand hover:underline">
              {original.name}
            </span>
            <span className="block truncate font-mono text-[11px] text-muted-foreground">{original.id}</span>
          </Link>
        ),
      }),
      column.accessor('updatedAt', {
        header: t('dashboard.col.updatedAt'),
        size: 200,
        cell: ({ row }) => <span className="tnum">{formatDateTime(row.original.updatedAt)}</span>,
      }),
      column.display({
        id: 'actions',
        size: 60,
        meta: { align: 'right' },
        cell: ({ row }) => (
          <RowActionsMenu
            actions={[
              {
                label: t('dashboard.delete'),
                icon: <Trash2 aria-hidden />,
                destructive: true,
                onSelect: () => setDeleted(row.original),
              },
            ]}
          />
        ),
      }),
    ],
    [t],
  );
  const columnVisibility = useMemo(() => ({ updatedAt: !compact }), [compact]);
  const table = useTableModel({
    data: dashboards,
    columns,
    getRowId: ({ id }) => id,
    // A deletion, here or by somebody else, must not lead back to the first page.
    autoResetPageIndex: false,
    initialState: {
      pagination: { pageIndex: 0, pageSize: 10 },
      sorting: [{ id: 'updatedAt', desc: true }],
    },
    state: { columnVisibility },
    globalFilterFn: search,
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
  });
  const found = table.getFilteredRowModel().rows.length;
  return (
    <div ref={ref} className="mt-4 rounded-card border border-border bg-card">
      <DataTable
        table={table}
        toolbar
        enableColumnVisibility={false}
        searchPlaceholder={t('dashboard.searchPlaceholder')}
        loading={list.loading}
        error={list.error}
        refreshing={list.refreshing}
        onRefresh={list.refresh}
        refreshSuccessMessage={t('dashboard.refreshed')}
        emptyMessage={t('dashboard.emptyList.title')}
        footer={found > 0 && <DataTablePagination table={table} />}
      />
      {deleted && (
        <DeleteDashboardModal
          dashboard={deleted}
          onDelete={() => DashboardService.deleteDashboard(deleted.id)}
          onClose={() => setDeleted(null)}
        />
      )}
    </div>
  );
}
