/*
 * Manages the groups that give units of an account a value of a virtual tag, and shows units and
 * how much of the cost is covered. A change to a group's units runs in one transaction: first the
 * records change, then writeIntoBills brings the bills in line. Saving and restarting pass
 * onceApplied and also see to a job through startApplying, while deleting and materializing pass
 * atOnce and start none. The account's mode for a tag decides whether units are single resources
 * or combinations of dimensions, and both the saved groups and the unit list depend on it.
 */
import { z } from 'zod';
import { ownAccount, ownAccounts, ownRecord, ownRecords, type Caller } from '../access.ts';
import { rowDimensions } from '../bills/accountBills.ts';
import { postedOf } from '../bills/breakdown.ts';
import { dimensionOf, inForce } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { lastDayOf, listMonths } from '../days.ts';
import { startJob } from '../sync/jobs.ts';
import { addRecord, changeRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { conflict, invalid, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { applySeconds, atOnce, groupsOf, onceApplied, progressOf, writeIntoBills } from '../virtualTags/groups.ts';
import { isByDimension, unitsOf, unitValues, type Unit } from '../virtualTags/units.ts';
import { flag, includes, text } from './inputs.ts';
import { tagOf, valueIn } from './virtualTags.ts';

const groupsBody = z.object({ accountId: text, keyId: text, valId: text });

/**
 * The flag byDimList tells by which method the client picked its units, so that saving can notice
 * when the account has switched since.
 */
const updateBody = z.object({
  /** Empty for a new group. */
  id: text,
  name: text,
  keyId: z.string(),
  valId: z.string(),
  accountId: z.string(),
  includes,
  mrns: z.array(z.string()).min(1, 'A group without units'),
  overrideExisting: flag,
  byDimList: flag,
});

/**
 * The filters excludeTaggedKeyId, onlyValId and search are each off when empty. The search text is
 * trimmed and lowered here because it is compared with lowered text later.
 */
const unitsBody = z.object({
  accountId: z.string(),
  keyId: z.string(),
  month: text,
  scope: z.object({
    // As large as the list itself, for a choice of everything in it.
    paginator: z.object({ page: z.number().int().min(1), pageSize: z.number().int().min(1) }),
  }),
  includes,
  excludeTaggedKeyId: text,
  onlyValId: text,
  search: text.transform(words => words.trim().toLowerCase()),
  sortBy: text,
  sortDesc: flag,
});

const coverageBody = z.object({
  accountId: z.string(),
  keyId: z.string(),
  start: text,
  end: text,
  byMonth: flag,
});

/** A group whose way into the bills begins now. */
const writing = { saved: true, error: '', stoppedAfter: null };

/** Which costs have which value of a virtual tag. */
export const virtualTagGroups: Route[] = [
  route('POST', '/v1/qan/vt/mapping/groups', { body: groupsBody }, async call => {
    const { database, today } = await call.engine.ready();
    // Empty fields are dropped, otherwise the search would want groups whose field is empty.
    const having = Object.fromEntries(Object.entries(call.body).filter(([, id]) => id !== ''));
    const [groups, tags, accounts] = await Promise.all([
      ownRecords(call, 'vtagGroup', having),
      ownRecords(call, 'vtag'),
      ownAccounts(call),
    ]);
    // Counts the months of posted bills for each account, once for all its groups, as progressOf
    // needs the number. Days are cut to their month, so 2024-03-15 counts as 2024-03; an account
    // with nothing posted has 0.
    const months = new Map(
      await Promise.all(
        accounts.map(async ({ id, number }) => {
          const posted = await postedOf(database, number, today);
          return [id, posted ? listMonths(posted.since.slice(0, 7), posted.until.slice(0, 7)).length : 0] as const;
        }),
      ),
    );
    // One reading of the clock serves all groups, so their progress refers to the same moment.
    const now = Date.now();
    const list = groups.map(group => {
      const { accountId, accountName, accountType, keyId, valId, name, mrns } = group.data;
      // The name of the value is looked up at each call, as the group stores only ids. If the tag
      // or the value is gone, it is shown as empty.
      const value = tags.find(({ id }) => id === keyId)?.data.values.find(({ id }) => id === valId)?.value;
      return {
        groupId: group.id,
        groupName: name,
        accountId,
        accountName,
        accountType,
        keyId,
        valId,
        value: value ?? '',
        mrns,
        includes: group.data.includes,
        updatedAt: group.updatedAt,
        ...progressOf(group, months.get(accountId) ?? 0, now),
      };
    });
    return { list };
  }),

  route('POST', '/v1/qan/vt/mapping/groups/update', { body: updateBody }, async call => {
    const { id, name, keyId, valId, accountId, mrns, overrideExisting, byDimList } = call.body;
    const { database } = await call.engine.ready();
    const account = await ownAccount(call, accountId);
    valueIn(await tagOf(call, keyId), valId);
    // Units of the other method would stand in no list from which they could be taken again.
    if (byDimList !== isByDimension(account, keyId)) throw conflict('The method has changed meanwhile');
    // Other groups, this group, the bills and the job change together or not at all, which holds
    // only as long as each call gets these queries and not the database.
    return database.transaction(async queries => {
      const groups = await groupsOf(queries, accountId, keyId);
      // The id must belong to a group of this same account and tag, so saving cannot move a group
      // from one to another.
      if (id && !groups.some(group => group.id === id)) throw notFound('Group');
      const taken = new Set(mrns);
      // One value for each unit.
      for (const group of groups) {
        // With units a, b and c in another group and b and c in this one, the other keeps a. Equal
        // lengths mean no overlap, and then there is nothing to write.
        const left = group.data.mrns.filter(mrn => !taken.has(mrn));
        if (group.id === id || !overrideExisting || left.length === group.data.mrns.length) continue;
        // A group that loses its last unit is removed, because an empty list would make it look
        // like a group with a condition, as the materialize route reads it.
        if (left.length > 0) await changeRecord(queries, 'vtagGroup', group.id, { mrns: left });
        else await removeRecords(queries, 'vtagGroup', [group.id]);
      }
      // The account's name and type are copied in, so the list of groups can show them without a
      // lookup. The fields of writing are part of it, so each save also resets the earlier
      // progress.
      const data = {
        keyId,
        valId,
        name,
        accountId,
        accountName: account.data.name,
        accountType: account.data.type,
        mrns,
        byDimList,
        includes: call.body.includes,
        ...writing,
      };
      if (id) await changeRecord(queries, 'vtagGroup', id, data);
      // A new group belongs to the owner of the account; an existing one keeps its id.
      const groupId = id || (await addRecord(queries, 'vtagGroup', data, { owner: account.owner })).id;
      await writeIntoBills(queries, account, keyId, onceApplied);
      await startApplying(queries, accountId);
      return { groupId };
    });
  }),

  route('DELETE', '/v1/qan/vt/mapping/groups/:groupId', {}, async call => {
    const group = await ownGroup(call, call.params.groupId);
    const { accountId, keyId } = group.data;
    // Searched in the list, so that a missing account comes out as undefined and the group can
    // still be deleted.
    const account = (await ownAccounts(call)).find(({ id }) => id === accountId);
    await call.engine.database.transaction(async queries => {
      await removeRecords(queries, 'vtagGroup', [group.id]);
      // The account itself may be gone, and its bills with it.
      if (account) await writeIntoBills(queries, account, keyId, atOnce);
    });
  }),

  route(
    'POST',
    '/v1/qan/vt/mapping/groups/restart',
    { body: z.object({ groupId: z.string(), month: text }) },
    async call => {
      const group = await ownGroup(call, call.body.groupId);
      const account = await ownAccount(call, group.data.accountId);
      await call.engine.database.transaction(async queries => {
        // Only the progress fields are reset; the units and the value of the group stay as they
        // are.
        await changeRecord(queries, 'vtagGroup', group.id, writing);
        await writeIntoBills(queries, account, group.data.keyId, onceApplied);
        await startApplying(queries, account.id);
      });
    },
  ),

  // Lists the units that a condition finds today.
  route('POST', '/v1/qan/vt/mapping/groups/materialize', { body: z.object({ groupId: z.string() }) }, async call => {
    const group = await ownGroup(call, call.body.groupId);
    const { accountId, keyId, valId, mrns } = group.data;
    // A group that already lists its units has no condition to resolve, so a second call changes
    // nothing.
    if (mrns.length > 0) return;
    const source = await call.engine.ready();
    const account = await ownAccount(call, accountId);
    const byDimList = isByDimension(account, keyId);
    // No month and no dimensions are given, so the units are not narrowed beyond the method of the
    // account.
    const [units, values] = await Promise.all([
      unitsOf(source, account, { byDimList, month: '', includes: { dimensions: [] } }),
      unitValues(source, account, byDimList),
    ]);
    const own = values.find(each => each.keyId === keyId);
    // Keeps the units for which this tag's entry gives exactly the value of the group. Without
    // such an entry nothing is found, and the group goes away below.
    const found = units.map(({ id }) => id).filter(id => own?.partValueOf(id) === valId);
    await source.database.transaction(async queries => {
      // The found units replace the condition, so the includes are emptied in the same change.
      const change = { mrns: found, byDimList, includes: { dimensions: [] } };
      if (found.length > 0) await changeRecord(queries, 'vtagGroup', group.id, change);
      else await removeRecords(queries, 'vtagGroup', [group.id]);
      await writeIntoBills(queries, account, keyId, atOnce);
    });
  }),

  route(
    'POST',
    '/v1/qan/vt/account/:accountId/key/:keyId/mode',
    { body: z.object({ mode: z.enum(['dim', 'resource']) }) },
    async call => {
      const { accountId, keyId } = call.params;
      const account = await ownAccount(call, accountId);
      await tagOf(call, keyId);
      // Only the switch to resources has a precondition; dimensions are accepted for any account.
      if (call.body.mode === 'resource' && !account.data.hasResourceBill) {
        throw invalid('The bills of this account know no single resources');
      }
      // The outer object and the modes of other tags are copied along, because the change sets ext
      // as a whole and would otherwise lose them.
      const vtagKeyMode = { ...account.data.ext?.vtagKeyMode, [keyId]: call.body.mode };
      await changeRecord(call.engine.database, 'account', accountId, { ext: { ...account.data.ext, vtagKeyMode } });
    },
  ),

  route('POST', '/v1/qan/vt/resource/raw', { body: unitsBody }, async call => {
    const { accountId, keyId, month, excludeTaggedKeyId, onlyValId, search, sortBy, sortDesc } = call.body;
    const { page, pageSize } = call.body.scope.paginator;
    const source = await call.engine.ready();
    const account = await ownAccount(call, accountId);
    const tags = await ownRecords(call, 'vtag');
    const byDimList = isByDimension(account, keyId);
    const [units, values] = await Promise.all([
      unitsOf(source, account, { byDimList, month, includes: call.body.includes }),
      unitValues(source, account, byDimList),
    ]);
    // Gives undefined for a unit without a value of that tag, and also when the tag has no entry
    // at all.
    const valueOf = (id: string, unitId: string) => values.find(each => each.keyId === id)?.valueOf(unitId);
    const found = units.filter(
      unit =>
        (!excludeTaggedKeyId || valueOf(excludeTaggedKeyId, unit.id) === undefined) &&
        (!onlyValId || valueOf(keyId, unit.id) === onlyValId) &&
        (!search || searchText(unit, byDimList).includes(search)),
    );
    // Sorting by value goes by the displayed name instead of the id. An unknown tag gives an empty
    // map, and then all names are empty.
    const names = new Map(tags.find(({ id }) => id === keyId)?.data.values.map(({ id, value }) => [id, value]));
    const sortText = sortTextOf(sortBy, account, unit => names.get(valueOf(keyId, unit.id) ?? '') ?? '');
    // The sort text is worked out once for each unit and not again at every comparison.
    const sorted = found
      .map(unit => ({ unit, text: sortText(unit) }))
      .sort((one, other) => one.text.localeCompare(other.text) * (sortDesc ? -1 : 1));
    // Page 2 with 10 units takes positions 10 to 19, while the total counts all found units. The
    // names in sameDims are dimensions whose key is equal in every found unit, on all pages; with
    // fewer than two units there are none, as nothing can be compared.
    return {
      list: sorted.slice((page - 1) * pageSize, page * pageSize).map(({ unit }) => ({
        mrn: unit.id,
        ...(byDimList ? { dimListId: unit.id } : resourceFields(unit)),
        dimList: unit.dims,
        lastMonth: unit.lastMonth,
        vTagList: tags.flatMap(({ id, data }) => {
          const value = data.values.find(each => each.id === valueOf(id, unit.id));
          return value ? [{ keyId: id, key: data.key, valueId: value.id, value: value.value }] : [];
        }),
      })),
      total: found.length,
      byDimList,
      sameDims: rowDimensions(account).filter(
        (_name, index) => found.length > 1 && new Set(found.map(unit => unit.dims[index]!.groupKey.key)).size === 1,
      ),
    };
  }),

  route('POST', '/v1/qan/vt/coverage', { body: coverageBody }, async call => {
    const { accountId, keyId, start, end, byMonth } = call.body;
    const account = await ownAccount(call, accountId);
    // Not every provider's bills can be taken apart so far.
    if (!account.data.groups?.includes('vtag')) return { supported: false };
    const { database, today } = await call.engine.ready();
    // The left join keeps charges without a value, so the total covers everything and assigned
    // only the part with a value, or 0 if there is none. Amounts are divided by 100, so 1250
    // becomes 12.5. An empty start reaches back to 1970 and an empty end stops at today.
    const months = await database.rows<{ month: string; assigned: number; total: number }>(sql`
      select to_char(day, 'YYYY-MM') as month, sum(invoice - coupon) / 100.0 as total,
        coalesce(sum(invoice - coupon) filter (where value_id is not null), 0) / 100.0 as assigned
      from billed_charges as charges left join tagged_items on tagged_items.item = charges.item and key_id = ${keyId} and ${inForce}
      where account = ${account.number} and day between ${start ? `${start}-01` : '1970-01-01'} and ${end ? lastDayOf(end) : today}
      group by 1 order by 1`);
    // Rounds to two decimals after adding, since adding fractions leaves traces: 0.1 and 0.2 give
    // 0.30000000000000004, which becomes 0.3.
    const sum = (field: 'assigned' | 'total') =>
      Math.round(months.reduce((total, month) => total + month[field], 0) * 100) / 100;
    return {
      supported: true,
      coverage: { assigned: sum('assigned'), total: sum('total'), ...(byMonth ? { months } : {}) },
    };
  }),
];

/** One job at a time rewrites an account's bills, whatever is saved while it begins. */
async function startApplying(queries: Queries, accountId: string): Promise<void> {
  const jobs = await listRecords(queries, 'job', { having: { type: 'vtag_apply', accounts: [accountId] } });
  // A job younger than one second serves further saves as well. With a job created at 0 ms, a save
  // at 400 ms starts none and one at 1500 ms starts another.
  const running = jobs.some(({ createdAt }) => Date.now() - Date.parse(createdAt) < 1000);
  if (!running) await startJob(queries, 'vtag_apply', [accountId], { seconds: applySeconds });
}

const ownGroup = (call: Caller, groupId: string) => ownRecord(call, 'vtagGroup', groupId, 'Group');

/**
 * The first item speaks for the unit, so it must have one. The alias is left empty where the
 * resource name merely repeats the id.
 */
const resourceFields = ({ items: [item] }: Unit) => ({
  resourceId: item!.resourceId,
  alias: item!.resourceName === item!.resourceId ? '' : item!.resourceName,
});

/**
 * Line breaks between the parts keep a search word from matching across the end of one and the
 * start of the next. Resource names count only when units are single resources.
 */
function searchText({ items: [item], dims }: Unit, byDimList: boolean): string {
  const resource = byDimList ? [] : [item!.mrn, item!.resourceName];
  return [...resource, ...dims.flatMap(({ groupKey }) => [groupKey.key, groupKey.desc])].join('\n').toLowerCase();
}

/**
 * Turns the column into a function from unit to text, because the caller compares with
 * localeCompare. No column means the last month, and an unknown one is refused before any sorting
 * begins.
 */
function sortTextOf(sortBy: string, account: Stored<'account'>, valueName: (unit: Unit) => string) {
  if (sortBy === 'value') return valueName;
  if (sortBy === '' || sortBy === 'lastMonth') return ({ lastMonth }: Unit) => lastMonth;
  if (!rowDimensions(account).includes(sortBy)) throw invalid(`Unknown column "${sortBy}"`);
  const dimension = dimensionOf(sortBy);
  // Takes the key from the first item, which stands for all items of the unit.
  return ({ items }: Unit) => dimension(items[0]!).key;
}
