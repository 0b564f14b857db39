import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryDatabase } from '#common/inventoryRecords.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { PctRow } from '../cells/PctRow.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { filterMeta, useDistributionOptions } from '../table/filterOptions.ts';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { FLAG_META } from './databaseFlags.ts';
import { DatabaseDetailPanel } from './DatabaseDetailPanel.tsx';

const DEFAULT_HIDDEN = ['tags', 'nativeType', 'group'];

const isOn = ({ active }: InventoryDatabase) => active === true;
const titleOf = ({ name, nativeId }: InventoryDatabase) => name || nativeId;

export function InventoryDatabaseTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('rds', externalFilter);
  const columns = useDatabaseColumns(list.rows);
  return (
    <ResourceTableShell<'rds'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <DatabaseDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(row, {
          title: titleOf(row),
          facts: [row.engine || '—', ...(row.cpuCores ? [`${row.cpuCores}C/${row.memGB ?? 0}GB`] : [])],
          isOn: isOn(row),
          badges: <FlagsCell flags={row.flags?.filter(flag => flag !== 'stopped')} meta={FLAG_META} />,
        })
      }
    />
  );
}

function useDatabaseColumns(rows: readonly InventoryDatabase[]) {
  const { t } = useTranslation('resource');
  const optionsOf = useDistributionOptions('rds');
  const shared = useSharedColumns('rds', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryDatabase>();
    return [
      nameColumn<InventoryDatabase>({
        id: 'db',
        header: t('rds.col.db'),
        title: titleOf,
        sub: row => (row.name ? row.nativeId : undefined),
        size: 150,
      }),
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryDatabase>({
        id: 'group',
        header: t('rds.col.group'),
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.engine, {
        id: 'engine',
        size: 100,
        header: t('rds.col.engine'),
        enableSorting: false,
        meta: filterMeta(optionsOf('engine')),
        cell: ({ row }) => <TwoLines first={row.original.engine} second={row.original.engineVersion} />,
      }),
      column.accessor(row => row.class, {
        id: 'spec',
        size: 110,
        header: t('rds.col.spec'),
        enableSorting: false,
        cell: ({ row: { original: row } }) => {
          const sizes = [row.cpuCores && `${row.cpuCores}${t('detail.core')}`, row.memGB && `${row.memGB}GB`];
          return <TwoLines first={sizes.filter(Boolean).join(' · ')} second={row.class || '—'} />;
        },
      }),
      column.accessor(row => row.storageGB, {
        id: 'storage',
        size: 100,
        header: t('rds.col.storage'),
        cell: ({ row: { original: row } }) => (
          <TwoLines first={row.storageGB ? `${row.storageGB} GB` : undefined} second={row.storageType} />
        ),
      }),
      shared.status,
      column.display({
        id: 'util',
        size: 130,
        header: t('server.stat.p95'),
        cell: ({ row }) => {
          const { metrics } = row.original;
          return (
            <span className="flex flex-col">
              <PctRow label="CPU" util={metrics?.['cpuUtil']} />
              <PctRow label="MEM" util={metrics?.['memUtil']} />
              <PctRow label="STO" util={metrics?.['diskUtil']} />
            </span>
          );
        },
      }),
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, optionsOf, shared]);
}
