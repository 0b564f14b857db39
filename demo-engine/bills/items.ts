import type { BillIncludes, DimensionFilter, GroupKey } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { listRecords } from '../records.ts';
import { invalid } from '../router.ts';
import { sql } from '../sql.ts';

/** Something that an account is charged for, with all that bills can be grouped and filtered by. */
export type Item = {
  id: number;
  account: number;
  serviceCode: string;
  serviceName: string;
  regionCode: string;
  regionName: string;
  resourceId: string;
  resourceName: string;
  resourceTypeCode: string;
  resourceTypeName: string;
  mrn: string;
  objectKind: 'resource' | 'commitment' | 'cost_group';
  chargeCode: string;
  chargeName: string;
  unit: string;
  orderType: string;
  subscription: boolean;
  subAccount: string;
  project: string;
  tags: Record<string, string>;
  /** The value of each virtual tag, by the tag's name; filled for the tags that a request names. */
  virtualTags: Record<string, string>;
  leads: boolean;
  cadence: 'day' | 'month' | 'once';
  billDay: number;
  firstDay: string;
  lastDay: string;
};

/** The group of everything that has no value of a tag. */
export const unassigned = 'N/A';

type Dimension = (item: Item) => GroupKey;

const named = (key: string, name: string): GroupKey => ({ key, desc: name === key ? '' : name });
const plain = (value: string): GroupKey => ({ key: value, desc: '' });
const subAccount: Dimension = item => plain(item.subAccount);
const project: Dimension = item => plain(item.project);
const chargeItem: Dimension = item => named(item.chargeCode, item.chargeName);
const payMode: Dimension = item => plain(item.subscription ? 'Subscription' : 'PayAsYouGo');
const resource: Dimension = item => named(item.resourceId, item.resourceName);

/** The dimensions that a request may name. Providers call the same thing differently. */
const dimensions: Record<string, Dimension> = {
  total: () => ({ key: 'total', desc: '' }),
  // Known to people by its name, unlike the others.
  service: item => named(item.serviceName, item.serviceCode),
  region: item => named(item.regionCode, item.regionName),
  resourceType: item => named(item.resourceTypeCode, item.resourceTypeName),
  chargeType: item => plain(item.orderType),
  account: subAccount,
  owner: subAccount,
  owner_id: subAccount,
  subscription: subAccount,
  compartment: subAccount,
  project,
  project_id: project,
  project_name: project,
  resourceGroup: project,
  costUnit: project,
  cost_unit: project,
  app: project,
  product: project,
  domain: resource,
  resource,
  sku: chargeItem,
  lineItem: chargeItem,
  productDetail: chargeItem,
  pay_mode: payMode,
  subscription_type: payMode,
  mrn: item => named(item.mrn, item.resourceName),
};

/**
 * Marks which lines count their resource, so that it counts in every group where it has a line. A resource has one
 * leading line, which counts it in its own group. In a group without that line, or where the filters left it out, the
 * resource's other lines count it.
 */
export function countedInGroups(items: readonly Item[], groupBy: string): Item[] {
  const dimension = dimensionOf(groupBy);
  const placeOf = (item: Item) => `${dimension(item).key}\n${item.mrn}`;
  const led = new Set(items.filter(item => item.leads).map(placeOf));
  return items.map(item => (item.leads || led.has(placeOf(item)) ? item : { ...item, leads: true }));
}

/** The dimension by which a request groups, sorts or filters; a name that isn't one is refused. */
export function dimensionOf(name: string): Dimension {
  if (name.startsWith('tag::')) {
    const tag = name.slice('tag::'.length);
    return item => plain(valueOf(item.tags, tag));
  }
  if (name.startsWith('vtag::')) {
    const tag = name.slice('vtag::'.length);
    return item => plain(valueOf(item.virtualTags, tag));
  }
  if (!Object.hasOwn(dimensions, name)) throw invalid(`Unknown dimension "${name}"`);
  return dimensions[name]!;
}

const valueOf = (tags: Record<string, string>, tag: string) => (Object.hasOwn(tags, tag) ? tags[tag]! : unassigned);

