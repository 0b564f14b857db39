/*
 * Lets the owner of a domain decide how the costs of bound accounts are divided over cost centres,
 * and shows the result. Routes that edit or list a ruleset resolve domain and ruleset through
 * `ownRuleset`. Changes run inside `changeRules`, and the `queries` it passes on must serve the
 * reads as well as the writes of that change. An entry from `readBorneEntry` becomes rows through
 * `rowsOf`; these are filtered, sorted and paged for display, or reduced to ids for `setShares`.
 * An empty month stands for the general rule throughout.
 */
import { z } from 'zod';
import { readableAccount, type Caller } from '../access.ts';
import { Books, readBorneEntry, type Entry } from '../allocation/book.ts';
import { grantedUnits, ownDomain, readableDomain, rulesetOf } from '../allocation/domains.ts';
import {
  costOfRows,
  isAllocatedTo,
  matchingRows,
  rowsOf,
  unitCounts,
  type EditedRow,
  type RowFilter,
} from '../allocation/editedRows.ts';
import { lockMonth, unlockMonth } from '../allocation/lockedMonths.ts';
import { coverageOf, monthlyMapping, progressOf } from '../allocation/overview.ts';
import { layoutOf } from '../allocation/rows.ts';
import {
  bindAccount,
  changeBasis,
  changeRules,
  editedMonth,
  general,
  isSame,
  listBindings,
  listMonths,
  putAway,
  readRules,
  refuseLocked,
  releaseAccount,
  setApart,
  setShares,
  type RuledAccount,
  type Share,
} from '../allocation/rules.ts';
import { everyNode, treeOf } from '../allocation/tree.ts';
import { dimensionOf } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { addMonths, isMonth, listMonths as monthsBetween } from '../days.ts';
import { listRecords, type Stored } from '../records.ts';
import { conflict, invalid, notFound, route, type Route } from '../router.ts';
import { filter, flag, includes, scope, text } from './inputs.ts';
import { compareCells, pageOf } from './tables.ts';

const account = z.object({ accountId: z.string(), rbacAccessId: text });
/** Empty for the general rule. */
const month = text.refine(value => value === general || isMonth(value), 'Not a month');
/**
 * Unlike `month`, this refuses the empty value: locks and exceptions need a real month.
 */
const oneMonth = z.object({ month: z.string().refine(isMonth, 'Not a month') });
/**
 * Coverage is a fraction, so 0.25 is a quarter. Zero is refused; a cost centre that bears nothing
 * is left out of the list instead.
 */
const share = z.object({ unitId: z.string(), coverage: z.number().positive().max(1) });

const combosBody = account.extend({
  month,
  search: text,
  sortBy: text,
  sortDesc: flag,
  unitId: text,
  includes,
  scope,
});

/**
 * The rows are chosen by exactly one of `dimListIds`, `all` and `match`, which `selectedRows`
 * checks. `filter` only has an effect together with `all`.
 */
const setBody = account.extend({
  month,
  units: z.array(share),
  dimListIds: z.array(z.string()).nullish(),
  all: z.boolean().nullish(),
  filter: z.object({ search: text, unitId: text, includes }).nullish(),
  match: z.record(z.string(), z.string()).nullish(),
});

/**
 * Within `filter`, `unitId` is the cost centre that the resources are given to, while `only`
 * selects them by the one they have now. A list in `mrnList` that is not empty outranks all the
 * other criteria.
 */
const resourceMapping = account.extend({
  rulesetId: z.string(),
  listMonth: z.string().refine(isMonth, 'Not a month'),
  filter: z.object({
    dims: z
      .array(filter)
      .nullish()
      .transform(dims => dims ?? []),
    tag: filter.nullish(),
    mrnList: z.array(z.string()).default([]),
    search: text,
    only: text,
    unitId: text,
  }),
});

const simpleResources = z.object({
  domainId: z.string(),
  rulesetId: z.string(),
  unitId: text,
  timestamp: z.string().refine(isMonth, 'Not a month'),
  mappingMonth: text,
  includes,
  scope,
});

