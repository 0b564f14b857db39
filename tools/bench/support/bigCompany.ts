// A company of the largest size for which everything has to stay pleasant, beside the sample company: at the scale 1 it has
// 300 accounts, 60,000 resources in one of them, 400 cost centres and 5,000 values of a virtual tag.
import { readEntry } from '#demo-engine/allocation/book.ts';
import { rowsOf } from '#demo-engine/allocation/editedRows.ts';
import { bindAccount, general, setShares } from '#demo-engine/allocation/rules.ts';
import { openDatabase, type Queries } from '#demo-engine/database.ts';
import { addMonths, lastDayOf, listMonths, localDay } from '#demo-engine/days.ts';
import { addRecord, findRecord, type Stored, workspace } from '#demo-engine/records.ts';
import { always, writeIntoBills } from '#demo-engine/virtualTags/groups.ts';
import { sampleAccounts } from '#demo-engine/sample/accounts.ts';
import { addItems, readItems, startPosting } from '#demo-engine/sample/charges.ts';
import { postUntilToday } from '#demo-engine/sample/fill.ts';
import type { BilledItem } from '#demo-engine/sample/items.ts';
import { readSettings } from '#demo-engine/settings.ts';
import type { TestPostgres } from '#demo-engine/testing/startPostgres.ts';

/**
 * The same names serve for the counts at full size and for the scaled ones that are handed to each
 * step.
 */
type Size = Record<
  'accounts' | 'resources' | 'regions' | 'centres' | 'apps' | 'values' | 'budgets' | 'reports' | 'panels',
  number
>;

/**
 * The accounts include those of the sample company but not the giant, which comes on top. The
 * resources are those of the giant alone.
 */
const whole: Size = {
  accounts: 300,
  resources: 60_000,
  regions: 25,
  centres: 400,
  apps: 3000,
  values: 5000,
  budgets: 200,
  reports: 300,
  panels: 40,
};

/**
 * Fixed ids let the steps refer to each other before everything exists: the giant's settings name
 * the tag key, which is only added several steps later.
 */
const giantId = 'big-giant';
const domainId = 'org-big';
const rulesetId = `rules-${domainId}`;
const keyId = 'big-vt';

/** Adds it to the sample company of a running engine. */
export async function addBigCompany({ port }: TestPostgres, scale: number): Promise<void> {
  const database = await openDatabase(readSettings({ RK_POSTGRES_0_ADDR: `127.0.0.1:${port}` }).database);
  const today = localDay(new Date());
  // The bills begin on the first day of the month thirteen months back: for a day in June 2026
  // that is 2025-05-01.
  await database.transaction(queries => addCompany(queries, today, `${addMonths(today.slice(0, 7), -13)}-01`, scale));
  // This works on the database itself and not on the transaction's queries, so it has to wait
  // until the transaction is over.
  await postUntilToday(database, today);
  await database.close();
}

async function addCompany(queries: Queries, today: string, since: string, scale: number): Promise<void> {
  // No count falls below one, so the divisions and remainders by these counts further down hold at
  // any scale. At 0.01, 300 accounts become 3, and 40 panels become 1 instead of 0.
  const size = Object.fromEntries(
    Object.entries(whole).map(([name, count]) => [name, Math.max(1, Math.round(count * scale))]),
  ) as Size;
  // The order matters: costs are divided among centres that exist by then, and the tag is written
  // into the bills of a giant that has been filled.
  const accounts = await addOrdinaryAccounts(queries, size, since, today);
  const giant = await addGiant(queries, size, since, today);
  await addCentres(queries, size);
  await divideCosts(queries, size, accounts.slice(0, 40), today);
  await addTag(queries, size, giant);
  // The giant stands first, so the first budget that targets an account by turn, the first report
  // and the first dashboard panels can't miss it at small scales.
  const ids = [giantId, ...accounts];
  await addBudgets(queries, size, ids, today.slice(0, 7));
  await addReports(queries, size, ids);
  await addDashboard(queries, size, ids);
}

