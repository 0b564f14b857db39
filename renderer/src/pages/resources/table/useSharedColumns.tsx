/*
 * Builds the column definitions that product tables pick from, each with its header, width, filter
 * choices and cell. Choices come from three places: the product's statistics, the flags handed in,
 * and the tags of the rows on the page. The column ids are more than keys here: useProductList
 * sends the id of a sorted or filtered column with its request, so renaming one changes what the
 * engine is asked.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { InventoryProduct, InventoryRows } from '#common/inventoryRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import type { FlagMeta } from '../cells/flags.ts';
import { FlagsCell } from '../cells/FlagsCell.tsx';
import { NoFact } from '../cells/NoFact.tsx';
import { RegionCell } from '../cells/RegionCell.tsx';
import { StatusCell } from '../cells/StatusCell.tsx';
import { TagsCell } from '../cells/TagsCell.tsx';
import { filterMeta, tagOptions, useDistributionOptions } from './filterOptions.ts';
import { MonthPayment } from './MonthPayment.tsx';

/** What counts most stays where a table is too wide for its place. */
const inSight = 'sticky bg-(--ground) in-data-wide:border-l in-data-wide:border-l-border';
/**
 * Both stick to the right edge and need a background of their own, or the cells that scroll
 * beneath would show through. The second is offset by --last-column, so the two stand side by side
 * only if that variable holds the width of the last column.
 */
const [last, beforeLast] = [cn(inSight, 'right-0'), cn(inSight, 'right-(--last-column)')];

interface SharedColumnOptions<Row> {
  /** Of the page that is shown: its tags can be filtered by. */
  rows: readonly Row[];
  flags: FlagMeta;
  /** Both must keep their identity between renders. */
  isOn: (row: Row) => boolean;
}

/** The columns that the products have in common, by their ids; each table puts them into its own order. */
export function useSharedColumns<Product extends InventoryProduct>(
  product: Product,
  { rows, flags, isOn }: SharedColumnOptions<InventoryRows[Product]>,
) {
  const { t } = useTranslation('resource');
  // A dimension isn't always named like its column: regionName takes its choices from region.
  // Until the statistics arrive the lists are empty, and filterMeta then gives these columns no
  // filter.
  const optionsOf = useDistributionOptions(product);
  // Rows tagged env:prod, env:dev and env:prod give the two choices env:dev and env:prod. Another
  // page can bring other choices.
  const tags = useMemo(() => tagOptions(rows), [rows]);
  // The same definitions are handed out until one of the five dependencies changes. The rows count
  // only through the tags. An isOn written inline by the caller would be new on each render and
  // rebuild all the columns each time.
  return useMemo(() => {
    const column = tableColumns<InventoryRows[Product]>();
    // Only status and monthPayment can be sorted by; the others switch it off.
    return {
      account: column.accessor(row => row.accountName, {
        id: 'account',
        size: 190,
        header: t('server.col.account'),
        enableSorting: false,
        meta: filterMeta(optionsOf('account')),
        cell: ({ row: { original: row } }) => (
          <Identity
            mark={<ProviderLogo type={row.provider} size="xs" />}
            name={row.accountName}
            id={row.accountId}
            className="max-w-45"
          />
        ),
      }),
      regionName: column.accessor(row => row.regionName, {
        id: 'regionName',
        size: 140,
        header: t('server.col.region'),
        enableSorting: false,
        meta: filterMeta(optionsOf('region')),
        cell: ({ row: { original: row } }) => (
          <RegionCell regionName={row.regionName} regionCode={row.regionCode} zone={row.zone} />
        ),
      }),
      nativeType: column.accessor(row => row.nativeType, {
        id: 'nativeType',
        size: 120,
        header: t('server.col.nativeType'),
        enableSorting: false,
        cell: ({ row }) =>
          row.original.nativeType ? (
            <span className="font-mono text-[11px]">{row.original.nativeType}</span>
          ) : (
            <NoFact />
          ),
      }),
      chargeType: column.accessor(row => row.chargeType, {
        id: 'chargeType',
        size: 112,
        header: t('server.col.chargeType'),
        enableSorting: false,
        cell: ({ row }) => row.original.chargeType || <NoFact />,
      }),
      status: column.accessor(row => row.status, {
        id: 'status',
        size: 100,
        header: t('server.col.status'),
        meta: filterMeta(optionsOf('status')),
        // The product's own isOn decides whether the state counts as on, not the status text.
        cell: ({ row }) => <StatusCell status={row.original.status} isOn={isOn(row.original)} />,
      }),
      flags: column.accessor(row => row.flags, {
        id: 'flags',
        size: 130,
        header: t('server.col.flags'),
        enableSorting: false,
        meta: {
          ...filterMeta(Object.entries(flags).map(([value, { labelKey }]) => ({ value, label: t(labelKey) }))),
          headerClassName: beforeLast,
          cellClassName: beforeLast,
        },
        // The status says already that it is stopped.
        cell: ({ row }) => <FlagsCell flags={row.original.flags?.filter(flag => flag !== 'stopped')} meta={flags} />,
      }),
      tags: column.accessor(row => row.tags, {
        id: 'tags',
        size: 150,
        header: t('server.col.tags'),
        enableSorting: false,
        meta: filterMeta(tags),
        cell: ({ row }) => <TagsCell tags={row.original.tags} />,
      }),
      monthPayment: column.accessor(row => row.monthPayment, {
        id: 'monthPayment',
        size: 110,
        header: t('server.col.payment'),
        meta: { align: 'right', headerClassName: last, cellClassName: last },
        cell: ({ row }) => <MonthPayment row={row.original} />,
      }),
    };
  }, [t, optionsOf, tags, flags, isOn]);
}