/** How a ruleset divides the costs of its accounts over the cost centres. */
export const allocation: Route[] = [
  route('GET', '/v1/qan/domain/:domainId/ruleset/:rulesetId/accounts', { query: z.object({ month }) }, async call => {
    const { ruleset } = await ownRuleset(call);
    const { database } = call.engine;
    const [rules, grants] = await Promise.all([
      readRules(database, ruleset.id, call.query.month),
      listRecords(database, 'grant'),
    ]);
    // The shares are taken out of the answer. A binding without a matching grant is returned
    // without `includes`, which tells the client that no narrowing is known for it.
    return {
      list: rules.map(({ shares: _shares, ...binding }) => {
        const grant = grants.find(({ id }) => id === binding.rbacAccessId);
        if (!grant) return binding;
        const { dimensions = [], tag, tags } = grant.data.attributes;
        return { ...binding, includes: { dimensions, tag: tag ?? tags ?? null } };
      }),
    };
  }),

  route(
    'GET',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/accounts/progress',
    { query: z.object({ month }) },
    async call => {
      const { domain, ruleset } = await ownRuleset(call);
      const source = await call.engine.ready();
      // The general rule is measured by the last month that is complete.
      const measured = call.query.month || addMonths(source.today.slice(0, 7), -1);
      // With no month given and today in March 2024, the progress is measured on 2024-02.
      const list = await progressOf(source, new Books(source, domain, ruleset.id), measured, 'USD');
      return { month: measured, currency: 'USD', list };
    },
  ),

  route('POST', '/v1/qan/domain/:domainId/ruleset/:rulesetId/combos', { body: combosBody }, async call => {
    const { domain, ruleset } = await ownRuleset(call);
    // `wanted` keeps the account ids and the filters together: `readBorneEntry` reads the account
    // from it and `matchingRows` the filters.
    const { month: of, sortBy, sortDesc, scope: page, ...wanted } = call.body;
    const source = await call.engine.ready();
    const entry = await readBorneEntry(source, domain, { rulesetId: ruleset.id, month: of, account: wanted });
    const rows = rowsOf(entry, of);
    const { groupBy, dims } = layoutOf(entry.account, entry);
    const [found, tree, costs] = await Promise.all([
      matchingRows(source, entry, rows, wanted),
      treeOf(source.database, domain),
      // Whoever only counts has no use for an order.
      sortBy ? costOfRows(source, entry, of || addMonths(source.today.slice(0, 7), -1)) : new Map<string, number>(),
    ]);
    const names = new Map(everyNode(tree).map(({ id, fullName }) => [id, fullName]));
    if (sortBy) sortRows(found, { sortBy, sortDesc, dims, names, costs });
    const group = dimensionOf(groupBy);
    // The list and `total` follow the filters, while `count`, `unassigned`, `groupCounts` and
    // `unitCounts` come from all rows and so stay the same while the user searches. `sameDims`
    // names the columns in which all rows have one and the same key; without rows the set is
    // empty, so no column is named.
    return {
      list: pageOf(found, page).map(row => ({
        dimListId: row.id,
        dimList: row.dims,
        lastMonth: row.lastMonth,
        unitMappingList: row.shares.map(each => ({ ...each, unitName: names.get(each.unitId) ?? '' })),
      })),
      count: rows.length,
      unassigned: rows.filter(row => isAllocatedTo(row, 'unassigned')).length,
      total: found.length,
      groupBy,
      groupCounts: countBy(rows.map(({ item }) => group(item).key)),
      unitCounts: unitCounts(rows),
      sameDims: dims.filter((_name, index) => new Set(rows.map(row => row.dims[index]!.groupKey.key)).size === 1),
    };
  }),

  route('POST', '/v1/qan/domain/:domainId/ruleset/:rulesetId/combos/set', { body: setBody }, async call => {
    const { domain, ruleset } = await ownRuleset(call);
    const { month: of, units: given, ...selector } = call.body;
    // What mounted cost centres bear comes with the rows, but follows the rules of its own organisation.
    const nodes = everyNode(await treeOf(call.engine.database, domain));
    // Mounted cost centres are dropped silently. This has to come before `refuseBadShares`, which
    // does not know them and would refuse the whole change.
    const units = given.filter(({ unitId }) => !nodes.some(({ id, mountPoint }) => mountPoint && id === unitId));
    await refuseBadShares(call.engine.database, domain, units);
    const source = await call.engine.ready();
    await changeRules(source.database, ruleset.id, async queries => {
      await refuseLocked(queries, ruleset.id, of);
      // The month that is written may differ from the one on screen: `editedMonth` settles it from
      // the selection, while the rows below are still read for `of`, the month the user looks at.
      const edited = {
        rulesetId: ruleset.id,
        month: await editedMonth(queries, ruleset.id, of, selector),
        account: selector,
      };
      // The source is copied with `queries` as its database, so that the rows are read through the
      // same handle that then writes their shares.
      const entry = await readBorneEntry({ ...source, database: queries }, domain, edited);
      if (entry.mode === 'resource') throw conflict('This account is allocated by resource');
      const rows = await selectedRows({ ...source, database: queries }, entry, of, selector);
      await setShares(queries, edited, rows, units);
    });
  }),

  route(
    'POST',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/account/bind',
    { body: account.extend({ bind: z.boolean() }) },
    async call => {
      const { ruleset } = await ownRuleset(call);
      const { bind, ...bound } = call.body;
      // Only binding needs access to the account. Releasing skips this check, so an account that
      // the caller can no longer read can still be taken out of the ruleset.
      if (bind) await readableAccount({ ...call, accessId: bound.rbacAccessId || undefined }, bound.accountId);
      await changeRules(call.engine.database, ruleset.id, async queries => {
        if (!bind) return releaseAccount(queries, ruleset.id, bound);
        // Binding the same account by the same share again gets past this check, since `isSame`
        // takes that binding out of the others. The same account by a different share is refused,
        // which keeps its costs from being in the ruleset twice.
        const others = (await listBindings(queries, ruleset.id, general)).filter(each => !isSame(each, bound));
        if (others.some(({ accountId }) => accountId === bound.accountId)) {
          throw conflict('This cloud account belongs to the ruleset already, by another share');
        }
        return bindAccount(queries, ruleset.id, bound);
      });
    },
  ),

  route(
    'POST',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/account/mode',
    { body: account.extend({ month, mode: z.enum(['dim', 'tag', 'vtag', 'resource']), key: text }) },
    async call => {
      const { ruleset } = await ownRuleset(call);
      const { month: of, ...basis } = call.body;
      if (of !== general) throw conflict('The basis can only be changed in the general allocation');
      const needsKey = basis.mode === 'tag' || basis.mode === 'vtag';
      if (needsKey && !basis.key) throw invalid('A tag key is missing');
      // Membership is looked up inside the change, by account and share together, so the basis is
      // only set for a pair that is bound.
      await changeRules(call.engine.database, ruleset.id, async queries => {
        if (!(await listBindings(queries, ruleset.id, general)).some(each => isSame(each, basis))) {
          throw notFound('Cloud account in this ruleset');
        }
        // A key sent along with a basis that needs none is replaced by an empty one, so that it is
        // not stored beside that basis.
        await changeBasis(queries, ruleset.id, { ...basis, key: needsKey ? basis.key : '' });
      });
    },
  ),

  route('GET', '/v1/qan/domain/:domainId/ruleset/:rulesetId/months', {}, async call => {
    const { ruleset } = await ownRuleset(call);
    return { list: await listMonths(call.engine.database, ruleset.id) };
  }),

  route('POST', '/v1/qan/domain/:domainId/ruleset/:rulesetId/months/exception', { body: oneMonth }, async call => {
    const { ruleset } = await ownRuleset(call);
    await changeRules(call.engine.database, ruleset.id, async queries => {
      // The lock is looked up within the same change as the edit, and has to be looked up first: a
      // locked month must refuse before anything is written.
      await refuseLocked(queries, ruleset.id, call.body.month);
      await setApart(queries, ruleset.id, call.body.month);
    });
  }),

  route(
    'POST',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/months/exception/delete',
    { body: oneMonth },
    async call => {
      const { ruleset } = await ownRuleset(call);
      await changeRules(call.engine.database, ruleset.id, async queries => {
        await refuseLocked(queries, ruleset.id, call.body.month);
        await putAway(queries, ruleset.id, call.body.month);
      });
    },
  ),

  route(
    'POST',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/months/lock',
    { body: oneMonth.extend({ lock: z.boolean() }) },
    async call => {
      const { domain, ruleset } = await ownRuleset(call);
      const source = await call.engine.ready();
      const { month: of, lock } = call.body;
      // Months in this form sort as text, so '2024-04' > '2024-03' holds. The current month can be
      // locked, a later one cannot; unlocking has no such limit.
      if (lock && of > source.today.slice(0, 7)) throw conflict(`${of} has not begun yet`);
      await changeRules(source.database, ruleset.id, queries =>
        lock
          ? lockMonth({ ...source, database: queries }, domain, ruleset.id, of)
          : unlockMonth(queries, ruleset.id, of),
      );
    },
  ),

  route(
    'GET',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/months/coverage',
    {
      query: z.object({
        year: z.string().regex(/^\d{4}$/, 'Not a year'),
        accountId: text,
        rbacAccessId: text,
        includeAccounts: text,
      }),
    },
    async call => {
      const { domain, ruleset } = await ownRuleset(call);
      const { year, includeAccounts, ...chosen } = call.query;
      const source = await call.engine.ready();
      const thisMonth = source.today.slice(0, 7);
      const last = `${year}-12`;
      // The months end with the current one at the latest. In March 2024, the year 2024 gives
      // January to March, and 2023 gives all twelve months.
      const months = monthsBetween(`${year}-01`, last < thisMonth ? last : thisMonth);
      const books = new Books(source, domain, ruleset.id);
      // Without an account id the coverage is asked for the ruleset as a whole, even if an access
      // id was sent.
      const list = await coverageOf(books, months, chosen.accountId ? chosen : undefined);
      return { list: includeAccounts === 'true' ? list : list.map(({ accounts: _accounts, ...rest }) => rest) };
    },
  ),

  route('GET', '/v1/qan/domain/:domainId/ruleset/:rulesetId/mapping/:month', {}, async call => {
    const { domainId, rulesetId, month: of } = call.params;
    // Path parameters pass through no schema here, so the month is checked by hand.
    if (!isMonth(of)) throw invalid('Not a month');
    // This route asks for read access where the others ask for ownership. The unit that comes back
    // with the domain is turned into the allowed units, which `monthlyMapping` receives as its
    // limit.
    const { domain, unitId: granted } = await readableDomain(call, domainId);
    const { id } = await rulesetOf(call.engine.database, domain.id, rulesetId);
    const source = await call.engine.ready();
    const allowed = await grantedUnits(source.database, domain, granted);
    return { monthlyMapping: await monthlyMapping(source, new Books(source, domain, id), of, allowed) };
  }),

  // "resource" stands where other calls name a ruleset; the body names it here.
  route('POST', '/v1/qan/domain/:domainId/ruleset/resource/mapping/set', { body: resourceMapping }, async call => {
    const { filter: choice, listMonth, rulesetId, ...chosen } = call.body;
    // The ruleset id of the body is put among the path parameters, so that `ownRuleset` can check
    // ownership as it does for every other call.
    const { domain, ruleset } = await ownRuleset({ ...call, params: { ...call.params, rulesetId } });
    // Without a cost centre the list of shares is empty, and setting it leaves the selected
    // resources unassigned. Otherwise the one cost centre bears everything, a coverage of 1.
    const units = choice.unitId ? [{ unitId: choice.unitId, coverage: 1 }] : [];
    await refuseBadShares(call.engine.database, domain, units);
    const source = await call.engine.ready();
    await changeRules(source.database, ruleset.id, async queries => {
      const inside = { ...source, database: queries };
      // The change goes into the general rule, even though the rows are listed from the resources
      // of `listMonth`.
      const edited = { rulesetId: ruleset.id, month: general, account: chosen };
      const entry = await readBorneEntry(inside, domain, edited);
      if (entry.mode !== 'resource') throw conflict('This account is not allocated by resource');
      const rows = rowsOf(entry, listMonth);
      // The names in `mrnList` are compared with row ids, and one that is missing refuses the
      // whole change. Without such a list the filters decide, and 'NONE' in `only` becomes the
      // 'unassigned' that `matchingRows` expects.
      const selected = choice.mrnList.length
        ? chosenRows(rows, choice.mrnList)
        : await matchingRows(inside, entry, rows, {
            search: choice.search,
            includes: { dimensions: choice.dims, tag: choice.tag ?? undefined },
            unitId: choice.only === 'NONE' ? 'unassigned' : choice.only,
          });
      await setShares(queries, edited, idsOf(selected), units);
    });
  }),

  route('POST', '/v1/qan/prov/account/:accountId/list-resource-bill-simple', { body: simpleResources }, async call => {
    const { accountId } = call.params;
    await readableAccount(call, accountId);
    const { domainId, rulesetId, unitId, timestamp, mappingMonth, scope: page, includes: filters } = call.body;
    const { domain, ruleset } = await ownRuleset({ ...call, params: { domainId, rulesetId } });
    const source = await call.engine.ready();
    const names = new Map(everyNode(await treeOf(source.database, domain)).map(({ id, fullName }) => [id, fullName]));
    // The client says 'default' for the general rule. The month of the mapping is independent of
    // `timestamp`, which decides whose resources and costs are listed.
    const entry = await readBorneEntry(source, domain, {
      rulesetId: ruleset.id,
      month: mappingMonth === 'default' ? general : mappingMonth,
      account: { accountId, rbacAccessId: call.accessId ?? '' },
    });
    // Only this basis maps resources.
    const byResource: Entry =
      entry.mode === 'resource' ? entry : { ...entry, mode: 'resource', shares: entry.items.map(() => []) };
    // The cost centre is left out of this filter on purpose: `unitCounts` needs the rows of all
    // cost centres, and the choice is applied to `found` afterwards. If the account is allocated
    // on another basis, each item has an empty list of shares, so every resource shows as
    // unassigned.
    const rows = await matchingRows(source, byResource, rowsOf(byResource, timestamp), {
      search: page.search,
      includes: filters,
      unitId: '',
    });
    // An empty value and 'ALL' both mean no restriction, and 'NONE' means rows without a cost
    // centre; anything else is taken as the id of one.
    const only = ['', 'ALL'].includes(unitId) ? '' : unitId === 'NONE' ? 'unassigned' : unitId;
    const found = rows.filter(row => isAllocatedTo(row, only));
    // A request for a single row skips the costs. Every comparison below then gives 0, and the
    // rows keep the order they came in.
    const costs = page.pageSize > 1 ? await costOfRows(source, byResource, timestamp) : new Map<string, number>();
    found.sort((one, other) => (costs.get(other.id) ?? 0) - (costs.get(one.id) ?? 0));
    return {
      list: pageOf(found, page).map(row => ({
        ...simpleResource(row),
        unitName: names.get(row.shares[0]?.unitId ?? ''),
      })),
      total: found.length,
      assigned: found.filter(({ shares }) => shares.length > 0).length,
      unitCounts: unitCounts(rows),
    };
  }),
];

