/*
 * Defines the table of servers by handing `productTable` its columns, the compact form of a row,
 * the detail panel and the styling of stopped servers. Columns common to the products come in as
 * `shared` and are placed among the server's own, some with a changed cell, size or filter.
 * Whether a server runs is decided by `isOn` alone, so badge, row colour and compact form can't
 * disagree. Load figures go through `p95Of`, which gives the columns the value they sort by.
 */
import type { InventoryServer } from '#common/inventoryRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { TwoLines } from '#page/components/table/TwoLines.tsx';
import { productTable } from '../table/productTable.tsx';
import { factColumn } from '../table/factColumn.tsx';
import { filterMeta } from '../table/filterOptions.ts';
import { ServerLoadCell } from './ServerLoadCell.tsx';
import { ServerDetailPanel } from './ServerDetailPanel.tsx';
import { FLAG_META } from './serverFlags.ts';

/**
 * A server whose state is unknown counts as stopped. This and `titleOf` must stand above the
 * table, which reads them as the module loads; `sizesOf` can stand below, being a hoisted
 * function.
 */
const isOn = ({ active }: InventoryServer) => active === true;
/**
 * An empty alias falls back to the id as well.
 */
const titleOf = ({ alias, resourceId }: InventoryServer) => alias || resourceId;

/**
 * The average stands in where there is no 95th percentile: a p95 of 0 is kept, since `??` passes
 * over null and undefined alone. A metric that isn't marked available gives undefined, even if it
 * holds numbers.
 */
const p95Of = (row: InventoryServer, metric: string) => {
  const figure = row.metrics?.[metric];
  return figure?.available ? (figure.p95 ?? figure.avg) : undefined;
};

/** Tinted all over, also where cells cover those that pass under them. */
const STOPPED =
  '[--ground:color-mix(in_srgb,rgb(var(--foreground))_3%,rgb(var(--card)))] bg-(--ground) text-muted-foreground';

/**
 * The ids under `hidden` are those of columns below, either the server's own or taken from
 * `shared`.
 */
export const InventoryServerTable = productTable('server', {
  flags: FLAG_META,
  isOn,
  name: {
    id: 'alias',
    headerKey: 'server.col.resource',
    title: titleOf,
    // Without an alias the id is already the title, so it isn't repeated underneath.
    sub: row => (row.alias ? row.resourceId : undefined),
    size: 140,
    maxWidth: 240,
  },
  hidden: [
    'tags',
    'provider',
    'nativeType',
    'os',
    'diskUtil',
    'netOutKbps',
    'chargeType',
    'group',
    'totalDiskGB',
    'publicIp',
  ],
  minWidth: 1100,
  rowClassName: row => (isOn(row) ? undefined : STOPPED),
  Detail: ServerDetailPanel,
  // The status is the provider's own word if there is one, else the translated running or stopped;
  // `isOn` still decides whether the row is dimmed.
  compact: (row, t) => ({
    facts: [`${row.cpuCores ?? 0}C/${row.memGB ?? 0}GB`],
    isOn: isOn(row),
    status: row.status || t(isOn(row) ? 'server.stat.running' : 'server.flag.stopped'),
    dimmed: !isOn(row),
  }),
  columns: ({ t, optionsOf, shared }) => {
    const column = tableColumns<InventoryServer>();
    // Builds a load column. `id` is both the column's id and the key of the metric, so they have
    // to be the same word.
    const used = (id: string, header: string, dir: 'low' | 'high') =>
      column.accessor(row => p95Of(row, id), {
        id,
        size: 115,
        header,
        // Gets the whole figure, not the accessor's number, so the cell can tell more than the
        // value that is sorted by.
        cell: ({ row }) => <ServerLoadCell util={row.original.metrics?.[id]} dir={dir} />,
      });
    return [
      shared.account,
      column.accessor(row => row.provider, {
        id: 'provider',
        size: 130,
        header: t('server.col.provider'),
        enableSorting: false,
        cell: ({ row: { original: row } }) => (
          <span className="flex items-center gap-2">
            <ProviderLogo type={row.provider} size="xs" />
            {row.provider}
          </span>
        ),
      }),
      shared.regionName,
      shared.nativeType,
      column.accessor(row => row.instanceTypeCode, {
        id: 'spec',
        size: 170,
        header: t('server.col.spec'),
        enableSorting: false,
        meta: filterMeta(optionsOf('type')),
        // The sizes stand above the type code, but sorting is off and the filter works on the
        // code, which is the accessor's value.
        cell: ({ row: { original: row } }) => (
          <TwoLines first={sizesOf(row, t('server.col.cores'))} second={row.instanceTypeCode || '—'} />
        ),
      }),
      { ...factColumn<InventoryServer>({ id: 'os', header: t('server.col.os'), text: row => row.os }), size: 170 },
      {
        ...shared.status,
        // Stands after the spread so that it replaces the shared cell. The badge shows the two
        // plain states, and the provider's word is kept in the tooltip.
        cell: ({ row: { original: row } }: { row: { original: InventoryServer } }) => (
          <Badge variant={isOn(row) ? 'success' : 'secondary'} title={row.status}>
            <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-current" />
            {isOn(row) ? t('server.stat.running') : t('server.flag.stopped')}
          </Badge>
        ),
      },
      used('cpuUtil', t('server.col.cpuP95'), 'low'),
      used('memUtil', t('server.col.memP95'), 'high'),
      used('diskUtil', t('server.col.diskP95'), 'high'),
      factColumn<InventoryServer>({
        id: 'netOutKbps',
        header: t('server.col.netOut'),
        // A rate of 0 becomes the text "0" and isn't lost, while an unmeasured one stays
        // undefined.
        text: row => p95Of(row, 'netOutKbps')?.toString(),
        align: 'right',
        sortable: true,
      }),
      // Two of them side by side.
      { ...shared.flags, size: 216 },
      shared.tags,
      { ...shared.chargeType, meta: filterMeta(optionsOf('charge')) },
      factColumn<InventoryServer>({
        id: 'group',
        header: t('server.col.group'),
        // The id steps in for a group without a name.
        text: row => row.groupName || row.groupId,
      }),
      column.accessor(row => row.totalDiskGB, {
        id: 'totalDiskGB',
        size: 130,
        header: t('server.col.storage'),
        // Total first, then its split: 140 in all could read as 40 for the system and 100 for
        // data. The three are separate fields and aren't added up here.
        cell: ({ row: { original: row } }) => (
          <TwoLines
            first={`${row.totalDiskGB ?? 0} GB`}
            second={`${t('server.col.diskSys')} ${row.systemDiskGB ?? 0} · ${t('server.col.diskData')} ${row.dataDiskGB ?? 0}`}
          />
        ),
      }),
      factColumn<InventoryServer>({ id: 'publicIp', header: t('server.col.publicIp'), text: row => row.publicIp }),
      shared.monthPayment,
    ];
  },
});

/** "4C · 8GB · 100G · 5Mbps", without what there isn't. */
function sizesOf({ cpuCores = 0, memGB = 0, totalDiskGB, bandwidthOutMbps }: InventoryServer, cores: string): string {
  // Cores and memory are given even when they are 0, so the text is never empty.
  const sizes = [`${cpuCores}${cores}`, `${memGB}GB`];
  // Absent and 0 are both skipped: 4 cores, 8 GB and a 100 GB disk without bandwidth give "4C ·
  // 8GB · 100G" when `cores` is "C".
  if (totalDiskGB) sizes.push(`${totalDiskGB}G`);
  if (bandwidthOutMbps) sizes.push(`${bandwidthOutMbps}Mbps`);
  return sizes.join(' · ');
}
