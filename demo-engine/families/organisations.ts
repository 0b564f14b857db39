/*
 * Serves the routes under /v1/qan/domain, through which organisations, their cost centres, mounts
 * and rulesets are kept as records. Handlers first settle access: ownDomain admits the caller's
 * own organisations, while readableDomain also accepts a grant and says which cost centre it is
 * limited to. Units and mounts are stored flat, with a parentId, and treeOf builds the nested tree
 * from them on each request; nodeIn, flat and mountsIn then walk that tree. Deletions have to
 * clear the allocations table as well, since it refers to units and rulesets by id. progressOf
 * compares the charges of a month with these allocations.
 */
import { z } from 'zod';
import { grantOf, isOwn, type Caller } from '../access.ts';
import { loadRates } from '../bills/rates.ts';
import type { Queries } from '../database.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { conflict, forbidden, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';

/**
 * The name is trimmed before its length is checked, so a name of blanks alone is refused.
 */
const named = z.object({ name: z.string().trim().min(1, 'A name is missing'), desc: z.string().default('') });

/**
 * An empty string has a meaning in these fields: without unitIdRemote the whole source
 * organisation is mounted, without parentId the mount hangs at the root, and without nameOverride
 * it shows the name of its source.
 */
const mountBody = z.object({
  domainIdRemote: z.string(),
  unitIdRemote: z.string().default(''),
  rulesetIdRemote: z.string().default(''),
  parentId: z.string().default(''),
  nameOverride: z.string().default(''),
});