/** Whether an item passes all filters of a request. A tag without values that the request groups by narrows nothing. */
export function filterOf(includes: Partial<BillIncludes> | undefined, groupBy = ''): (item: Item) => boolean {
  const tag = includes?.tag?.key ? { key: `tag::${includes.tag.key}`, values: includes.tag.values ?? [] } : null;
  const filters = [
    ...(includes?.dimensions ?? []).map(dimensionFilter),
    ...(tag && (tag.values.length > 0 || tag.key !== groupBy) ? [dimensionFilter(tag)] : []),
  ];
  return item => filters.every(passes => passes(item));
}

function dimensionFilter({ key, values }: DimensionFilter): (item: Item) => boolean {
  const dimension = dimensionOf(key);
  if (values?.length) {
    // An empty value means the same as the unassigned one.
    const wanted = new Set(values.map(value => value || unassigned));
    return item => wanted.has(dimension(item).key || unassigned);
  }
  // Without values a virtual tag is only switched on; everything else must have any value.
  if (key.startsWith('vtag::')) return () => true;
  return item => ![unassigned, ''].includes(dimension(item).key);
}

/** Every dimension name that a request mentions. */
export function namesIn(groupBy: string, includes: Partial<BillIncludes> | undefined): string[] {
  return [groupBy, ...(includes?.dimensions ?? []).map(filter => filter.key)];
}

/** Reads what the accounts are charged for, with the virtual tags among the given dimension names. */
export async function itemsOf(
  queries: Queries,
  accounts: readonly number[],
  names: readonly string[] = [],
): Promise<Item[]> {
  const [lists, virtualTags] = await Promise.all([
    Promise.all(accounts.map(account => accountItems(queries, account))),
    virtualTagValues(queries, accounts, names),
  ]);
  const items = lists.flat();
  return virtualTags.size === 0 ? items : items.map(item => ({ ...item, virtualTags: virtualTags.get(item.id) ?? {} }));
}

const known = new Map<number, { version: string; items: Promise<Item[]> }>();

/** An item never changes once it is there, so that only accounts with new or removed ones are read again. */
async function accountItems(queries: Queries, account: number): Promise<Item[]> {
  const row = await queries.row<{ version: string }>(sql`
    select concat(count(*), '/', max(id)) as version from items where account = ${account}`);
  const { version } = row!;
  const last = known.get(account);
  if (last?.version === version) return last.items;
  const items = queries.rows<Item>(sql`
    select id, account, service_code as "serviceCode", service_name as "serviceName", region_code as "regionCode",
      region_name as "regionName", resource_id as "resourceId", resource_name as "resourceName",
      resource_type_code as "resourceTypeCode", resource_type_name as "resourceTypeName", mrn, object_kind as "objectKind",
      charge_code as "chargeCode", charge_name as "chargeName", unit, order_type as "orderType", subscription,
      sub_account as "subAccount", project, tags, '{}'::jsonb as "virtualTags", leads, cadence, bill_day as "billDay",
      first_day as "firstDay", last_day as "lastDay"
    from items where account = ${account} order by id`);
  known.set(account, { version, items });
  items.catch(() => known.delete(account));
  return items;
}

/** Of all values that a virtual tag has given to an item, the one that bills go by now. */
export const inForce = sql`now() >= tagged_items.since and now() < tagged_items.until`;

async function virtualTagValues(
  queries: Queries,
  accounts: readonly number[],
  names: readonly string[],
): Promise<Map<number, Record<string, string>>> {
  const values = new Map<number, Record<string, string>>();
  const wanted = new Set(names.filter(name => name.startsWith('vtag::')).map(name => name.slice('vtag::'.length)));
  if (wanted.size === 0) return values;
  const tags = (await listRecords(queries, 'vtag')).filter(tag => wanted.has(tag.data.key));
  const keys = new Map(tags.map(tag => [tag.id, tag.data.key]));
  const valueNames = new Map(tags.flatMap(tag => tag.data.values.map(value => [value.id, value.value] as const)));
  const assignments = await queries.rows<{ item: number; keyId: string; valueId: string }>(sql`
    select item, key_id as "keyId", value_id as "valueId" from tagged_items join items on items.id = item
    where key_id = any(${[...keys.keys()]}) and account = any(${accounts}) and ${inForce}`);
  for (const { item, keyId, valueId } of assignments) {
    const value = valueNames.get(valueId);
    if (value === undefined) continue;
    const known = values.get(item);
    if (known) known[keys.get(keyId)!] = value;
    else values.set(item, { [keys.get(keyId)!]: value });
  }
  return values;
}