/**
 * Ownership of the domain is checked first, and the ruleset is then looked up with the id of that
 * domain. Routes that change a ruleset rely on this as their only check of the caller.
 */
async function ownRuleset(
  call: Caller & { params: { domainId: string; rulesetId: string } },
): Promise<{ domain: Stored<'domain'>; ruleset: Stored<'ruleset'> }> {
  const domain = await ownDomain(call, call.params.domainId);
  return { domain, ruleset: await rulesetOf(call.engine.database, domain.id, call.params.rulesetId) };
}

/** Shares go to cost centres of the organisation's own, and never beyond the whole. */
async function refuseBadShares(queries: Queries, domain: Stored<'domain'>, units: readonly Share[]): Promise<void> {
  // Shares can go neither to mounted nodes nor to the node that has the domain's own id. An empty
  // list passes all the checks, which is what allows shares to be cleared.
  const known = new Set(everyNode(await treeOf(queries, domain)).flatMap(node => (node.mountPoint ? [] : [node.id])));
  known.delete(domain.id);
  if (units.some(({ unitId }) => !known.has(unitId))) throw notFound('Cost centre');
  if (new Set(units.map(({ unitId }) => unitId)).size < units.length) throw invalid('A cost centre is named twice');
  // A billionth more comes from adding up decimals.
  if (units.reduce((sum, { coverage }) => sum + coverage, 0) > 1 + 1e-9) throw invalid('The shares exceed 100%');
}