/** Organisations, their trees of cost centres, what is mounted into them, and how far their costs are allocated. */
export const organisations: Route[] = [
  route('GET', '/v1/qan/domain', {}, async ({ engine, user }) => {
    const domains = await listRecords(engine.database, 'domain');
    return { domainList: domains.filter(domain => isOwn(domain, user)).map(({ id, data }) => ({ id, ...data })) };
  }),

  route('PUT', '/v1/qan/domain', { body: named }, async ({ engine, body }) => {
    const domain = await addRecord(engine.database, 'domain', body);
    // Accounts are bound to rulesets, so a new organisation starts with one that has no accounts
    // yet.
    await addRecord(engine.database, 'ruleset', { domainId: domain.id, name: 'Default', accounts: [] });
    return { domain: { id: domain.id, ...body } };
  }),

  route('GET', '/v1/qan/domain/:domainId', {}, async call => {
    const { domain } = await readableDomain(call, call.params.domainId);
    return {
      domainDetail: { domainName: domain.data.name, ruleset: await rulesetsOf(call.engine.database, domain.id) },
    };
  }),

  route('POST', '/v1/qan/domain/:domainId', { body: named.omit({ desc: true }) }, async call => {
    // Since desc is omitted from the body's schema, a rename leaves the stored description alone.
    await ownDomain(call, call.params.domainId);
    await changeRecord(call.engine.database, 'domain', call.params.domainId, call.body);
  }),

  route('DELETE', '/v1/qan/domain/:domainId', {}, async call => {
    const { database } = call.engine;
    const { id: domainId } = await ownDomain(call, call.params.domainId);
    // Only what lies in this organisation goes. A mount in another organisation that points here
    // has that other organisation's domainId, so it stays and shows up in its tree as broken.
    for (const kind of ['unit', 'mount', 'ruleset'] as const) {
      const records = await listRecords(database, kind, { having: { domainId } });
      const ids = records.map(({ id }) => id);
      // Allocations are rows of a table of their own, found by ruleset id, so removing the
      // rulesets would not take them along.
      if (kind === 'ruleset') await database.rows(sql`delete from allocations where ruleset_id = any(${ids})`);
      await removeRecords(database, kind, ids);
    }
    await removeRecords(database, 'domain', [domainId]);
  }),

  route('GET', '/v1/qan/domain/:domainId/unit', {}, async call => {
    // This list is for an organisation's own people; whoever holds a share reads the tree.
    const domain = await ownDomain(call, call.params.domainId);
    // The list begins with the organisation itself, named "/", and leaves out mounts, because flat
    // follows children only.
    const tree = await treeOf(call.engine.database, domain);
    return { list: flat(tree), tree };
  }),

  route('GET', '/v1/qan/domain/:domainId/unit/:unitId?/tree', {}, async call => {
    const { domain, unitId: granted } = await readableDomain(call, call.params.domainId);
    const whole = await treeOf(call.engine.database, domain);
    // A grant for one cost centre cuts the tree down before the wanted node is looked up, so
    // nothing outside that branch can be found. If the granted cost centre no longer exists,
    // allowed is undefined and the call ends as forbidden. With a grant for "u1", asking for the
    // organisation's own id gives the tree of "u1", not the whole.
    const allowed = granted ? nodeIn(whole, granted) : whole;
    // The organisation's own id stands for all of it, as nothing does.
    const wanted = [domain.id, ''].includes(call.params.unitId)
      ? allowed
      : allowed && nodeIn(allowed, call.params.unitId);
    // Under a grant for a cost centre, an id that exists elsewhere and one that exists nowhere get
    // the same answer.
    if (!wanted) throw granted ? forbidden() : notFound('Cost centre');
    return { tree: wanted };
  }),

  route(
    'PUT',
    '/v1/qan/domain/:domainId/unit',
    { body: named.extend({ parentId: z.string().default('') }) },
    async call => {
      const { database } = call.engine;
      const { id: domainId } = await ownDomain(call, call.params.domainId);
      // The tree shows the root with the organisation's id, but units directly below it are stored
      // with an empty parentId. Kept as sent, the id would match no parent in treeOf and the unit
      // would not appear.
      const parentId = call.body.parentId === domainId ? '' : call.body.parentId;
      await refuseTwin(database, { domainId, parentId, name: call.body.name });
      await addRecord(database, 'unit', { ...call.body, domainId, parentId });
    },
  ),

  route('POST', '/v1/qan/domain/:domainId/unit', { body: named.extend({ id: z.string() }) }, async call => {
    const { database } = call.engine;
    await ownDomain(call, call.params.domainId);
    // The id only selects the record and must not end up in its data. The rest always has a desc:
    // if the caller leaves it out, the schema supplies "", which replaces the stored one.
    const { id, ...change } = call.body;
    const unit = await findRecord(database, 'unit', id);
    // A missing unit gives undefined here, which differs from the path's id too, so this one check
    // covers both an unknown unit and one of another organisation.
    if (unit?.data.domainId !== call.params.domainId) throw notFound('Cost centre');
    // With an unchanged name the unit would find itself as its own twin, and a mere change of
    // description would be refused.
    if (unit.data.name !== change.name) await refuseTwin(database, { ...unit.data, name: change.name });
    await changeRecord(database, 'unit', id, change);
  }),

  route('DELETE', '/v1/qan/domain/:domainId/unit/:unitId', {}, async call => {
    const { database } = call.engine;
    const domain = await ownDomain(call, call.params.domainId);
    const unit = nodeIn(await treeOf(database, domain), call.params.unitId);
    // nodeIn finds mounts as well, under ids such as "mount-7". These are taken away by the
    // unmount route, not here.
    if (!unit || unit.mountPoint) throw notFound('Cost centre');
    // Includes the unit itself and every cost centre under it, at any depth.
    const below = flat(unit).map(({ id }) => id);
    await database.rows(sql`delete from allocations where unit_id = any(${below})`);
    // Mounts inside the branch would otherwise keep a parentId that no unit has, and no tree would
    // show them again.
    await removeRecords(database, 'mount', mountsIn(unit));
    await removeRecords(database, 'unit', below);
  }),

  route('POST', '/v1/qan/domain/:domainId/mount', { body: mountBody }, async call => {
    const { id: domainId } = await ownDomain(call, call.params.domainId);
    // As with units, the root's id is stored as an empty parentId.
    const parentId = call.body.parentId === domainId ? '' : call.body.parentId;
    if (call.body.domainIdRemote === domainId) throw conflict('An organisation cannot be mounted into itself');
    // The source must be the caller's own too; a grant to read it is not enough for mounting it.
    const source = await ownDomain(call, call.body.domainIdRemote);
    // Ensures that the mounted cost centre really lies in the source organisation, as the two ids
    // arrive independently of each other.
    await refuseForeignUnit(call.engine.database, source, call.body.unitIdRemote);
    await addRecord(call.engine.database, 'mount', { ...call.body, domainId, parentId });
  }),

  route('POST', '/v1/qan/domain/:domainId/unmount', { body: z.object({ id: z.string() }) }, async call => {
    await ownMount(call, call.body.id);
    await removeRecords(call.engine.database, 'mount', [call.body.id]);
  }),

  route(
    'POST',
    '/v1/qan/domain/:domainId/mount/update',
    { body: z.object({ id: z.string(), nameOverride: z.string() }) },
    async call => {
      await ownMount(call, call.body.id);
      // An empty override brings back the name of the source.
      await changeRecord(call.engine.database, 'mount', call.body.id, { nameOverride: call.body.nameOverride });
    },
  ),

  route('GET', '/v1/qan/domain/:domainId/ruleset', {}, async call => {
    const { domain } = await readableDomain(call, call.params.domainId);
    return { list: await rulesetsOf(call.engine.database, domain.id), domainName: domain.data.name };
  }),

  route(
    'GET',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/accounts',
    { query: z.object({ month: z.string().default('') }) },
    async call => ({ list: (await ownRuleset(call)).data.accounts }),
  ),

  route(
    'GET',
    '/v1/qan/domain/:domainId/ruleset/:rulesetId/accounts/progress',
    { query: z.object({ month: z.string().default('') }) },
    async call => {
      const ruleset = await ownRuleset(call);
      // For a today of 2026-03-18 and no month in the query, "2026-03" less one month gives
      // "2026-02".
      const { database, today } = await call.engine.ready();
      // The general rule is measured by the last month that is complete.
      const month = call.query.month || addMonths(today.slice(0, 7), -1);
      return { month, currency: 'USD', list: await progressOf(database, ruleset, month, today) };
    },
  ),
];

