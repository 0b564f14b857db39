/*
 * Creates, reads, changes and deletes organisations, their cost centres and the mounts that place
 * one organisation in another. Handlers that change an existing organisation begin with ownDomain,
 * while those that a holder of a share may use begin with readableDomain. Trees are built anew by
 * treeOf for each request that needs one. Twins, circles and foreign units are refused by
 * functions that throw, so they have to be awaited before the record is written. Deleting gathers
 * everything that hangs on the organisation or cost centre into one transaction.
 */
import { z } from 'zod';
import { ownerOf, ownRecords, type Caller } from '../access.ts';
import { ownDomain, readableDomain, refuseForeignUnit, rulesetsOf } from '../allocation/domains.ts';
import { forgetRulesets, forgetUnits } from '../allocation/rules.ts';
import { everyNode, flat, nodeIn, treeOf } from '../allocation/tree.ts';
import type { Queries } from '../database.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeMatching, removeRecords } from '../records.ts';
import { conflict, forbidden, notFound, route, type Route } from '../router.ts';
import { removeOrganisationDependents, removeUnitDependents } from './unitDependents.ts';

/**
 * The name is trimmed before its length is checked, so a name of blanks is refused as missing.
 */
const named = z.object({ name: z.string().trim().min(1, 'A name is missing'), desc: z.string().default('') });
/** Paths of cost centres are written with "/" in between. */
const namedUnit = named.refine(({ name }) => !name.includes('/'), 'A name can\'t contain "/"');

/**
 * Only the remote organisation has to be given; the other fields become '' when they are missing,
 * so a stored mount has them all.
 */
const mountBody = z.object({
  domainIdRemote: z.string(),
  unitIdRemote: z.string().default(''),
  rulesetIdRemote: z.string().default(''),
  parentId: z.string().default(''),
  nameOverride: z.string().default(''),
});

