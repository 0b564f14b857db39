import type {
  DistributionEntry,
  InventoryDetail,
  InventoryProduct,
  InventoryResource,
  InventoryRows,
  InventoryStats,
} from '#common/inventoryRecords.ts';
import { invalid } from '../router.ts';
import { randomFrom } from '../sample/random.ts';
import type { BilledResource } from './billedResources.ts';

type Cell = string | number | string[];

/** What the bills don't know of a resource. */
type Described<Row extends InventoryResource> = Partial<InventoryResource> &
  Omit<Row, Exclude<keyof InventoryResource, 'flags' | 'metrics'>>;

/** A metric that can be charted. Servers and databases offer theirs by short names, the others in a list with labels. */
export type Trend = {
  id: string;
  /** Its figure in the row's `metrics`. */
  metric: string;
  unit: string;
  name?: string;
  label?: string;
};

export type Product<Key extends InventoryProduct> = {
  key: Key;
  /** In the paths of its calls. */
  path: string;
  /** In the answer of its list. */
  field: string;
  /** In the summary. */
  category: string;
  /** The services whose resources belong to it. */
  services: readonly string[];
  /** Where they aren't resources of these services as their bills have them. */
  resources?: (all: readonly BilledResource[]) => BilledResource[];
  /** Says the same each time: `random` begins anew with every resource. */
  describe: (resource: BilledResource, random: () => number) => Described<InventoryRows[Key]>;
  /** What the list can be sorted and filtered by, beside the columns that all products have. */
  columns?: Record<string, (row: InventoryRows[Key]) => Cell | undefined>;
  /** Beside the counts, the cost and the distribution by region and account. */
  stats: (rows: readonly InventoryRows[Key][], all: readonly BilledResource[]) => Partial<InventoryStats>;
  /** Beside the cost and what can be charted. */
  detail?: (row: InventoryRows[Key], resource: BilledResource) => Partial<InventoryDetail>;
  trends?: readonly Trend[];
};

export type Found<Key extends InventoryProduct> = { row: InventoryRows[Key]; resource: BilledResource };

/** The product's resources among all that run. */
export function resourcesIn<Key extends InventoryProduct>(
  product: Product<Key>,
  all: readonly BilledResource[],
): Found<Key>[] {
  const resources = product.resources?.(all) ?? all.filter(({ item }) => product.services.includes(item.serviceCode));
  return resources.map(resource => {
    const { account, item, payment } = resource;
    const common: InventoryResource = {
      id: item.mrn,
      mrn: item.mrn,
      provider: account.data.type,
      accountId: account.id,
      accountName: account.data.name,
      regionName: item.regionName,
      regionCode: item.regionCode,
      nativeType: item.resourceTypeCode,
      groupId: item.subAccount,
      groupName: item.subAccount,
      status: 'Running',
      active: true,
      chargeType: item.subscription ? 'Subscription' : 'PayAsYouGo',
      tags: Object.entries(item.tags).map(([key, value]) => ({ key, value })),
      monthPayment: payment,
      currency: account.data.currency,
    };
    const own = product.describe(resource, randomFrom(item.mrn));
    return { row: { ...common, ...own } as InventoryRows[Key], resource };
  });
}

const commonColumns: Record<string, (row: InventoryResource) => Cell | undefined> = {
  account: row => row.accountName,
  provider: row => row.provider,
  region: row => row.regionName,
  regionName: row => row.regionName,
  nativeType: row => row.nativeType,
  group: row => row.groupName,
  status: row => row.status,
  chargeType: row => row.chargeType,
  tags: row => (row.tags ?? []).map(({ key, value }) => `${key}:${value}`),
  flags: row => row.flags ?? [],
  monthPayment: row => row.monthPayment ?? undefined,
};

/** Reads a column that a request names; a name that isn't one is refused. */
export function columnOf<Key extends InventoryProduct>(
  product: Product<Key>,
  name: string,
): (row: InventoryRows[Key]) => Cell {
  const own = product.columns && Object.hasOwn(product.columns, name) ? product.columns[name] : undefined;
  const column = own ?? (Object.hasOwn(commonColumns, name) ? commonColumns[name] : undefined);
  if (!column) throw invalid(`Unknown column "${name}"`);
  return row => column(row) ?? '';
}

/** How many rows have each value, the most frequent first. */
export function distribution<Row>(
  rows: readonly Row[],
  valueOf: (row: Row) => string | undefined,
): DistributionEntry[] {
  return [...Map.groupBy(rows, row => valueOf(row) ?? '')]
    .flatMap(([label, group]) => (label ? [{ label, value: group.length }] : []))
    .sort((one, other) => other.value - one.value);
}

export const flagged = (rows: readonly InventoryResource[], flag: string): number =>
  rows.filter(({ flags }) => flags?.includes(flag)).length;

export const sumBy = <Row>(rows: readonly Row[], valueOf: (row: Row) => number | undefined): number =>
  rows.reduce((sum, row) => sum + (valueOf(row) ?? 0), 0);
