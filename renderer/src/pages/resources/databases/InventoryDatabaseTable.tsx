/*
 * Describes the database list to productTable: naming, activity, compact form, detail panel and
 * columns. Related facts share a cell, such as engine with version, size with class, and three
 * usage bars under each other. The columns mix shared ones with the database's own, and the order
 * of the returned array sets their order.
 */
import type { InventoryDatabase } from '#common/inventoryRecords.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { PctRow } from '../cells/PctRow.tsx';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { filterMeta } from '../table/filterOptions.ts';
import { FLAG_META } from './databaseFlags.ts';
import { DatabaseDetailPanel } from './DatabaseDetailPanel.tsx';

/**
 * The strict comparison makes a database with an unknown state count as not on.
 */
const isOn = ({ active }: InventoryDatabase) => active === true;
const titleOf = ({ name, nativeId }: InventoryDatabase) => name || nativeId;

export const InventoryDatabaseTable = productTable('rds', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'db',
    headerKey: 'rds.col.db',
    title: titleOf,
    // The id goes below only when there is a name; otherwise titleOf already shows it as the title
    // and it would appear twice.
    sub: row => (row.name ? row.nativeId : undefined),
    size: 150,
  },
  hidden: ['tags', 'nativeType', 'group'],
  Detail: DatabaseDetailPanel,
  // With 4 cores and 16 GB the facts are the engine and "4C/16GB". Without a core count the size
  // is left out altogether, even if the memory is known.
  compact: row => ({
    facts: [row.engine || '—', ...(row.cpuCores ? [`${row.cpuCores}C/${row.memGB ?? 0}GB`] : [])],
    isOn: isOn(row),
  }),
  columns: ({ t, optionsOf, shared }) => {
    const column = tableColumns<InventoryDatabase>();
    return [
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryDatabase>({
        id: 'group',
        header: t('rds.col.group'),
        // The group's id stands in when its name is missing or empty.
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.engine, {
        id: 'engine',
        size: 100,
        header: t('rds.col.engine'),
        enableSorting: false,
        meta: filterMeta(optionsOf('engine')),
        // The accessor returns the engine alone, so the version is shown but is no part of the
        // column's value.
        cell: ({ row }) => <TwoLines first={row.original.engine} second={row.original.engineVersion} />,
      }),
      column.accessor(row => row.class, {
        id: 'spec',
        size: 110,
        header: t('rds.col.spec'),
        enableSorting: false,
        cell: ({ row: { original: row } }) => {
          // A missing or zero size is falsy and gets filtered out below, so memory alone gives
          // "16GB" with no stray separator.
          const sizes = [row.cpuCores && `${row.cpuCores}${t('detail.core')}`, row.memGB && `${row.memGB}GB`];
          return <TwoLines first={sizes.filter(Boolean).join(' · ')} second={row.class || '—'} />;
        },
      }),
      column.accessor(row => row.storageGB, {
        id: 'storage',
        size: 100,
        header: t('rds.col.storage'),
        // Zero storage is treated like none: no "0 GB" is written, though the type is still passed
        // on.
        cell: ({ row: { original: row } }) => (
          <TwoLines first={row.storageGB ? `${row.storageGB} GB` : undefined} second={row.storageType} />
        ),
      }),
      shared.status,
      column.display({
        id: 'util',
        size: 130,
        header: t('server.stat.p95'),
        // A display column has no accessor, so there is no value to sort by. PctRow shows a dash
        // for each figure that isn't measured.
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
  },
});