/** Each is like one of the sample company, with a dozen services of one resource. */
async function addOrdinaryAccounts(queries: Queries, size: Size, since: string, today: string): Promise<string[]> {
  const templates = ['acc-aws-shop', 'acc-ali-china', 'acc-azure-office', 'acc-gcp-data', 'acc-tencent-mini'];
  const models = await Promise.all(
    templates.map(async id => {
      // The sample company must already be there, since a missing template ends the whole addition
      // here.
      const { data, number } = (await findRecord(queries, 'account', id))!;
      const byService = new Map<string, BilledItem>();
      for (const item of await readItems(queries, number)) {
        // Only the first daily item of each service is kept, so twelve items later mean twelve
        // services with one resource each.
        if (item.cadence === 'day' && !byService.has(item.service_code)) byService.set(item.service_code, item);
      }
      // The extra settings of the template are left out, so the copies start without them.
      return { data: { ...data, ext: {} }, items: [...byService.values()].slice(0, 12) };
    }),
  );
  const trades = ['Retail', 'Logistics', 'Banking', 'Labs', 'Media'];
  const ids: string[] = [];
  // The accounts of the sample company count towards the size. If the scale leaves no room for
  // more, the loop doesn't run and the list stays empty.
  for (let count = 1; count <= size.accounts - sampleAccounts.length; count++) {
    // Templates and trades both turn by five, so they go together: account 1 is "Logistics 001",
    // modelled on acc-ali-china, and so is account 6 as "Logistics 006".
    const { data, items } = models[count % models.length]!;
    const name = `${trades[count % trades.length]} ${String(count).padStart(3, '0')}`;
    const id = `big-acc-${count}`;
    const { number } = await addRecord(queries, 'account', { ...data, name }, { id });
    // The suffix keeps the resources of the copies apart. The cost factor runs from 1 to 17 and
    // then starts over, so account 16 is 17 times as dear as its template and account 17 costs the
    // same.
    const own = items.map(item => ({
      ...item,
      mrn: `${item.mrn}:${count}`,
      leads: true,
      seed: item.seed + count,
      cents: item.cents * (1 + (count % 17)),
    }));
    await addItems(queries, number, own);
    // Posting starts only after the account has its items.
    await startPosting(queries, number, since, today);
    ids.push(id);
  }
  return ids;
}

/**
 * Both the giant's items and the groups of the tag get their names from here. If the two differed,
 * the tag would match no resource.
 */
const giantMrn = (index: number) => `mrn:${giantId}:${index}`;

/** One account with very much in it. */
async function addGiant(queries: Queries, size: Size, since: string, today: string): Promise<Stored<'account'>> {
  const { data } = (await findRecord(queries, 'account', 'acc-aws-shop'))!;
  const ext = { ...data.ext, vtagKeyMode: { [keyId]: 'resource' as const } };
  const giant = await addRecord(queries, 'account', { ...data, name: 'Global platform', ext }, { id: giantId });
  const items = Array.from({ length: size.resources }, (_, index): BilledItem => {
    // Six of each 46 resources are servers and the other forty have a service each, which makes 41
    // services. At full size 7,830 of the 60,000 are servers.
    const isServer = index % 46 < 6;
    const service = isServer ? 'Amazon EC2' : `Service ${index % 46}`;
    // The region moves on after each block of 46, so every full block puts the whole set of
    // services into one region. At full size the 25 regions start over after 46 × 25 = 1,150
    // resources, which is where the sub-account below changes.
    const region = Math.floor(index / 46) % size.regions;
    // At full size an app comes back after 3,000 resources, so each has 20 of them.
    const app = `app-${index % size.apps}`;
    return {
      service_code: service,
      service_name: service,
      region_code: `region-${region}`,
      region_name: `Region ${region}`,
      resource_id: `i-${index.toString(16).padStart(12, '0')}`,
      resource_name: `node-${index}`,
      resource_type_code: isServer ? 'ec2:instance' : 'thing',
      resource_type_name: isServer ? 'EC2 instance' : 'Thing',
      mrn: giantMrn(index),
      object_kind: 'resource',
      charge_code: 'BoxUsage:m6i.xlarge',
      charge_name: 'm6i.xlarge instance hours',
      unit: 'Hrs',
      order_type: 'Usage',
      subscription: false,
      sub_account: `sub-${Math.floor(index / 1150) % 5}`,
      project: app,
      tags: { app, team: `team-${index % size.values}`, env: 'production' },
      leads: true,
      cadence: index % 20 === 0 ? 'day' : 'month',
      bill_day: 1 + (index % 20),
      first_day: since,
      last_day: '2999-12-31',
      seed: index,
      cents: 100 + ((index * 7919) % 20_000),
      quantity: 24,
      growth: 0.1,
      noise: 0.05,
      discount: 0,
      coupon: 0,
    };
  });
  // Adding the items in portions keeps any one call from carrying them all. At full size there are
  // six, and a last portion may be shorter.
  for (let first = 0; first < items.length; first += 10_000) {
    await addItems(queries, giant.number, items.slice(first, first + 10_000));
  }
  await startPosting(queries, giant.number, since, today);
  return giant;
}