/**
 * An unknown organisation and one of somebody else give the same error, so the answer doesn't
 * reveal which ids exist.
 */
export async function ownDomain({ engine, user }: Caller, domainId: string): Promise<Stored<'domain'>> {
  const domain = await findRecord(engine.database, 'domain', domainId);
  if (!domain || !isOwn(domain, user)) throw notFound('Organisation');
  return domain;
}

/** A cost centre must belong to its organisation; "" stands for all of them. */
export async function refuseForeignUnit(queries: Queries, domain: Stored<'domain'>, unitId: string): Promise<void> {
  // An empty id returns before the tree is loaded.
  if (unitId && !nodeIn(await treeOf(queries, domain), unitId)) throw notFound('Cost centre');
}

/** An organisation of the caller's, or one that a grant opens: as a whole or one of its cost centres. */
async function readableDomain(call: Caller, domainId: string): Promise<{ domain: Stored<'domain'>; unitId: string }> {
  // Without an access id the caller must own the organisation, and the empty unitId means that
  // nothing is cut off.
  if (!call.accessId) return { domain: await ownDomain(call, domainId), unitId: '' };
  const { data } = await grantOf(call.engine.database, call.user, call.accessId);
  // The grant has to be for a unit and for this very organisation; a grant for another one doesn't
  // open it.
  if (data.targetType !== 'unit' || data.attributes.domainId !== domainId) throw forbidden();
  // Ownership is deliberately not checked here, as the grant takes its place.
  const domain = await findRecord(call.engine.database, 'domain', domainId);
  if (!domain) throw notFound('Organisation');
  return { domain, unitId: data.attributes.unitId ?? '' };
}

/**
 * Mount ids come from the body, so owning the organisation in the path is not enough: the mount
 * must also lie in it.
 */
async function ownMount(call: Caller & { params: { domainId: string } }, id: string): Promise<void> {
  await ownDomain(call, call.params.domainId);
  const mount = await findRecord(call.engine.database, 'mount', id);
  if (mount?.data.domainId !== call.params.domainId) throw notFound('Mount');
}

/**
 * Grants don't count here: the organisation must be the caller's, and the ruleset must belong to
 * it.
 */
async function ownRuleset(
  call: Caller & { params: { domainId: string; rulesetId: string } },
): Promise<Stored<'ruleset'>> {
  await ownDomain(call, call.params.domainId);
  const ruleset = await findRecord(call.engine.database, 'ruleset', call.params.rulesetId);
  if (ruleset?.data.domainId !== call.params.domainId) throw notFound('Ruleset');
  return ruleset;
}

/**
 * Leaves out the bound accounts, so that a reader with a grant sees just ids and names.
 */
async function rulesetsOf(queries: Queries, domainId: string) {
  const rulesets = await listRecords(queries, 'ruleset', { having: { domainId } });
  return rulesets.map(({ id, data }) => ({ id, name: data.name }));
}

/**
 * Names need to differ only among units with the same parent. Two equal siblings would have the
 * same fullName, while "/Shop/Web" and "/Data/Web" can exist side by side.
 */
async function refuseTwin(queries: Queries, unit: { domainId: string; parentId: string; name: string }): Promise<void> {
  const { domainId, parentId, name } = unit;
  const twins = await listRecords(queries, 'unit', { having: { domainId, parentId, name } });
  if (twins.length > 0) throw conflict(`There is a cost centre "${name}" here already`);
}

/**
 * A node with a mountPoint stands for something mounted from another organisation. Its own id has
 * the prefix "mount-", whereas mountPoint.id is the bare id of the record, which the routes for
 * unmounting and renaming expect.
 */
export type UnitNode = {
  id: string;
  shortName: string;
  fullName: string;
  children?: UnitNode[];
  mounts?: UnitNode[];
  mountPoint?: { id: string; broken: boolean };
};