/** Organisations, their trees of cost centres, and what is mounted into them. */
export const organisations: Route[] = [
  route('GET', '/v1/qan/domain', {}, async call => ({
    domainList: (await ownRecords(call, 'domain')).map(({ id, data }) => ({ id, ...data })),
  })),

  route('PUT', '/v1/qan/domain', { body: named }, async call => {
    const { engine, body } = call;
    const domain = await addRecord(engine.database, 'domain', body, { owner: ownerOf(call) });
    // A new organisation gets a ruleset at once, so the lists of rulesets aren't empty from the
    // start.
    await addRecord(engine.database, 'ruleset', { domainId: domain.id, name: 'Default' });
    return { domain: { id: domain.id, ...body } };
  }),

  route('GET', '/v1/qan/domain/:domainId', {}, async call => {
    const { domain } = await readableDomain(call, call.params.domainId);
    return {
      domainDetail: { domainName: domain.data.name, ruleset: await namedRulesets(call.engine.database, domain.id) },
    };
  }),

  route('POST', '/v1/qan/domain/:domainId', { body: named.omit({ desc: true }) }, async call => {
    await ownDomain(call, call.params.domainId);
    // The schema leaves desc out on purpose of the change: with it, a missing description would
    // default to '' and replace the stored one.
    await changeRecord(call.engine.database, 'domain', call.params.domainId, call.body);
  }),

  route('DELETE', '/v1/qan/domain/:domainId', {}, async call => {
    const { id: domainId } = await ownDomain(call, call.params.domainId);
    // Each step uses the transaction's own queries, so a failure at any of them undoes those
    // before it.
    await call.engine.database.transaction(async queries => {
      await removeOrganisationDependents(queries, domainId);
      // The rulesets must be read before the loop below removes them, because forgetRulesets needs
      // their ids.
      const rulesets = await rulesetsOf(queries, domainId);
      await forgetRulesets(
        queries,
        rulesets.map(({ id }) => id),
      );
      for (const kind of ['unit', 'mount', 'ruleset'] as const) await removeMatching(queries, kind, { domainId });
      await removeRecords(queries, 'domain', [domainId]);
    });
  }),

  route('GET', '/v1/qan/domain/:domainId/unit', {}, async call => {
    // This list is for an organisation's own people; whoever holds a share reads the tree.
    const domain = await ownDomain(call, call.params.domainId);
    const tree = await treeOf(call.engine.database, domain);
    // The same nodes in two forms, as a plain list and nested.
    return { list: flat(tree), tree };
  }),

  route('GET', '/v1/qan/domain/:domainId/unit/:unitId?/tree', {}, async call => {
    const { domain, unitId: granted } = await readableDomain(call, call.params.domainId);
    const whole = await treeOf(call.engine.database, domain);
    // A grant for one unit makes that unit the root. If B lies below A and C below B, a holder of
    // B finds C, doesn't find A, and gets B when asking for the whole. A granted unit that is no
    // longer in the tree leaves nothing to read.
    const allowed = granted ? nodeIn(whole, granted) : whole;
    // The organisation's own id stands for all of it, as nothing does.
    const wanted = [domain.id, ''].includes(call.params.unitId)
      ? allowed
      : allowed && nodeIn(allowed, call.params.unitId);
    // Whoever holds a single unit gets the same refusal for a unit outside the grant and for one
    // that doesn't exist. Other readers learn that it isn't there.
    if (!wanted) throw granted ? forbidden() : notFound('Cost centre');
    return { tree: wanted };
  }),

  route(
    'PUT',
    '/v1/qan/domain/:domainId/unit',
    { body: namedUnit.and(z.object({ parentId: z.string().default('') })) },
    async call => {
      const { database } = call.engine;
      const { id: domainId } = await ownDomain(call, call.params.domainId);
      // A cost centre at the top is stored with parentId '', even if the request names the
      // organisation as its parent. The search for twins compares parentId as well, so two
      // spellings of the top would let the same name in twice.
      const parentId = call.body.parentId === domainId ? '' : call.body.parentId;
      await refuseTwin(database, { domainId, parentId, name: call.body.name });
      // The parentId from above stands after the body, so it replaces the one that was sent.
      await addRecord(database, 'unit', { ...call.body, domainId, parentId });
    },
  ),

  route('POST', '/v1/qan/domain/:domainId/unit', { body: namedUnit.and(z.object({ id: z.string() })) }, async call => {
    const { database } = call.engine;
    await ownDomain(call, call.params.domainId);
    const { id, ...change } = call.body;
    const unit = await findRecord(database, 'unit', id);
    // An id that doesn't exist and one from another organisation end the same way, as undefined
    // and a foreign domainId both differ from the path's.
    if (unit?.data.domainId !== call.params.domainId) throw notFound('Cost centre');
    // An unchanged name isn't checked, since the search would find the unit itself and refuse a
    // change of the description alone.
    if (unit.data.name !== change.name) await refuseTwin(database, { ...unit.data, name: change.name });
    await changeRecord(database, 'unit', id, change);
  }),

  route('DELETE', '/v1/qan/domain/:domainId/unit/:unitId', {}, async call => {
    const { database } = call.engine;
    const domain = await ownDomain(call, call.params.domainId);
    const unit = nodeIn(await treeOf(database, domain), call.params.unitId);
    // What is mounted shows up in the tree as well, but it can't be deleted as a cost centre; it
    // leaves through unmount.
    if (!unit || unit.mountPoint) throw notFound('Cost centre');
    const below = flat(unit).map(({ id }) => id);
    // Nodes without a mount point give an empty list, which flatMap drops, so only ids of mounts
    // remain.
    const mounts = everyNode(unit).flatMap(({ mountPoint }) => mountPoint?.id ?? []);
    // The ids were all gathered from the tree beforehand, so no step here has to look for children
    // of units that are already gone.
    await database.transaction(async queries => {
      await removeUnitDependents(
        queries,
        everyNode(unit).map(({ id }) => id),
      );
      await forgetUnits(queries, below);
      await removeRecords(queries, 'mount', mounts);
      await removeRecords(queries, 'unit', below);
    });
  }),

  route('POST', '/v1/qan/domain/:domainId/mount', { body: mountBody }, async call => {
    const { id: domainId } = await ownDomain(call, call.params.domainId);
    const parentId = call.body.parentId === domainId ? '' : call.body.parentId;
    // refuseCircle would stop this too, but its message speaks of a larger organisation around
    // this one.
    if (call.body.domainIdRemote === domainId) throw conflict('An organisation cannot be mounted into itself');
    // The caller has to own both ends; being able to read the remote organisation isn't enough.
    const source = await ownDomain(call, call.body.domainIdRemote);
    await refuseCircle(call.engine.database, domainId, source.id);
    await refuseForeignUnit(call.engine.database, source, call.body.unitIdRemote);
    await addRecord(call.engine.database, 'mount', { ...call.body, domainId, parentId });
  }),

  route('POST', '/v1/qan/domain/:domainId/unmount', { body: z.object({ id: z.string() }) }, async call => {
    // The id comes from the body, so it is first tied to the organisation in the path. Otherwise
    // it could name a mount in somebody else's.
    await ownMount(call, call.body.id);
    await removeRecords(call.engine.database, 'mount', [call.body.id]);
  }),

  route(
    'POST',
    '/v1/qan/domain/:domainId/mount/update',
    { body: z.object({ id: z.string(), nameOverride: z.string() }) },
    async call => {
      await ownMount(call, call.body.id);
      // Only the name is picked from the body, which keeps the id out of the stored data.
      await changeRecord(call.engine.database, 'mount', call.body.id, { nameOverride: call.body.nameOverride });
    },
  ),

  route('GET', '/v1/qan/domain/:domainId/ruleset', {}, async call => {
    // Holders of a share get this list too, unlike the list of cost centres.
    const { domain } = await readableDomain(call, call.params.domainId);
    return { list: await namedRulesets(call.engine.database, domain.id), domainName: domain.data.name };
  }),
];

