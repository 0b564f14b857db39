import { grantOf, ownRecord, type Caller } from '../access.ts';
import type { Queries } from '../database.ts';
import { findRecord, listRecords, type Stored } from '../records.ts';
import { forbidden, notFound } from '../router.ts';
import { sql } from '../sql.ts';
import { nodeIn, everyNode, treeOf, type UnitNode } from './tree.ts';

export const ownDomain = (call: Caller, domainId: string): Promise<Stored<'domain'>> =>
  ownRecord(call, 'domain', domainId, 'Organisation');

/** A cost centre must belong to its organisation; "" stands for all of them. */
export async function refuseForeignUnit(queries: Queries, domain: Stored<'domain'>, unitId: string): Promise<void> {
  if (unitId && !nodeIn(await treeOf(queries, domain), unitId)) throw notFound('Cost centre');
}

/** An organisation of the caller's, or one that a grant opens: as a whole or one of its cost centres. */
export async function readableDomain(
  call: Caller,
  domainId: string,
): Promise<{ domain: Stored<'domain'>; unitId: string }> {
  if (!call.accessId) return { domain: await ownDomain(call, domainId), unitId: '' };
  const { data } = await grantOf(call.engine.database, call.user, call.accessId);
  if (data.targetType !== 'unit' || data.attributes.domainId !== domainId) throw forbidden();
  const domain = await findRecord(call.engine.database, 'domain', domainId);
  if (!domain) throw notFound('Organisation');
  return { domain, unitId: data.attributes.unitId ?? '' };
}

/** The cost centres that a grant of one of them opens; undefined where nothing narrows the organisation. */
export async function grantedUnits(
  queries: Queries,
  domain: Stored<'domain'>,
  unitId: string,
): Promise<ReadonlySet<string> | undefined> {
  if (!unitId) return undefined;
  const shared = nodeIn(await treeOf(queries, domain), unitId);
  return new Set(shared ? everyNode(shared).map(({ id }) => id) : []);
}

export function rulesetsOf(queries: Queries, domainId: string): Promise<Stored<'ruleset'>[]> {
  return listRecords(queries, 'ruleset', { having: { domainId } });
}

export async function rulesetOf(queries: Queries, domainId: string, rulesetId: string): Promise<Stored<'ruleset'>> {
  const ruleset = await findRecord(queries, 'ruleset', rulesetId);
  if (ruleset?.data.domainId !== domainId) throw notFound('Ruleset');
  return ruleset;
}

/** Part of an organisation, under one of its rulesets. */
export type Scope = { domain: Stored<'domain'>; ruleset: Stored<'ruleset'>; unitId: string };

/** What a request about an organisation's costs may read, and which cost centre it means. */
export async function readableScope(
  call: Caller,
  { domainId, unitId, rulesetId }: { domainId: string; unitId: string; rulesetId: string },
): Promise<Scope> {
  const { domain, unitId: granted } = await readableDomain(call, domainId);
  const { database } = call.engine;
  const [tree, ruleset] = await Promise.all([
    treeOf(database, domain),
    rulesetId ? rulesetOf(database, domainId, rulesetId) : rulesetsOf(database, domainId).then(([first]) => first),
  ]);
  if (!ruleset) throw notFound('Ruleset');
  const unit = [domain.id, ''].includes(unitId)
    ? tree
    : (nodeIn(tree, unitId) ??
      (await mountedNode(call, tree, unitId)) ??
      (ruleset && (await lockedNode(database, ruleset.id, unitId))));
  if (granted) {
    const allowed = nodeIn(tree, granted);
    if (!allowed || !unit || !everyNode(allowed).includes(unit)) throw forbidden();
  }
  if (!unit) throw notFound('Cost centre');
  return { domain, ruleset, unitId: unit.id };
}

/** What was deleted since a month was locked still has its costs there. */
async function lockedNode(queries: Queries, rulesetId: string, id: string): Promise<UnitNode | undefined> {
  const months = await queries.rows<{ tree: UnitNode }>(sql`
    select book -> 'tree' as tree from ruleset_months where ruleset_id = ${rulesetId} and locked`);
  const nodes = months.flatMap(({ tree }) => everyNode(tree));
  return nodes.find(node => node.id === id || (node.mountPoint && id.startsWith(`${node.mountPoint.id}-`)));
}

/**
 * Details of a mounted account are asked for by the mount point's id, "-" and the id of what is mounted. Both may have a
 * "-" in them, so that only the known ones can tell.
 */
async function mountedNode({ engine }: Caller, tree: UnitNode, id: string): Promise<UnitNode | undefined> {
  const mounts = await listRecords(engine.database, 'mount', { having: { domainId: tree.id } });
  const mount = mounts.find(({ id: own, data }) => id === `${own}-${data.unitIdRemote || data.domainIdRemote}`);
  return mount && everyNode(tree).find(({ mountPoint }) => mountPoint?.id === mount.id);
}
