import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryDisk } from '#common/inventoryRecords.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { DiskDetailPanel } from './DiskDetailPanel.tsx';
import { FLAG_META } from './diskFlags.ts';

const DEFAULT_HIDDEN = ['tags', 'nativeType', 'group', 'category'];

const isOn = ({ attachedTo }: InventoryDisk) => Boolean(attachedTo);
const titleOf = ({ name, nativeId }: InventoryDisk) => name || nativeId;

export function InventoryDiskTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('disk', externalFilter);
  const columns = useDiskColumns(list.rows);
  return (
    <ResourceTableShell<'disk'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <DiskDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(row, {
          title: titleOf(row),
          facts: [`${row.sizeGB ?? 0} GB`],
          badges: <FlagsCell flags={row.flags} meta={FLAG_META} />,
        })
      }
    />
  );
}

function useDiskColumns(rows: readonly InventoryDisk[]) {
  const { t } = useTranslation('resource');
  const shared = useSharedColumns('disk', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryDisk>();
    return [
      nameColumn<InventoryDisk>({
        id: 'disk',
        header: t('disk.col.disk'),
        title: titleOf,
        sub: row => (row.name ? row.nativeId : undefined),
        size: 160,
      }),
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryDisk>({
        id: 'group',
        header: t('disk.col.group'),
        text: row => row.groupName || row.groupId,
        maxWidth: 130,
      }),
      factColumn<InventoryDisk>({ id: 'category', header: t('disk.col.diskType'), text: row => row.category }),
      column.accessor(row => row.sizeGB, {
        id: 'spec',
        size: 120,
        header: t('disk.col.spec'),
        cell: ({ row: { original: row } }) => (
          <TwoLines first={`${row.sizeGB ?? 0} GB`} second={`IOPS ${row.iops ? row.iops.toLocaleString() : '-'}`} />
        ),
      }),
      column.accessor(row => row.attachedTo, {
        id: 'mount',
        size: 140,
        header: t('disk.col.mount'),
        enableSorting: false,
        cell: ({ row: { original: row } }) =>
          row.attachedTo ? (
            <span className="block max-w-[150px] truncate" title={row.attachedTo}>
              {row.attachedTo}
            </span>
          ) : (
            <span className="text-muted-foreground">{t('disk.unattached')}</span>
          ),
      }),
      shared.status,
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, shared]);
}
