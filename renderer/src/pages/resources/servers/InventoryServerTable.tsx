import { useTranslation } from 'react-i18next';
import type { InventoryServer } from '#common/inventoryRecords.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { ServerDetailPanel } from './ServerDetailPanel.tsx';
import { FLAG_META } from './serverFlags.ts';
import { isOn, titleOf, useServerColumns } from './useServerColumns.tsx';

const DEFAULT_HIDDEN = [
  'tags',
  'provider',
  'nativeType',
  'os',
  'diskUtil',
  'netOutKbps',
  'chargeType',
  'group',
  'totalDiskGB',
  'publicIp',
];

/** Tinted all over: the payment, under which the others pass, needs a ground that covers them. */
const STOPPED =
  'bg-[color-mix(in_srgb,rgb(var(--foreground))_3%,rgb(var(--card)))] text-muted-foreground [&>td:last-child]:bg-inherit [&>td:last-child]:before:hidden';

export function InventoryServerTable({ externalFilter }: ProductTableProps) {
  const { t } = useTranslation('resource');
  const list = useProductList('server', externalFilter);
  const columns = useServerColumns(list.rows);
  const statusOf = (row: InventoryServer) =>
    row.status || (isOn(row) ? t('server.stat.running') : t('server.flag.stopped'));
  return (
    <ResourceTableShell<'server'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      getRowClassName={row => (isOn(row) ? undefined : STOPPED)}
      renderDetailPanel={row => <ServerDetailPanel row={row} />}
      renderCompactRow={row => ({
        ...compactRow(
          { ...row, status: statusOf(row) },
          {
            title: titleOf(row),
            facts: [`${row.cpuCores ?? 0}C/${row.memGB ?? 0}GB`],
            isOn: isOn(row),
            badges: <FlagsCell flags={row.flags?.filter(flag => flag !== 'stopped')} meta={FLAG_META} />,
          },
        ),
        dimmed: !isOn(row),
      })}
    />
  );
}
