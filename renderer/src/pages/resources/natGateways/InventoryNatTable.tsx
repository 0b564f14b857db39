/*
 * Configures the list of NAT gateways by passing `productTable` the product key, row rules and
 * column builder. Its cells read gateway properties directly and pass weekly metric figures
 * through shared formatting helpers. Shared columns arrive from the caller and are placed among
 * the gateway's own, so the array order sets their sequence. Opening a row leads to
 * `NatDetailPanel`, which works from the same record.
 */
import type { InventoryNatGateway } from '#common/inventoryRecords.ts';
import { numberText } from '#common/numberText.ts';
import { cn } from '#page/components/classNames.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { isAvailable } from '../cells/isAvailable.ts';
import { NoFact } from '../cells/NoFact.tsx';
import { PctCell } from '../cells/PctCell.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { peakFact } from '../table/peakFact.ts';
import { filterMeta } from '../table/filterOptions.ts';
import { NatDetailPanel } from './NatDetailPanel.tsx';
import { FLAG_META } from './natFlags.ts';
import { throughputText } from './throughputText.ts';

const isOn = ({ status }: InventoryNatGateway) => isAvailable(status);
/**
 * An empty name counts as missing here, because `||` falls through to the native id.
 */
const titleOf = ({ name, nativeId }: InventoryNatGateway) => name || nativeId;

/**
 * `networkType` and `vpcId` in `hidden` repeat column ids declared below, so renaming one means
 * changing both places.
 */
export const InventoryNatTable = productTable('nat', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'nat',
    headerKey: 'nat.col.nat',
    title: titleOf,
    // The native id goes underneath only when a name is the title; otherwise the title already is
    // that id and it would appear twice.
    sub: row => (row.name ? row.nativeId : undefined),
    size: 150,
    maxWidth: 190,
  },
  hidden: ['tags', 'networkType', 'vpcId', 'nativeType'],
  Detail: NatDetailPanel,
  compact: row => ({ facts: [row.natType || '—'], isOn: isOn(row) }),
  columns: ({ t, optionsOf, shared }) => {
    const column = tableColumns<InventoryNatGateway>();
    return [
      shared.account,
      shared.regionName,
      column.accessor(row => row.natType, {
        id: 'natType',
        size: 70,
        header: t('nat.col.natType'),
        enableSorting: false,
        meta: filterMeta(optionsOf('natType')),
        // `||` treats an empty type like an absent one, so neither leaves a blank cell.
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
        // The visible id is cut at 130 pixels, so the full value is repeated in `title`.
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
        // Both zero and a missing count display 0 in orange; 3 stays in the normal colour.
        cell: ({ row: { original: row } }) => (
          <span className={cn(!row.boundEipNum && 'font-medium text-orange')}>{row.boundEipNum ?? 0}</span>
        ),
      }),
      factColumn<InventoryNatGateway>({
        id: 'natThroughput',
        header: t('nat.col.throughput'),
        // The optional chain allows rows without metrics. A peak of 2,500,000 reads 2.50 Mbps.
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
        // Peaks are rounded before formatting, so 1234.6 is formatted as 1235.
        text: ({ metrics }) => peakFact(metrics?.['connActive'], max => numberText(Math.round(max))),
        align: 'right',
        sortable: true,
      }),
      shared.status,
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  },
});
