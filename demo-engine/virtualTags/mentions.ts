// Whatever else names a virtual tag: filters and groupings of budgets, shares, alerts, reports and dashboard panels, rules
// of allocation.
import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { layoutOf } from '../allocation/rows.ts';
import { changeParamsFilters } from '../bills/anomalyParams.ts';
import { itemsOf } from '../bills/items.ts';
import { overriddenItems } from '../bills/overriddenItems.ts';
import type { Queries } from '../database.ts';
import { type PanelSource, panelsIn } from '../panels.ts';
import {
  changeRecord,
  findRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type ReportAccount,
  type Stored,
} from '../records.ts';
import { sql } from '../sql.ts';

export async function renameMentionedKey(queries: Queries, from: string, to: string): Promise<void> {
  const names = [from, to].map(name => JSON.stringify(`vtag::${name}`));
  // Panels and the filters of detection parameters are kept as JSON in a text, where quotes have a backslash.
  for (const [old, renamed] of [names, names.map(name => JSON.stringify(name).slice(1, -1))]) {
    await queries.rows(sql`
      update records set data = replace(data::text, ${old}, ${renamed})::jsonb where strpos(data::text, ${old}) > 0`);
  }
  await queries.rows(sql`update bound_accounts set key = ${to} where mode = 'vtag' and key = ${from}`);
}

export async function renameMentionedValue(queries: Queries, key: string, from: string, to: string): Promise<void> {
  const rename = (values: readonly string[]) => values.map(value => (value === from ? to : value));
  await keepTold(queries, key, rename);
  await changeFilters(queries, key, rename);
  // Neither goes with a value that is deleted: an amount stays with its items, an ended share tells what it covered.
  await changeHeld(queries, key, rename, [
    ['override', 'includes'],
    ['formerGrant', 'attributes'],
  ]);
  for (const [kind, field] of [
    ['override', 'groupKey'],
    ['anomalyParams', 'group'],
  ]) {
    await queries.rows(sql`
      update records set data = data || jsonb_build_object(${field}::text, ${to}::text)
      where kind = ${kind} and data ->> 'groupBy' = ${`vtag::${key}`} and data ->> ${field} = ${from}`);
  }
  // The rows of a bill go by their values, and their shares go with them.
  for (const { shares, rowsOf } of await sharedRows(queries, key)) {
    await queries.rows(sql`
      update shares set row_id = renamed.new
      from unnest(${rowsOf(from)}::text[], ${rowsOf(to)}::text[]) as renamed (old, new)
      where ${shares} and row_id = renamed.old`);
  }
}

/** What a budget's alerts have told of it isn't told again because a value in its filter is called otherwise, or goes. */
async function keepTold(queries: Queries, key: string, change: (values: readonly string[]) => string[]): Promise<void> {
  for (const { id: budgetId, data } of await listRecords(queries, 'budget')) {
    const filters = (data.attributes as Partial<BillIncludes>).dimensions ?? [];
    const changed = withValues(filters, key, change);
    if (!changed || changed === filters) continue;
    for (const { id, data: rule } of await listRecords(queries, 'budgetRule', { having: { budgetId } })) {
      const alertedPeriod = rule.alertedPeriod.replace(JSON.stringify(filters), () => JSON.stringify(changed));
      await changeRecord(queries, 'budgetRule', id, { alertedPeriod });
    }
  }
}

/** The accounts that are allocated by a tag: their shares, and the rows that these may decide about for one of its values. */
async function sharedRows(queries: Queries, key: string) {
  const bound = await queries.rows<{ accountId: string }>(sql`
    select distinct account_id as "accountId" from bound_accounts where mode = 'vtag' and key = ${key}`);
  const accounts = await Promise.all(bound.map(({ accountId }) => findRecord(queries, 'account', accountId)));
  return Promise.all(
    accounts
      .flatMap(account => account ?? [])
      .map(async account => {
        const { rowOf } = layoutOf(account, { mode: 'vtag', key });
        // Also what has another value by now has left its shares behind.
        const items = await itemsOf(queries, [account.number]);
        return {
          shares: sql`account_id = ${account.id} and (ruleset_id, month, access_id) in (
          select ruleset_id, month, access_id from bound_accounts
          where account_id = ${account.id} and mode = 'vtag' and key = ${key})`,
          rowsOf: (value: string) => items.map(item => rowOf({ ...item, virtualTags: { [key]: value } })!),
        };
      }),
  );
}

const isLocked = ({ data }: Pick<Stored<'account'>, 'data'>, month: string) =>
  data.locked || data.billLockMonthly?.includes(month);

/** Amounts stay with what they were entered for, whatever gets the value of their virtual tag from now on. */
export async function holdOverrides(
  queries: Queries,
  account: Pick<Stored<'account'>, 'id' | 'number'>,
): Promise<void> {
  for (const { id, data } of await listRecords(queries, 'override', { having: { accountId: account.id } })) {
    const names = [data.groupBy, ...(data.includes.dimensions ?? []).map(({ key }) => key)];
    if (data.items || !names.some(name => name.startsWith('vtag::'))) continue;
    await changeRecord(queries, 'override', id, { items: await overriddenItems(queries, account.number, data) });
  }
}

/**
 * Amounts entered for groups of a virtual tag go with it, or with the value that is deleted: nobody could take them back
 * any more. Others, and those of locked months, stay with what they were entered for: what has no value would else grow by
 * them. Returns the accounts whose bills change.
 */