/**
 * Centres, shares and budgets all find a centre by this id.
 */
const centreId = (index: number) => `big-unit-${index}`;

/** Four levels: a 50th, an 8th and a 3rd of all, and the rest below these. */
async function addCentres(queries: Queries, size: Size): Promise<void> {
  await addRecord(queries, 'domain', { name: 'Worldwide', desc: '' }, { id: domainId });
  await addRecord(queries, 'ruleset', { domainId, name: 'By platform' }, { id: rulesetId });
  // For 400 centres the upper levels hold 8, 50 and 133, and the remaining 209 form the lowest.
  const levels = [50, 8, 3].map(part => Math.max(1, Math.round(size.centres / part)));
  // These are the first index of the level above, the first index of the current level and the
  // number of centres in it.
  let [above, start, width] = [0, 0, levels.shift()!];
  for (let index = 0; index < size.centres; index++) {
    // At the end of a level its start becomes the start of the level above. The last level gets a
    // width that is never used up. With 400 centres the levels begin at 0, 8, 58 and 191.
    if (index === start + width) [above, start, width] = [start, index, levels.shift() ?? size.centres];
    // Children are dealt out in turn to the level above: centres 8 and 16 both go under centre 0,
    // centre 9 under centre 1. A parent has a lower index than its children, so it is already
    // stored when they are added.
    const parentId = start === 0 ? '' : centreId(above + ((index - start) % (start - above)));
    const name = `Centre ${String(index).padStart(3, '0')}`;
    await addRecord(queries, 'unit', { domainId, parentId, name, desc: '' }, { id: centreId(index) });
  }
}

/** Every row of the giant is borne by two cost centres. */
async function divideCosts(queries: Queries, size: Size, others: readonly string[], today: string): Promise<void> {
  const account = { accountId: giantId, rbacAccessId: '' };
  // All these accounts are bound to the ruleset, but only the giant gets shares below.
  for (const accountId of [giantId, ...others]) await bindAccount(queries, rulesetId, { accountId, rbacAccessId: '' });
  const entry = await readEntry({ database: queries, today }, { rulesetId, month: general, account });
  const rowIds = rowsOf(entry).map(({ id }) => id);
  for (let index = 0; index < size.centres; index++) {
    // Centre 0 takes the rows at places 0, 400, 800 and so on at full size, so the groups don't
    // overlap and together cover all rows.
    const own = rowIds.filter((_, place) => place % size.centres === index);
    // The shares add up to 1. The partner is seven places on and wraps around at the end: at full
    // size centre 395 shares with centre 2.
    await setShares(queries, { rulesetId, month: general, account }, own, [
      { unitId: centreId(index), coverage: 0.6 },
      { unitId: centreId((index + 7) % size.centres), coverage: 0.4 },
    ]);
  }
}

/** Each value is given to a dozen resources. */
async function addTag(queries: Queries, size: Size, giant: Stored<'account'>): Promise<void> {
  const values = Array.from({ length: size.values }, (_, index) => ({
    id: `big-value-${index}`,
    value: `Product ${String(index).padStart(4, '0')}`,
    desc: '',
  }));
  await addRecord(queries, 'vtag', { key: 'Product line', values }, { id: keyId });
  // At full size this is 60,000 / 5,000 = 12.
  const given = Math.ceil(size.resources / size.values);
  for (const [index, { id, value }] of values.entries()) {
    // Steps as long as the list of values keep a resource from being given to two of them. At full
    // size value 3 gets the resources 3, 5003, 10003 and so on up to 55003, the same ones that
    // carry the tag team-3.
    const mrns = Array.from({ length: given }, (_, turn) => giantMrn(index + turn * size.values));
    await addRecord(queries, 'vtagGroup', {
      keyId,
      valId: id,
      name: value,
      accountId: giant.id,
      accountName: giant.data.name,
      accountType: giant.data.type,
      mrns,
      byDimList: false,
      includes: { dimensions: [] },
      saved: false,
      error: '',
      stoppedAfter: null,
    });
  }
  // The bills are written once, when all groups are in place, and not again for each value.
  await writeIntoBills(queries, giant, keyId, always);
}

/**
 * Wraps around at the end of the list, which must not be empty: a remainder by 0 would find
 * nothing.
 */
