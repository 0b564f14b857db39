/*
 * Builds the bucket list by handing productTable a description of how a bucket is named, filtered,
 * summarised and opened. Most cells are drawn from the original record, while the accessors supply
 * the values the table itself works with, so the two can differ for a missing figure. Traffic and
 * request sums go through bucketFigures, which OssDetailPanel uses too, so the list and the opened
 * bucket word them alike.
 */
import type { InventoryBucket } from '#common/inventoryRecords.ts';
import { fmtBytes } from '#common/resourceUnits.ts';
import { numberText } from '#common/numberText.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { NoFact } from '../cells/NoFact.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { filterMeta, textOptions } from '../table/filterOptions.ts';
import { isPublic, sumBytes, sumCount } from './bucketFigures.ts';
import { FLAG_META } from './bucketFlags.ts';
import { OssDetailPanel } from './OssDetailPanel.tsx';

/**
 * The record is not consulted: a bucket counts as on whatever its fields say.
 */
const isOn = () => true;
/**
 * An empty name falls back to the id just as a missing one does.
 */
const titleOf = ({ name, nativeId }: InventoryBucket) => name || nativeId;

export const InventoryOssTable = productTable('oss', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'bucket',
    headerKey: 'oss.col.bucket',
    title: titleOf,
    // The region code steps in when the name is missing or empty; the compact form below repeats
    // this rule.
    sub: row => row.regionName || row.regionCode,
    size: 170,
  },
  hidden: ['tags', 'redundancy'],
  Detail: OssDetailPanel,
  compact: row => ({ facts: [fmtBytes(row.storageBytes)], regionName: row.regionName || row.regionCode }),
  columns: ({ t, rows, optionsOf, shared }) => {
    // These choices come from the ACLs of the rows at hand, whereas the storage class choices come
    // from optionsOf.
    const acls = textOptions(rows.map(({ acl }) => acl));
    const column = tableColumns<InventoryBucket>();
    return [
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
        // Gets the raw figure, not the accessor's value, so fmtBytes can tell a missing size from
        // 0.
        cell: ({ row }) => fmtBytes(row.original.storageBytes),
      }),
      column.accessor(row => row.objectCount ?? 0, {
        id: 'objectCount',
        size: 110,
        header: t('oss.col.objects'),
        meta: { align: 'right' },
        // A missing count is written like a true 0 here.
        cell: ({ row }) => numberText(row.original.objectCount ?? 0),
      }),
      factColumn<InventoryBucket>({
        id: 'out',
        header: t('oss.col.out'),
        // Undefined when traffic isn't measured; a measured month without a sum counts as 0 bytes.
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
        // An ACL such as "public-read" turns orange because isPublic tests for the prefix
        // "public"; "private" keeps the normal colour.
        cell: ({ row: { original: row } }) =>
          row.acl ? <span className={isPublic(row) ? 'text-orange' : undefined}>{row.acl}</span> : <NoFact />,
      }),
      factColumn<InventoryBucket>({ id: 'redundancy', header: t('oss.col.redundancy'), text: row => row.redundancy }),
      shared.flags,
      shared.tags,
      shared.monthPayment,
    ];
  },
});
