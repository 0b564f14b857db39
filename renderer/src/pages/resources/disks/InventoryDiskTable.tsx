/*
 * Configures the shared product table for disks. The helpers on top decide whether a disk is on
 * and what it is called, and productTable receives them with the flags, the detail panel and the
 * columns. The columns callback mixes shared columns with those that read fields of a disk.
 */
import type { InventoryDisk } from '#common/inventoryRecords.ts';
import { numberText } from '#common/numberText.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { DiskDetailPanel } from './DiskDetailPanel.tsx';
import { FLAG_META } from './diskFlags.ts';

/**
 * An empty attachedTo counts as unattached, just like a missing one.
 */
const isOn = ({ attachedTo }: InventoryDisk) => Boolean(attachedTo);
const titleOf = ({ name, nativeId }: InventoryDisk) => name || nativeId;

export const InventoryDiskTable = productTable('disk', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'disk',
    headerKey: 'disk.col.disk',
    title: titleOf,
    // The title already falls back on nativeId, so a disk without a name gets no second line that
    // would repeat it.
    sub: row => (row.name ? row.nativeId : undefined),
    size: 160,
  },
  hidden: ['tags', 'nativeType', 'group', 'category'],
  Detail: DiskDetailPanel,
  // A disk of unknown size reads "0 GB" here, as it does in the spec column.
  compact: row => ({ facts: [`${row.sizeGB ?? 0} GB`] }),
  columns: ({ t, shared }) => {
    const column = tableColumns<InventoryDisk>();
    return [
      shared.account,
      shared.regionName,
      shared.nativeType,
      factColumn<InventoryDisk>({
        id: 'group',
        header: t('disk.col.group'),
        // An empty group name also falls through to the group's id, which ?? would not do.
        text: row => row.groupName || row.groupId,
        maxWidth: 130,
      }),
      factColumn<InventoryDisk>({ id: 'category', header: t('disk.col.diskType'), text: row => row.category }),
      column.accessor(row => row.sizeGB, {
        id: 'spec',
        size: 120,
        header: t('disk.col.spec'),
        // The accessor hands over the bare size, and the cell builds both lines from the whole
        // row. IOPS of 0 shows the dash, the same as a missing figure.
        cell: ({ row: { original: row } }) => (
          <TwoLines first={`${row.sizeGB ?? 0} GB`} second={`IOPS ${row.iops ? numberText(row.iops) : '—'}`} />
        ),
      }),
      column.accessor(row => row.attachedTo, {
        id: 'mount',
        size: 140,
        header: t('disk.col.mount'),
        enableSorting: false,
        // The text is cut at 150 pixels, so the title attribute carries it in full.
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
  },
});