const pick = (ids: readonly string[], index: number) => ids[index % ids.length]!;

async function addBudgets(queries: Queries, size: Size, accounts: readonly string[], month: string): Promise<void> {
  for (let index = 0; index < size.budgets; index++) {
    const budgetId = `big-budget-${index}`;
    // The periods reach from eleven months back to the current month, so a budget has a past to be
    // compared with.
    const budgetPeriods = listMonths(addMonths(month, -11), month).map(each => ({
      id: `${budgetId}-${each}`,
      budgetId,
      startDate: `${each}-01T00:00:00`,
      endDate: `${lastDayOf(each)}T00:00:00`,
      amount: 1000 * (1 + (index % 30)),
      currency: 'USD',
      createdAt: `${each}-01T00:00:00.000Z`,
      updatedAt: `${each}-01T00:00:00.000Z`,
      userId: '',
    }));
    const rest = { type: 'standard', rbacAccessId: '', periodType: 'monthly', budgetPeriods };
    const accountId = pick(accounts, index);
    // Each third budget, beginning with the first, is for a cost centre and the others are for
    // accounts: 67 and 133 at full size.
    const target =
      index % 3 > 0
        ? {
            targetId: accountId,
            targetType: 'account' as const,
            attributes: { displayName: accountId, accountType: 'AWS', dimensions: [] },
          }
        : {
            targetId: centreId(index % size.centres),
            targetType: 'unit' as const,
            attributes: {
              displayName: `Worldwide/Centre ${index}`,
              domainId,
              domainName: 'Worldwide',
              unitPath: `/Centre ${index}`,
              rulesetId,
              rulesetName: 'By platform',
            },
          };
    await addRecord(queries, 'budget', { name: `Budget ${index}`, ...target, ...rest }, { id: budgetId });
  }
}

async function addReports(queries: Queries, size: Size, accounts: readonly string[]): Promise<void> {
  const channels = ['channel-costs', 'channel-platform', 'channel-finance'];
  for (let index = 0; index < size.reports; index++) {
    const accountId = pick(accounts, index);
    const account = {
      accountId,
      groupBy: 'service',
      enabled: true,
      accountType: 'AWS',
      accountName: accountId,
      groupByList: [],
    };
    const domain = { domainId: '', ruleset: '', unitId: '', domainName: '', unitName: '' };
    // The report itself is stored as not enabled, although the account inside its payload is.
    await addRecord(queries, 'report', {
      channelId: pick(channels, index),
      userId: workspace,
      type: 'aBill',
      name: `Report ${index}`,
      spec: '0 9 * * 1',
      language: '',
      enabled: false,
      payload: { accounts: [], account, domain, rbacAccessId: '', toCurrency: 'USD' },
    });
  }
}

async function addDashboard(queries: Queries, size: Size, accounts: readonly string[]): Promise<void> {
  const panels = Array.from({ length: size.panels }, (_, index) => {
    const accountId = pick(accounts, index);
    // Panels take these sources in turn. The chart types below turn by four as well, so the two
    // equal entries differ in being drawn as a pie and as a treemap. Of the first kind, panels 0
    // and 8 group by provider, 4 and 12 by account.
    const source = [
      { type: 'pBills', groupBy: index % 8 > 0 ? 'account' : 'provider' },
      { type: 'dBills', domainId, rulesetId, groupBy: 'unit' },
      { type: 'vIzoze', uniqId: accountId, accountId, groupBy: 'service' },
      { type: 'vIzoze', uniqId: accountId, accountId, groupBy: 'service' },
    ][index % 4]!;
    // Three panels of width 8 stand side by side: index 4 lands at x 8, y 7. The source is spread
    // in last, so its ids replace the blank ones above it.
    return {
      id: index + 1,
      title: `Panel ${index + 1}`,
      titleAuto: false,
      description: '',
      chartType: pick(['line', 'bar', 'pie', 'treemap'], index),
      gridPos: { x: (index % 3) * 8, y: Math.floor(index / 3) * 7, w: 8, h: 7 },
      dataSource: {
        uniqId: '',
        accountId: '',
        rbacAccessId: '',
        isFilterSupported: true,
        filterDimensions: [],
        ...source,
      },
    };
  });
  // The panels are stored as one JSON text within the record, not as records of their own.
  await addRecord(
    queries,
    'dashboard',
    { name: 'Everything', desc: '', panels: JSON.stringify(panels) },
    { id: 'big-dash' },
  );
}