export async function dropOverrides(queries: Queries, key: string, value?: string): Promise<number[]> {
  const groupBy = `vtag::${key}`;
  const accounts = new Set<number>();
  const held = new Map<string, Stored<'account'>>();
  for (const { id, data } of await listRecords(queries, 'override')) {
    const filters = data.includes.dimensions?.filter(filter => filter.key === groupBy) ?? [];
    const names = [
      ...(data.groupBy === groupBy ? [data.groupKey] : []),
      ...filters.flatMap(({ values }) => values ?? []),
    ];
    const account = names.length > 0 ? await findRecord(queries, 'account', data.accountId) : undefined;
    if (!account) continue;
    const goes = value === undefined || names.includes(value);
    if (goes && !isLocked(account, data.month)) {
      await removeRecords(queries, 'override', [id]);
      accounts.add(account.number);
    } else {
      held.set(account.id, account);
    }
  }
  for (const account of held.values()) await holdOverrides(queries, account);
  return [...accounts];
}

export async function dropMentionedValue(queries: Queries, key: string, value: string): Promise<void> {
  const drop = (values: readonly string[]) => values.filter(other => other !== value);
  await keepTold(queries, key, drop);
  await changeFilters(queries, key, drop);
  // Another value may be called like this one later.
  for (const { shares, rowsOf } of await sharedRows(queries, key)) {
    await queries.rows(sql`delete from shares where ${shares} and row_id = any(${rowsOf(value)})`);
  }
}

export async function dropMentionedKey(queries: Queries, key: string): Promise<void> {
  const groupBy = `vtag::${key}`;
  await changeFilters(queries, key, () => []);
  await changePanels(queries, key, ({ groupBy: by, ...source }) =>
    by === groupBy ? source : { ...source, groupBy: by },
  );
  await removeMatching(queries, 'alertSubscription', { groupBy });
  for (const { id, data } of await listRecords(queries, 'report')) {
    if (!JSON.stringify(data.payload).includes(JSON.stringify(groupBy))) continue;
    const without = (account: ReportAccount) => {
      const groupByList = account.groupByList.filter(name => name !== groupBy);
      const by = account.groupBy === groupBy ? (groupByList[0] ?? 'service') : account.groupBy;
      return { ...account, groupByList, groupBy: by };
    };
    const { account, accounts } = data.payload;
    const payload = { ...data.payload, account: without(account), accounts: accounts.map(without) };
    await changeRecord(queries, 'report', id, { payload });
  }
  await queries.rows(sql`
    delete from shares using bound_accounts bound
    where bound.mode = 'vtag' and bound.key = ${key} and bound.ruleset_id = shares.ruleset_id and bound.month = shares.month
      and bound.account_id = shares.account_id and bound.access_id = shares.access_id`);
  await queries.rows(sql`update bound_accounts set mode = 'dim', key = '' where mode = 'vtag' and key = ${key}`);
}

type Holder = readonly [
  kind: 'budget' | 'grant' | 'formerGrant' | 'alertSubscription' | 'override',
  field: 'attributes' | 'includes',
];

async function changeHeld(
  queries: Queries,
  key: string,
  change: (values: readonly string[]) => string[],
  holders: readonly Holder[],
): Promise<void> {
  for (const [kind, field] of holders) {
    for (const { id, data } of await listRecords(queries, kind)) {
      const holder = (data as Record<string, unknown>)[field] as Partial<BillIncludes> | undefined;
      const filters = holder?.dimensions ?? [];
      const dimensions = withValues(filters, key, change);
      if (!dimensions) await removeRecords(queries, kind, [id]);
      else if (dimensions !== filters) await changeRecord(queries, kind, id, { [field]: { ...holder, dimensions } });
    }
  }
}

/** Changes the values of every stored filter by a tag. Without any value left it would let everything through. */
async function changeFilters(
  queries: Queries,
  key: string,
  change: (values: readonly string[]) => string[],
): Promise<void> {
  await changeHeld(queries, key, change, [
    ['budget', 'attributes'],
    ['grant', 'attributes'],
    ['alertSubscription', 'includes'],
  ]);
  await changeParamsFilters(queries, dimensions => withValues(dimensions, key, change));
  await changePanels(queries, key, source => {
    const filters = source.filterDimensions ?? [];
    const filterDimensions = withValues(filters, key, change);
    if (filterDimensions) return { ...source, filterDimensions };
    // Bills of several accounts go by no filter.
    const isFiltered = source.type !== 'pBills' && source.type !== 'dBills';
    return isFiltered
      ? undefined
      : { ...source, filterDimensions: filters.filter(each => each.key !== `vtag::${key}`) };
  });
}

/** The filters with other values of a tag, or nothing where it has none left. */
function withValues(
  filters: DimensionFilter[],
  key: string,
  change: (values: readonly string[]) => string[],
): DimensionFilter[] | undefined {
  const own = filters.find(filter => filter.key === `vtag::${key}`);
  if (!own?.values?.length) return filters;
  const values = change(own.values);
  return values.length > 0 ? filters.map(filter => (filter === own ? { ...own, values } : filter)) : undefined;
}

/** Changes what the panels show that name a tag, or takes them off their dashboards. */
async function changePanels(
  queries: Queries,
  key: string,
  change: (source: PanelSource) => PanelSource | undefined,
): Promise<void> {
  for (const { id, data } of await listRecords(queries, 'dashboard')) {
    if (!data.panels.includes(JSON.stringify(`vtag::${key}`))) continue;
    const panels = panelsIn(data.panels)?.flatMap(panel => {
      const dataSource = change(panel.dataSource ?? {});
      return dataSource ? [{ ...panel, dataSource }] : [];
    });
    if (panels) await changeRecord(queries, 'dashboard', id, { panels: JSON.stringify(panels) });
  }
}
