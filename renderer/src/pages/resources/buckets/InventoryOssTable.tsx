import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryBucket } from '#common/inventoryRecords.ts';
import { fmtBytes } from '#common/resourceUnits.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { NoFact } from '../cells/NoFact.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { filterMeta, textOptions, useDistributionOptions } from '../table/filterOptions.ts';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { isPublic, sumBytes, sumCount } from './bucketFigures.ts';
import { FLAG_META } from './bucketFlags.ts';
import { OssDetailPanel } from './OssDetailPanel.tsx';

const DEFAULT_HIDDEN = ['tags', 'redundancy'];

const isOn = () => true;
const titleOf = ({ name, nativeId }: InventoryBucket) => name || nativeId;

export function InventoryOssTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('oss', externalFilter);
  const columns = useBucketColumns(list.rows);
  return (
    <ResourceTableShell<'oss'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <OssDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(
          { ...row, regionName: row.regionName || row.regionCode || '' },
          {
            title: titleOf(row),
            facts: [fmtBytes(row.storageBytes)],
            badges: <FlagsCell flags={row.flags} meta={FLAG_META} />,
          },
        )
      }
    />
  );
}

function useBucketColumns(rows: readonly InventoryBucket[]) {
  const { t } = useTranslation('resource');
  const optionsOf = useDistributionOptions('oss');
  const shared = useSharedColumns('oss', { rows, flags: FLAG_META, isOn });
  const acls = useMemo(() => textOptions(rows.map(({ acl }) => acl)), [rows]);
  return useMemo(() => {
    const column = tableColumns<InventoryBucket>();
    return [
      nameColumn<InventoryBucket>({
        id: 'bucket',
        header: t('oss.col.bucket'),
        title: titleOf,
        sub: row => row.regionName || row.regionCode,
        size: 170,
      }),
      shared.account,
      shared.regionName,
      column.accessor(row => row.storageClass, {
        id: 'storageClass',
        size: 120,
        header: t('oss.col.storageClass'),
        enableSorting: false,
        meta: filterMeta(optionsOf('storageClass')),
        cell: ({ row }) => row.original.storageClass || <NoFact />,
      }),
      column.accessor(row => row.storageBytes ?? 0, {
        id: 'storageBytes',
        size: 100,
        header: t('oss.col.storage'),
        meta: { align: 'right' },
        cell: ({ row }) => fmtBytes(row.original.storageBytes),
      }),
      column.accessor(row => row.objectCount ?? 0, {
        id: 'objectCount',
        size: 110,
        header: t('oss.col.objects'),
        meta: { align: 'right' },
        cell: ({ row }) => (row.original.objectCount ?? 0).toLocaleString(),
      }),
      factColumn<InventoryBucket>({
        id: 'out',
        header: t('oss.col.out'),
        text: row => sumBytes(row.metrics?.['outBytes']),
        align: 'right',
      }),
      factColumn<InventoryBucket>({
        id: 'req',
        header: t('oss.col.req'),
        text: row => sumCount(row.metrics?.['requests']),
        align: 'right',
      }),
      column.accessor(row => row.acl, {
        id: 'acl',
        size: 110,
        header: t('oss.col.acl'),
        enableSorting: false,
        meta: filterMeta(acls),
        cell: ({ row: { original: row } }) =>
          row.acl ? <span className={isPublic(row) ? 'text-orange' : undefined}>{row.acl}</span> : <NoFact />,
      }),
      factColumn<InventoryBucket>({ id: 'redundancy', header: t('oss.col.redundancy'), text: row => row.redundancy }),
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, optionsOf, shared, acls]);
}