type Selector = RuledAccount & Pick<z.infer<typeof setBody>, 'dimListIds' | 'all' | 'filter' | 'match'>;

/** The rows that a change is about, as the user sees them in the edited month. */
async function selectedRows(
  source: Parameters<typeof matchingRows>[0],
  entry: Entry,
  of: string,
  { dimListIds, all, filter: chosen, match }: Selector,
): Promise<string[]> {
  // An empty `dimListIds` still counts as a choice and selects no rows, while `all: false` counts
  // as none. Two choices at once are refused, so that no request has to be interpreted.
  if ([dimListIds, all, match].filter(Boolean).length !== 1) throw invalid('Choose the rows in one way');
  const rows = rowsOf(entry, of);
  if (dimListIds) {
    return idsOf(chosenRows(rows, dimListIds));
  }
  if (match) {
    const { groupBy } = layoutOf(entry.account, entry);
    // `match` must have exactly one entry, named after the column that the account is grouped by.
    // If that is "service", { service: 'x' } selects the rows whose service key is 'x'. An empty
    // object falls back to empty strings and fails the check on the name.
    const [[name, value] = ['', ''], ...more] = Object.entries(match);
    if (name !== groupBy || more.length > 0) throw invalid(`Rows are matched by "${groupBy}"`);
    const group = dimensionOf(groupBy);
    return idsOf(rows.filter(({ item }) => group(item).key === value));
  }
  // With `all` and no filter, nothing is restricted and every row is selected.
  const everything: RowFilter = { search: '', unitId: '', includes: { dimensions: [] } };
  return idsOf(await matchingRows(source, entry, rows, chosen ?? everything));
}

