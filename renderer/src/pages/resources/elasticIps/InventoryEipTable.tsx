/*
 * Configures the shared product table for EIPs. Small helpers derive the title, the on state and
 * the bandwidth text from a row, and both the full columns and the compact form build on them.
 * Metrics come from the row itself, so a cell has to cope with a row that has none.
 */
import type { InventoryElasticIp } from '#common/inventoryRecords.ts';
import { fmtBits } from '#common/resourceUnits.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { isAvailable } from '../cells/isAvailable.ts';
import { PctCell } from '../cells/PctCell.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { peakFact } from '../table/peakFact.ts';
import { EipDetailPanel } from './EipDetailPanel.tsx';
import { FLAG_META } from './eipFlags.ts';

/** Attached, or there to be. */
const isOn = ({ status, attachedTo }: InventoryElasticIp) => Boolean(attachedTo) || isAvailable(status);
/**
 * The address itself comes first; the name and then nativeId stand in when it is missing or empty.
 */
const titleOf = ({ publicIp, name, nativeId }: InventoryElasticIp) => publicIp || name || nativeId;
/**
 * A bandwidth of 0 gives undefined, just like a missing one, while 5 gives "5 Mbps". The callers
 * decide what to show instead: the compact form puts a dash.
 */
const bandwidthOf = ({ bandwidthMbps }: InventoryElasticIp) => (bandwidthMbps ? `${bandwidthMbps} Mbps` : undefined);

export const InventoryEipTable = productTable('eip', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'eip',
    headerKey: 'eip.col.eip',
    title: titleOf,
    // Without a public address the title is already the name, or nativeId if that is missing too,
    // so the name is not repeated below it.
    sub: row => (row.publicIp ? row.name : undefined),
    size: 150,
    maxWidth: 170,
  },
  hidden: ['tags', 'nativeType', 'group', 'attachedTo'],
  Detail: EipDetailPanel,
  // Passes the on state explicitly, by the same rule as the table's own isOn.
  compact: row => ({ facts: [bandwidthOf(row) ?? '—'], isOn: isOn(row) }),
  columns: ({ t, shared }) => {
    const column = tableColumns<InventoryElasticIp>();
    return [
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryElasticIp>({
        id: 'group',
        header: t('eip.col.group'),
        // The id stands in for a group name that is missing or empty.
        text: row => row.groupName || row.groupId,
        maxWidth: 130,
      }),
      column.accessor(row => row.attachedTo, {
        id: 'attachedTo',
        size: 120,
        header: t('eip.col.attachedTo'),
        enableSorting: false,
        // Here only attachedTo counts, whereas isOn also looks at the status. An unattached
        // address that is available is therefore on and still gets the idle text in this cell.
        cell: ({ row: { original: row } }) =>
          row.attachedTo ? (
            <span className="block max-w-[150px] truncate" title={row.attachedTo}>
              {row.attachedTo}
            </span>
          ) : (
            <span className="text-orange">{t('eip.flag.idleEip')}</span>
          ),
      }),
      shared.chargeType,
      factColumn<InventoryElasticIp>({
        id: 'bandwidth',
        header: t('eip.col.bandwidth'),
        text: bandwidthOf,
        align: 'right',
        sortable: true,
      }),
      column.display({
        id: 'eipBwUtil',
        size: 110,
        header: t('eip.col.bwUtil'),
        // Both steps are optional, so without metrics PctCell gets undefined as its util.
        cell: ({ row }) => <PctCell util={row.original.metrics?.['outRatePct']} />,
      }),
      factColumn<InventoryElasticIp>({
        id: 'eipOutPeak',
        header: t('eip.col.outPeak'),
        // Reads the same outBits metric, with the same formatter, as the peak tile in the detail
        // panel.
        text: ({ metrics }) => peakFact(metrics?.['outBits'], fmtBits),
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
