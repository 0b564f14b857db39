import { Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import type { Channels } from '#page/api/useChannels.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { DataTableToolbar } from '#page/components/table/DataTableToolbar.tsx';
import { isNarrowed } from '#page/components/table/isNarrowed.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { ChannelIdentity } from './ChannelIdentity.tsx';
import { ChannelSwitch } from './ChannelSwitch.tsx';
import { channelTarget } from '#page/components/channels/channelTarget.ts';
import { channelSearchText } from './channelSearchText.ts';
import { CompactChannelRow } from './CompactChannelRow.tsx';
import { ChannelTestButton } from './ChannelTestButton.tsx';
import { ChannelActionsContext, useMakeChannelActions } from './useChannelActions.ts';

interface ChannelListProps {
  list: Channels;
  onEdit: (channel: NotificationChannel) => void;
  onDelete: (channel: NotificationChannel) => void;
}

const column = tableColumns<NotificationChannel>();
/** In pixels. */
const TABLE_WIDTH = 990;

export function ChannelList({ list, onEdit, onDelete }: ChannelListProps) {
  const { t } = useTranslation('notification');
  const { ref, compact } = useOverflowMode(TABLE_WIDTH);
  const columns = useChannelColumns(onDelete);
  const table = useTableModel({
    data: list.channels,
    columns,
    initialState: { pagination: { pageIndex: 0, pageSize: 10 }, columnVisibility: { type: false } },
    globalFilterFn: useMemo(
      () => searchFilterFn<NotificationChannel>(channel => channelSearchText(channel, t(channel.type))),
      [t],
    ),
    // The search reads the whole channel, so one column is enough to ask.
    getColumnCanGlobalFilter: ({ id }) => id === 'name',
    getRowId: ({ id }) => id,
    // Turning a switch must not lead back to the first page.
    autoResetPageIndex: false,
  });
  const toolbar = {
    enableFilters: true,
    enableColumnVisibility: false,
    searchPlaceholder: t('searchPlaceholder'),
    onRefresh: list.refresh,
    refreshing: list.refreshing || list.loading,
    refreshSuccessMessage: t('refreshSuccess'),
    refreshErrorMessage: t('refreshFailed'),
  };
  const footer = <DataTablePagination table={table} />;
  const shown = table.getRowModel().rows;
  return (
    <ChannelActionsContext value={useMakeChannelActions()}>
      <section ref={ref} className="rounded-card border border-border bg-card">
        {compact ? (
          <>
            <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
              <DataTableToolbar table={table} {...toolbar} />
            </div>
            {Boolean(list.cause) && (
              <div className="border-b border-rule px-3 py-2">
                <RefreshStatus error={list.cause} onRetry={list.refresh} />
              </div>
            )}
            {list.loading && <LoadingState variant="table" label={t('loading')} />}
            {!list.loading && shown.length === 0 && (
              <StatePanel
                variant="inline"
                title={isNarrowed(table) ? t('common:state.noResults') : t('noChannels')}
                className="min-h-24 justify-center px-4 py-6"
              />
            )}
            {shown.map(({ original: channel }) => (
              <CompactChannelRow
                key={channel.id}
                channel={channel}
                onEdit={() => onEdit(channel)}
                onDelete={() => onDelete(channel)}
              />
            ))}
            <div className="border-t border-rule px-3 py-2">{footer}</div>
          </>
        ) : (
          <DataTable
            table={table}
            toolbar
            fixedLayout
            enableSorting
            {...toolbar}
            loading={list.loading}
            error={list.cause}
            emptyMessage={t('noChannels')}
            footer={footer}
            getRowClassName={() => 'h-13'}
            onRowClick={({ original }) => onEdit(original)}
          />
        )}
      </section>
    </ChannelActionsContext>
  );
}

function useChannelColumns(onDelete: ChannelListProps['onDelete']) {
  const { t } = useTranslation('notification');
  return useMemo<TableColumnDef<NotificationChannel>[]>(
    () => [
      column.accessor('name', {
        header: t('name'),
        cell: ({ row }) => <ChannelIdentity channel={row.original} />,
      }),
      column.accessor(({ type }) => t(type), {
        id: 'type',
        enableSorting: false,
        meta: { label: t('type'), filterVariant: 'multiSelect' },
      }),
      column.accessor(channelTarget, {
        id: 'target',
        header: t('target'),
        enableSorting: false,
        cell: ({ row, getValue }) => (
          <span
            title={getValue()}
            className={cn('block truncate text-muted-on-shell', !row.original.enabled && 'opacity-50')}
          >
            {getValue() || '—'}
          </span>
        ),
      }),
      column.display({
        id: 'notify',
        header: t('notifyEnable'),
        size: 150,
        meta: { align: 'center' },
        cell: ({ row }) => <ChannelSwitch channel={row.original} which="notify" />,
      }),
      column.display({
        id: 'enable',
        header: t('enable'),
        size: 100,
        meta: { align: 'center' },
        cell: ({ row }) => <ChannelSwitch channel={row.original} which="enabled" />,
      }),
      column.display({
        id: 'actions',
        header: t('actions'),
        size: 200,
        meta: { align: 'right', headerClassName: 'last:pr-4', cellClassName: 'pr-3' },
        cell: ({ row: { original: channel } }) => (
          <span className="inline-flex items-center gap-1.5">
            <ChannelTestButton channel={channel} />
            <IconButton label={t('delete')} onClick={() => onDelete(channel)}>
              <Trash2 aria-hidden />
            </IconButton>
          </span>
        ),
      }),
    ],
    [t, onDelete],
  );
}
