import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryNatGateway } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { isAvailable } from '../cells/isAvailable.ts';
import { NoFact } from '../cells/NoFact.tsx';
import { PctCell } from '../cells/PctCell.tsx';
import { compactRow } from '../table/compactRow.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { nameColumn } from '../table/nameColumn.tsx';
import { peakFact } from '../table/peakFact.ts';
import { filterMeta, useDistributionOptions } from '../table/filterOptions.ts';
import { ResourceTableShell } from '../table/ResourceTableShell.tsx';
import { useProductList } from '../table/useProductList.ts';
import { useSharedColumns } from '../table/useSharedColumns.tsx';
import type { ProductTableProps } from '../workspace/productContracts.ts';
import { NatDetailPanel } from './NatDetailPanel.tsx';
import { FLAG_META } from './natFlags.ts';
import { throughputText } from './throughputText.ts';

const DEFAULT_HIDDEN = ['tags', 'networkType', 'vpcId', 'nativeType'];

const isOn = ({ status }: InventoryNatGateway) => isAvailable(status);
const titleOf = ({ name, nativeId }: InventoryNatGateway) => name || nativeId;

export function InventoryNatTable({ externalFilter }: ProductTableProps) {
  const list = useProductList('nat', externalFilter);
  const columns = useNatColumns(list.rows);
  return (
    <ResourceTableShell<'nat'>
      list={list}
      columns={columns}
      defaultHidden={DEFAULT_HIDDEN}
      minWidth={900}
      renderDetailPanel={row => <NatDetailPanel row={row} />}
      renderCompactRow={row =>
        compactRow(row, {
          title: titleOf(row),
          facts: [row.natType || '—'],
          isOn: isOn(row),
          badges: <FlagsCell flags={row.flags} meta={FLAG_META} />,
        })
      }
    />
  );
}

function useNatColumns(rows: readonly InventoryNatGateway[]) {
  const { t } = useTranslation('resource');
  const optionsOf = useDistributionOptions('nat');
  const shared = useSharedColumns('nat', { rows, flags: FLAG_META, isOn });
  return useMemo(() => {
    const column = tableColumns<InventoryNatGateway>();
    return [
      nameColumn<InventoryNatGateway>({
        id: 'nat',
        header: t('nat.col.nat'),
        title: titleOf,
        sub: row => (row.name ? row.nativeId : undefined),
        size: 150,
        maxWidth: 190,
      }),
      shared.account,
      shared.regionName,
      column.accessor(row => row.natType, {
        id: 'natType',
        size: 70,
        header: t('nat.col.natType'),
        enableSorting: false,
        meta: filterMeta(optionsOf('natType')),
        cell: ({ row }) => row.original.natType || <NoFact />,
      }),
      factColumn<InventoryNatGateway>({
        id: 'networkType',
        header: t('nat.col.networkType'),
        text: row => row.networkType,
      }),
      shared.chargeType,
      column.accessor(row => row.vpcId, {
        id: 'vpcId',
        size: 120,
        header: t('nat.col.vpc'),
        enableSorting: false,
        cell: ({ row: { original: row } }) =>
          row.vpcId ? (
            <span className="block max-w-[130px] truncate font-mono text-[11px]" title={row.vpcId}>
              {row.vpcId}
            </span>
          ) : (
            <NoFact />
          ),
      }),
      shared.nativeType,
      column.accessor(row => row.boundEipNum, {
        id: 'boundEip',
        size: 90,
        header: t('nat.col.boundEip'),
        meta: { align: 'right' },
        cell: ({ row: { original: row } }) => (
          <span className={cn(!row.boundEipNum && 'font-medium text-orange')}>{row.boundEipNum ?? 0}</span>
        ),
      }),
      factColumn<InventoryNatGateway>({
        id: 'natThroughput',
        header: t('nat.col.throughput'),
        text: ({ metrics }) => peakFact(metrics?.['throughput'], throughputText),
        align: 'right',
        sortable: true,
      }),
      column.display({
        id: 'natConnWater',
        size: 115,
        header: t('nat.col.connWater'),
        cell: ({ row }) => <PctCell util={row.original.metrics?.['connWaterPct']} />,
      }),
      factColumn<InventoryNatGateway>({
        id: 'natConn',
        header: t('nat.col.conn'),
        text: ({ metrics }) => peakFact(metrics?.['connActive'], max => Math.round(max).toLocaleString()),
        align: 'right',
        sortable: true,
      }),
      shared.status,
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  }, [t, optionsOf, shared]);
}