/** The rows with these ids. If some are missing, the user saw another list, and the change is refused. */
function chosenRows(rows: readonly EditedRow[], ids: readonly string[]): EditedRow[] {
  // The set counts an id that is sent twice only once. For a, a and b two rows are expected; if b
  // is gone, one is found and the change is refused.
  const wanted = new Set(ids);
  const found = rows.filter(({ id }) => wanted.has(id));
  if (found.length < wanted.size) throw conflict('The rows have changed meanwhile');
  return found;
}

const idsOf = (rows: readonly EditedRow[]) => rows.map(({ id }) => id);

/**
 * The keys a, b, a give { a: 2, b: 1 }.
 */
function countBy(keys: readonly string[]): Record<string, number> {
  return Object.fromEntries([...Map.groupBy(keys, key => key)].map(([key, list]) => [key, list.length]));
}

/**
 * `names` leads from the id of a cost centre to its full name, and `costs` from the id of a row to
 * its cost.
 */
type Order = {
  sortBy: string;
  sortDesc: boolean;
  dims: readonly string[];
  names: ReadonlyMap<string, string>;
  costs: ReadonlyMap<string, number>;
};

/** By a column of the table; among equals the dearest row comes first. */
function sortRows(rows: EditedRow[], { sortBy, sortDesc, dims, names, costs }: Order): void {
  // Any column of the layout can be sorted by, besides the two fixed names. An unknown one has to
  // be refused here, since an index of -1 would find no cell in `valueOf`.
  const index = dims.indexOf(sortBy);
  if (index < 0 && sortBy !== 'lastMonth' && sortBy !== 'value') throw invalid(`Unknown column "${sortBy}"`);
  const valueOf = (row: EditedRow) => {
    if (sortBy === 'lastMonth') return row.lastMonth;
    // A row with several cost centres is sorted by all their names, in the order of its shares.
    // One without shares gives an empty text.
    if (sortBy === 'value') return row.shares.map(({ unitId }) => names.get(unitId) ?? '').join('\n');
    return row.dims[index]!.groupKey.key;
  };
  // The values are worked out once for each row, not anew in every comparison.
  const values = new Map(rows.map(row => [row, valueOf(row)]));
  const direction = sortDesc ? -1 : 1;
  // The direction only turns the comparison of the column. Rows that are equal there come by
  // falling cost either way: with costs of 5 and 20, the one with 20 is first. A row without a
  // known cost counts as 0.
  rows.sort(
    (one, other) =>
      compareCells(values.get(one)!, values.get(other)!) * direction ||
      (costs.get(other.id) ?? 0) - (costs.get(one.id) ?? 0),
  );
}

/**
 * Only the first share is shown, as a resource is given to one cost centre as a whole. The alias
 * stays empty when the name merely repeats the id.
 */
function simpleResource({ item, shares }: EditedRow) {
  return {
    mrn: item.mrn,
    resourceId: item.resourceId,
    alias: item.resourceName === item.resourceId ? '' : item.resourceName,
    serviceCode: item.serviceCode,
    serviceName: item.serviceName,
    resourceTypeCode: item.resourceTypeCode,
    resourceTypeName: item.resourceTypeName,
    regionCode: item.regionCode,
    regionName: item.regionName,
    chargeType: item.orderType,
    unitId: shares[0]?.unitId ?? '',
  };
}