/** The whole organisation; its root has the organisation's own id. */
export async function treeOf(queries: Queries, domain: Stored<'domain'>): Promise<UnitNode> {
  const having = { domainId: domain.id };
  const [units, mounts] = await Promise.all([
    listRecords(queries, 'unit', { having }),
    listRecords(queries, 'mount', { having }),
  ]);
  // Keeps the order of mounts, so that sources[index] belongs to mounts[index].
  const sources = await Promise.all(
    mounts.map(({ data }) =>
      data.unitIdRemote
        ? findRecord(queries, 'unit', data.unitIdRemote)
        : findRecord(queries, 'domain', data.domainIdRemote),
    ),
  );
  // Calls itself for each unit with that unit's id as the next parent, and so collects the whole
  // branch.
  const below = (parentId: string, path: string): Pick<UnitNode, 'children' | 'mounts'> => ({
    children: units
      .filter(({ data }) => data.parentId === parentId)
      .map(({ id, data }) => {
        // The path starts empty, so "Shop" becomes "/Shop" and "Web" below it "/Shop/Web".
        const fullName = `${path}/${data.name}`;
        return { id, shortName: data.name, fullName, ...below(id, fullName) };
      }),
    mounts: mounts.flatMap(({ id, data }, index) => {
      // Mounts of other parents are dropped inside flatMap because a filter before it would shift
      // the index away from that of sources.
      if (data.parentId !== parentId) return [];
      const source = sources[index];
      const shortName = data.nameOverride || (source?.data.name ?? '');
      // Only the mount point appears, without the cost centres of its source. It is broken if the
      // source's record is gone, and then has an empty name unless there is an override.
      return [{ id: `mount-${id}`, shortName, fullName: `${path}/${shortName}`, mountPoint: { id, broken: !source } }];
    }),
  });
  return { id: domain.id, shortName: domain.data.name, fullName: '/', ...below('', '') };
}

/**
 * Depth first, each node before its children; mounts are passed over.
 */
function flat(node: UnitNode): { id: string; name: string }[] {
  return [{ id: node.id, name: node.fullName }, ...(node.children ?? []).flatMap(flat)];
}

/**
 * Gives the ids of the records, not those of the nodes. Every node under mounts is built with a
 * mountPoint, which is why the assertion holds.
 */
function mountsIn(node: UnitNode): string[] {
  return [...(node.mounts ?? []).map(({ mountPoint }) => mountPoint!.id), ...(node.children ?? []).flatMap(mountsIn)];
}

/**
 * Searches depth first, children before mounts, and can return the start node itself.
 */
function nodeIn(node: UnitNode, id: string): UnitNode | undefined {
  if (node.id === id) return node;
  for (const below of [...(node.children ?? []), ...(node.mounts ?? [])]) {
    const found = nodeIn(below, id);
    if (found) return found;
  }
  return undefined;
}

/** Per bound account, what a month cost and how much of it has a cost centre, in dollars. */
async function progressOf(queries: Queries, ruleset: Stored<'ruleset'>, month: string, today: string) {
  const accounts = ruleset.data.accounts.map(({ accountId }) => accountId);
  const rates = await loadRates(queries, today);
  // Coverage is added up per item and capped at 1, so 0.7 and 0.6 count as fully assigned and not
  // as 1.3. The left join keeps charges without any allocation, and coalesce gives them a share of
  // 0: they raise the total but not the assigned part. A charge of 1000 with shares of 0.25 and
  // 0.5 adds 750 to assigned.
  const sums = await queries.rows<{ accountId: string; currency: string; total: number; assigned: number }>(sql`
    with shares as (select item, least(sum(coverage), 1) as share from allocations where ruleset_id = ${ruleset.id} group by item)
    select records.id as "accountId", data ->> 'currency' as currency, sum(invoice - coupon) as total,
      sum((invoice - coupon) * coalesce(share, 0)) as assigned
    from charges join records on number = account left join shares using (item)
    where kind = 'account' and records.id = any(${accounts}) and day between ${`${month}-01`} and ${lastDayOf(month)}
    group by 1, 2`);
  // Follows the order of the ruleset's accounts and leaves out those without charges in the month.
  return accounts.flatMap(accountId => {
    const sum = sums.find(entry => entry.accountId === accountId);
    if (!sum) return [];
    // Sums are in hundredths, hence the division; dollars then rounds to two places. With a rate
    // of 1.1, 12344 becomes 135.784 and is returned as 135.78.
    const factor = rates.factor(sum.currency, 'USD', month) / 100;
    const dollars = (cents: number) => Math.round(cents * factor * 100) / 100;
    return [{ accountId, total: dollars(sum.total), assigned: dollars(sum.assigned) }];
  });
}
