/*
 * Stores the sample's virtual tags and sorts the charges of the workspace's accounts under their
 * values. Each tag becomes a record first; then each account that has virtual tags switched on is
 * given its key modes and handed to addGroups. There its bill items are gathered into units, each
 * unit goes to the value most of its items point to, and each value with units becomes a group
 * record. Once the groups of a key are stored, they are written into the account's bills. Tags and
 * groups are tied together by value ids made from positions in the table.
 */
import { itemsOf, type Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { addRecord, changeRecord, listRecords, type Stored, type VTagGroupRecord, workspace } from '../records.ts';
import { always, unitIdOf, writeIntoBills } from '../virtualTags/groups.ts';
import { isByDimension, mostFrequent } from '../virtualTags/units.ts';

/** Which values of which tag of the cloud make which value. */
const virtualTags: { id: string; key: string; tag: string; values: Record<string, string[]> }[] = [
  {
    id: 'vt-product',
    key: 'Product',
    tag: 'app',
    values: {
      'Online shop': ['storefront', 'checkout', 'search', 'recommendations'],
      'Mobile app': ['mobile-api'],
      'Data products': ['analytics'],
      Warehouses: ['warehouse'],
      'Internal tools': ['erp', 'workplace', 'support-desk'],
      Wholesale: [],
    },
  },
  { id: 'vt-environment', key: '环境', tag: 'env', values: { 生产: ['production'], 预发: ['staging'] } },
  {
    id: 'vt-business',
    key: '业务线',
    tag: 'team',
    values: {
      电商: ['web-shop', 'payments', 'mobile', 'marketing'],
      数据: ['data'],
      物流: ['logistics'],
      职能: ['finance', 'support'],
    },
  },
  {
    id: 'vt-owner',
    key: 'Owner',
    tag: 'team',
    values: {
      'Web shop': ['web-shop'],
      Payments: ['payments'],
      Mobile: ['mobile'],
      Marketing: ['marketing'],
      Data: ['data'],
      Logistics: ['logistics'],
      Finance: ['finance'],
      Support: ['support'],
      Platform: ['platform'],
    },
  },
];

/** Keys that an account is tagged by resource by resource. */
const byResource: Record<string, string[]> = {
  'acc-aws-shop': ['vt-environment', 'vt-owner'],
  'acc-azure-office': ['vt-product'],
};

/** These still go by the condition from which they were made. */
const byCondition = ['acc-gcp-data'];

/** What doesn't run smoothly, by key and account. */
const troubles: Record<string, Partial<VTagGroupRecord>> = {
  'vt-product acc-tencent-mini': { error: 'The bills of this account were being synced' },
  'vt-product acc-huawei-data': { stoppedAfter: 5 },
};

export async function addVirtualTags(queries: Queries): Promise<void> {
  for (const { id, key, values } of virtualTags) {
    const listed = Object.keys(values).map((value, index) => ({ id: valueId(id, index), value, desc: '' }));
    await addRecord(queries, 'vtag', { key, values: listed }, { id });
  }
  for (const stored of await listRecords(queries, 'account')) {
    // Everyone has tags of their own.
    if (stored.owner !== workspace || !stored.data.groups?.includes('vtag')) continue;
    // An account without an entry gets no modes and its record isn't changed, but its groups are
    // still made.
    const keys = byResource[stored.id] ?? [];
    const vtagKeyMode = Object.fromEntries(keys.map(id => [id, 'resource' as const]));
    // Other settings in ext are kept, while a vtagKeyMode already there is replaced as a whole,
    // not merged.
    const ext = { ...stored.data.ext, ...(keys.length > 0 && { vtagKeyMode }) };
    if (keys.length > 0) await changeRecord(queries, 'account', stored.id, { ext });
    // The account was read before the change, so the new ext has to be put into the copy by hand;
    // addGroups judges by the account it is given and doesn't read it again.
    await addGroups(queries, { ...stored, data: { ...stored.data, ext } });
  }
  // This group is spelled out because its account isn't gone through above. Index 0 must stay the
  // position of "Online shop" in the table, or the value id and the name would disagree.
  await addRecord(
    queries,
    'vtagGroup',
    {
      ...plain,
      keyId: 'vt-product',
      valId: valueId('vt-product', 0),
      name: 'Online shop',
      accountId: 'acc-aws-first-shop',
      accountName: 'First web shop (closed)',
      accountType: 'AWS',
      mrns: ['AmazonEC2 eu-west-1', 'AmazonRDS eu-west-1', 'AmazonS3 eu-west-1'],
      byDimList: true,
    },
    { id: 'vg-closed-shop' },
  );
}

/**
 * Positions count from 0 and ids from 1: the first value of vt-product is vt-product-1. Moving a
 * value in the table changes its id in the tag and in the groups alike.
 */
const valueId = (keyId: string, index: number) => `${keyId}-${index + 1}`;

/**
 * Spread first, so that whatever follows wins. The copy is shallow: groups that don't set includes
 * hold this very object.
 */
const plain = { includes: { dimensions: [] }, saved: false, error: '', stoppedAfter: null };

async function addGroups(queries: Queries, account: Stored<'account'>): Promise<void> {
  const items = await itemsOf(queries, [account.number]);
  for (const { id: keyId, tag, values } of virtualTags) {
    // Asked anew for each key, since one account can differ by key: acc-aws-shop goes by resource
    // for vt-owner but isn't listed so for vt-product. The units below depend on it.
    const byDimList = isByDimension(account, keyId);
    const units = Map.groupBy(items, unitIdOf(account, byDimList));
    // The first value that lists the item's tag wins: app "checkout" gives "Online shop". A
    // missing or unlisted tag gives '', as team "platform" does for vt-business.
    const valueOf = ({ tags }: Item) =>
      Object.keys(values).find(value => values[value]!.includes(tags[tag] ?? '')) ?? '';
    // A combination has the value of most that is in it, also where that is none.
    const byValue = Map.groupBy([...units], ([, list]) => mostFrequent(list.map(valueOf)));
    for (const [index, name] of Object.keys(values).entries()) {
      // Units filed under '' are never looked up here, as no value has that name, and so end up in
      // no group.
      const mrns = byValue.get(name)?.map(([unitId]) => unitId) ?? [];
      // "Wholesale" lists no tags, so it is a value of its tag but never gets a group.
      if (mrns.length === 0) continue;
      const conditional = byCondition.includes(account.id);
      const trouble = troubles[`${keyId} ${account.id}`];
      // The order of the spreads decides: a condition replaces the empty includes, and trouble
      // comes last to override error or stoppedAfter. For acc-gcp-data the units found only prove
      // that a group is due; it is stored with no mrns and, for 数据, the condition team = data.
      const group = {
        ...plain,
        keyId,
        valId: valueId(keyId, index),
        name,
        accountId: account.id,
        accountName: account.data.name,
        accountType: account.data.type,
        mrns: conditional ? [] : mrns,
        byDimList,
        ...(conditional && { includes: { dimensions: [], tag: { key: tag, values: values[name]! } } }),
        ...trouble,
      };
      const anHourAgo = new Date(Date.now() - 3_600_000).toISOString();
      await addRecord(queries, 'vtagGroup', group, {
        id: `vg-${keyId}-${index + 1}-${account.id}`,
        createdAt: anHourAgo,
      });
    }
    // Runs once for each key after all its groups are stored, also when none came about.
    await writeIntoBills(queries, account, keyId, always);
  }
}