/**
 * Throws unless the caller owns the organisation and the mount lies directly in it. A missing
 * mount gives undefined in the comparison and is refused likewise.
 */
async function ownMount(call: Caller & { params: { domainId: string } }, id: string): Promise<void> {
  await ownDomain(call, call.params.domainId);
  const mount = await findRecord(call.engine.database, 'mount', id);
  if (mount?.data.domainId !== call.params.domainId) throw notFound('Mount');
}

async function namedRulesets(queries: Queries, domainId: string) {
  return (await rulesetsOf(queries, domainId)).map(({ id, data }) => ({ id, name: data.name }));
}

/**
 * The same name is fine below another parent; only a unit with equal organisation, parent and name
 * counts as a twin.
 */
async function refuseTwin(queries: Queries, unit: { domainId: string; parentId: string; name: string }): Promise<void> {
  const { domainId, parentId, name } = unit;
  const twins = await listRecords(queries, 'unit', { having: { domainId, parentId, name } });
  if (twins.length > 0) throw conflict(`There is a cost centre "${name}" here already`);
}

/** An organisation that is mounted here, at whatever distance, can't bear this one's costs too. */
async function refuseCircle(
  queries: Queries,
  domainId: string,
  remote: string,
  seen = new Set<string>(),
): Promise<void> {
  // Say B already holds a mount of A, and B is now to be mounted into A. The walk starts at B,
  // finds A among its mounts, and the next call throws here.
  if (remote === domainId) throw conflict('This organisation is part of the one that you want to mount');
  if (seen.has(remote)) return;
  // One set is passed through the whole walk, so an organisation that is reached by two ways is
  // searched once and the walk comes to an end.
  seen.add(remote);
  for (const { data } of await listRecords(queries, 'mount', { having: { domainId: remote } })) {
    await refuseCircle(queries, domainId, data.domainIdRemote, seen);
  }
}
