// Whatever else names a virtual tag: filters and groupings of budgets, shares, alerts, reports and dashboard panels, rules
// of allocation.
import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { layoutOf } from '../allocation/rows.ts';
import { correctCharges } from '../bills/corrections.ts';
import { itemsOf, unassigned } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { type PanelSource, panelsIn } from '../panels.ts';
import { changeRecord, findRecord, listRecords, removeMatching, removeRecords } from '../records.ts';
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
  await changeFilters(queries, key, values => values.map(value => (value === from ? to : value)));
  for (const [kind, field] of [
    ['override', 'groupKey'],
    ['anomalyParams', 'group'],
  ]) {
    await queries.rows(sql`
      update records set data = data || jsonb_build_object(${field}::text, ${to}::text)
      where kind = ${kind} and data ->> 'groupBy' = ${`vtag::${key}`} and data ->> ${field} = ${from}`);
  }
  // The rows of a bill go by their values, and their shares go with them.
  const bound = await queries.rows<{ accountId: string }>(sql`
    select distinct account_id as "accountId" from bound_accounts where mode = 'vtag' and key = ${key}`);
  for (const { accountId } of bound) {
    const account = await findRecord(queries, 'account', accountId);
    if (!account) continue;
    const { rowOf } = layoutOf(account, { mode: 'vtag', key });
    const items = await itemsOf(queries, [account.number], [`vtag::${key}`]);
    const rows = new Map(
      items
        .filter(({ virtualTags }) => virtualTags[key] === from)
        .map(item => [rowOf(item), rowOf({ ...item, virtualTags: { ...item.virtualTags, [key]: to } })]),
    );
    await queries.rows(sql`
      update shares set row_id = renamed.new from unnest(${[...rows.keys()]}::text[], ${[...rows.values()]}::text[]) as renamed (old, new)
      where account_id = ${accountId} and row_id = renamed.old`);
  }
}

export async function dropMentionedValue(queries: Queries, key: string, value: string): Promise<void> {
  await changeFilters(queries, key, values => values.filter(other => other !== value));
  await dropOverrides(queries, key, group => group === value || group === unassigned);
}

export async function dropMentionedKey(queries: Queries, key: string): Promise<void> {
  const groupBy = `vtag::${key}`;
  await changeFilters(queries, key, () => []);
  await dropOverrides(queries, key, () => true);
  await changePanels(queries, key, ({ groupBy: by, ...source }) =>
    by === groupBy ? source : { ...source, groupBy: by },
  );
  await removeMatching(queries, 'alertSubscription', { groupBy });
  for (const { id, data } of await listRecords(queries, 'report')) {
    if (!data.payload.accounts.some(account => account.groupByList.includes(groupBy) || account.groupBy === groupBy)) {
      continue;
    }
    const accounts = data.payload.accounts.map(account => {
      const groupByList = account.groupByList.filter(name => name !== groupBy);
      return {
        ...account,
        groupByList,
        groupBy: account.groupBy === groupBy ? (groupByList[0] ?? 'service') : account.groupBy,
      };
    });
    await changeRecord(queries, 'report', id, { payload: { ...data.payload, accounts } });
  }
  await queries.rows(sql`
    delete from shares using bound_accounts bound
    where bound.mode = 'vtag' and bound.key = ${key} and bound.ruleset_id = shares.ruleset_id and bound.month = shares.month
      and bound.account_id = shares.account_id and bound.access_id = shares.access_id`);
  await queries.rows(sql`update bound_accounts set mode = 'dim', key = '' where mode = 'vtag' and key = ${key}`);
}

/** Amounts entered for groups of a tag go with these: what has no value would else cost as little as it did before. */
async function dropOverrides(queries: Queries, key: string, goes: (group: string) => boolean): Promise<void> {
  const entered = await listRecords(queries, 'override', { having: { groupBy: `vtag::${key}` } });
  const dropped = entered.filter(({ data }) => goes(data.groupKey));
  await removeRecords(
    queries,
    'override',
    dropped.map(({ id }) => id),
  );
  for (const id of new Set(dropped.map(({ data }) => data.accountId))) {
    const account = await findRecord(queries, 'account', id);
    if (account) await correctCharges(queries, account.number);
  }
}

/** Changes the values of every stored filter by a tag. Without any value left it would let everything through. */
async function changeFilters(
  queries: Queries,
  key: string,
  change: (values: readonly string[]) => string[],
): Promise<void> {
  for (const [kind, field] of [
    ['budget', 'attributes'],
    ['grant', 'attributes'],
    ['alertSubscription', 'includes'],
  ] as const) {
    for (const { id, data } of await listRecords(queries, kind)) {
      const holder = (data as Record<string, unknown>)[field] as Partial<BillIncludes> | undefined;
      const filters = holder?.dimensions ?? [];
      const dimensions = withValues(filters, key, change);
      if (!dimensions) await removeRecords(queries, kind, [id]);
      else if (dimensions !== filters) await changeRecord(queries, kind, id, { [field]: { ...holder, dimensions } });
    }
  }
  await changePanels(queries, key, source => {
    const filterDimensions = withValues(source.filterDimensions ?? [], key, change);
    return filterDimensions && { ...source, filterDimensions };
  });
  // Nothing watches a budget that is gone.
  await queries.rows(sql`
    delete from records rule where kind = 'budgetRule' and not exists (
      select 1 from records budget where budget.kind = 'budget' and budget.id = rule.data ->> 'budgetId')`);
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
