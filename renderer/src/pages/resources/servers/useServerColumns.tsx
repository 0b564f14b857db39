import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryServer } from '#common/inventoryRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { filterMeta, useDistributionOptions } from '../table/filterOptions.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import { ServerLoadCell } from './ServerLoadCell.tsx';
import { FLAG_META } from './serverFlags.ts';

export const isOn = ({ active }: InventoryServer) => active === true;
export const titleOf = ({ alias, resourceId }: InventoryServer) => alias || resourceId;

const p95Of = (row: InventoryServer, metric: string) => {
  const figure = row.metrics?.[metric];
  return figure?.available ? (figure.p95 ?? figure.avg) : undefined;
};

export function useServerColumns(rows: readonly InventoryServer[]) {
  const { t } = useTranslation('resource');
  const optionsOf = useDistributionOptions('server');
  const shared = useSharedColumns('server', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryServer>();
    const used = (id: string, header: string, dir: 'low' | 'high') =>
      column.accessor(row => p95Of(row, id), {
        id,
        size: 115,
        header,
        cell: ({ row }) => <ServerLoadCell util={row.original.metrics?.[id]} dir={dir} />,
      });
    return [
      nameColumn<InventoryServer>({
        id: 'alias',
        header: t('server.col.resource'),
        title: titleOf,
        sub: row => (row.alias ? row.resourceId : undefined),
        size: 140,
        maxWidth: 240,
      }),
      shared.account,
      column.accessor(row => row.provider, {
        id: 'provider',
        size: 130,
        header: t('server.col.provider'),
        enableSorting: false,
        cell: ({ row: { original: row } }) => (
          <span className="flex items-center gap-2">
            <ProviderLogo type={row.provider} size="xs" />
            {row.provider}
          </span>
        ),
      }),
      shared.regionName,
      shared.nativeType,
      column.accessor(row => row.instanceTypeCode, {
        id: 'spec',
        size: 170,
        header: t('server.col.spec'),
        enableSorting: false,
        meta: filterMeta(optionsOf('type')),
        cell: ({ row: { original: row } }) => (
          <TwoLines first={sizesOf(row, t('server.col.cores'))} second={row.instanceTypeCode || '—'} />
        ),
      }),
      { ...factColumn<InventoryServer>({ id: 'os', header: t('server.col.os'), text: row => row.os }), size: 170 },
      {
        ...shared.status,
        cell: ({ row: { original: row } }: { row: { original: InventoryServer } }) => (
          <Badge variant={isOn(row) ? 'success' : 'secondary'} title={row.status}>
            <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-current" />
            {isOn(row) ? t('server.stat.running') : t('server.flag.stopped')}
          </Badge>
        ),
      },
      used('cpuUtil', t('server.col.cpuP95'), 'low'),
      used('memUtil', t('server.col.memP95'), 'high'),
      used('diskUtil', t('server.col.diskP95'), 'high'),
      factColumn<InventoryServer>({
        id: 'netOutKbps',
        header: t('server.col.netOut'),
        text: row => p95Of(row, 'netOutKbps')?.toString(),
        align: 'right',
        sortable: true,
      }),
      // Two of them side by side.
      { ...shared.flags, size: 200 },
      shared.tags,
      { ...shared.chargeType, meta: filterMeta(optionsOf('charge')) },
      factColumn<InventoryServer>({
        id: 'group',
        header: t('server.col.group'),
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.totalDiskGB, {
        id: 'totalDiskGB',
        size: 130,
        header: t('server.col.storage'),
        cell: ({ row: { original: row } }) => (
          <TwoLines
            first={`${row.totalDiskGB ?? 0} GB`}
            second={`${t('server.col.diskSys')} ${row.systemDiskGB ?? 0} · ${t('server.col.diskData')} ${row.dataDiskGB ?? 0}`}
          />
        ),
      }),
      factColumn<InventoryServer>({ id: 'publicIp', header: t('server.col.publicIp'), text: row => row.publicIp }),
      shared.monthPayment,
    ];
  }, [t, optionsOf, shared]);
}

/** "4C · 8GB · 100G · 5Mbps", without what there isn't. */
function sizesOf({ cpuCores = 0, memGB = 0, totalDiskGB, bandwidthOutMbps }: InventoryServer, cores: string): string {
  const sizes = [`${cpuCores}${cores}`, `${memGB}GB`];
  if (totalDiskGB) sizes.push(`${totalDiskGB}G`);
  if (bandwidthOutMbps) sizes.push(`${bandwidthOutMbps}Mbps`);
  return sizes.join(' · ');
}
