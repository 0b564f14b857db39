/*
 * Handles who may see which accounts and cost centres. A grant ties a holder to a target; the
 * holder is either a recipient, meaning a person on the caller's own list, or a team, which keeps
 * the ids of its recipients. The shared routes show what the caller has been given, and the rbac
 * routes manage what the caller gives. Before a grant is written, ownHolder or madeGrant checks
 * the holder's side and refuseForeignTarget the target. The lists are put together in memory from
 * recipients, teams and grants.
 */
import { z } from 'zod';
import { grantOf, holdersOf, ownAccount, ownerOf, ownRecord, ownRecords, type Caller } from '../access.ts';
import type { Queries } from '../database.ts';
import {
  addRecord,
  changeRecord,
  findRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type Stored,
} from '../records.ts';
import { EngineError, notFound, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { findUser, newId } from '../users.ts';
import { filter } from './inputs.ts';
import { ownDomain, refuseForeignUnit } from '../allocation/domains.ts';

/**
 * Missing or null attributes become {}, so later code can read a domainId from them without a
 * check. An update that leaves them out therefore stores {} as well.
 */
const grantBody = z.object({
  targetType: z.enum(['account', 'unit']),
  targetId: z.string().min(1),
  attributes: z
    .object({
      dimensions: z.array(filter).optional(),
      tag: filter.nullish(),
      tags: filter.nullish(),
      domainId: z.string().optional(),
      unitId: z.string().optional(),
    })
    .nullish()
    .transform(value => value ?? {}),
  role: z.string().optional(),
});

const teamBody = z.object({
  teamName: z.string().trim().min(1, 'A team needs a name'),
  teamDesc: z.string().default(''),
});
const teamIds = z.object({ teamIds: z.array(z.string()) });

/** What colleagues share with the caller, and what the caller shares with whom. */
export const sharing: Route[] = [
  route('GET', '/v1/qan/shared/targets', {}, async ({ engine, user }) => {
    // All grants are read once and then sorted out by holder in memory, for the caller as a person
    // and for each team.
    const [{ recipients, teams }, grants] = await Promise.all([
      holdersOf(engine.database, user),
      listRecords(engine.database, 'grant'),
    ]);
    const show = (holder: (id: string) => boolean) =>
      targetsOf(
        engine.database,
        grants.filter(({ data }) => holder(data.holderId)),
      );
    // Grants to the person and grants to a team are kept apart, so an account that is shared in
    // both ways appears in both lists.
    return {
      userTargets: await show(id => recipients.has(id)),
      teamTargetsList: await Promise.all(
        teams.map(async team => ({
          teamId: team.id,
          teamName: team.data.teamName,
          teamDesc: team.data.teamDesc,
          ...(await show(id => id === team.id)),
        })),
      ),
    };
  }),

  route('GET', '/v1/qan/shared/accesses/:accessId', {}, async ({ engine, user, params }) => {
    const grant = await grantOf(engine.database, user, params.accessId);
    return { sharedAccess: { ...shownGrant(grant), ...(await adminOf(engine.database, grant)) } };
  }),

  route('GET', '/v1/qan/rbac/users', {}, async call => ({ rbacUsers: await recipientsOf(call) })),

  route('POST', '/v1/qan/rbac/users', { body: z.object({ userEmail: z.string().trim() }) }, async call => {
    const { engine, user, body } = call;
    const found = await findUser(engine.database, body.userEmail);
    if (!found) throw new EngineError('User not found', { status: 404 });
    if (found.id === user.id) throw new EngineError('You cannot add yourself as a rbac user', { status: 400 });
    const data = { userId: found.id, userName: found.fullName, userEmail: found.email };
    // Adding the same person again gives back the recipient that exists, with its old id, instead
    // of a second one. The name and address in the answer are those of the user as found now.
    const [known] = await ownRecords(call, 'recipient', { userId: found.id });
    const recipient = known ?? (await addRecord(engine.database, 'recipient', data, { owner: ownerOf(call) }));
    return { rbacUser: { rbacUserId: recipient.id, ...data } };
  }),

  route('GET', '/v1/qan/rbac/users/:recipientId', {}, async call => {
    const { recipientId } = call.params;
    // The search runs over the caller's own recipients, so the id of somebody else's is simply not
    // found.
    const rbacUser = (await recipientsOf(call)).find(({ rbacUserId }) => rbacUserId === recipientId);
    if (!rbacUser) throw notFound('User');
    return { rbacUser };
  }),

  route('DELETE', '/v1/qan/rbac/users/:recipientId', {}, async call => {
    const { id } = await ownHolder(call, 'recipient', call.params.recipientId);
    // This has to happen while the recipient still exists, because changeMembers checks that
    // first. Without it the teams would keep the id of someone who is gone.
    await changeMembers(call, undefined, [id], false);
    await removeHolder(call.engine.database, 'recipient', id);
  }),

  route('POST', '/v1/qan/rbac/users/:recipientId/teams', { body: teamIds }, call =>
    changeMembers(call, call.body.teamIds, [call.params.recipientId], true),
  ),

  route('DELETE', '/v1/qan/rbac/users/:recipientId/teams', { body: teamIds }, call =>
    changeMembers(call, call.body.teamIds, [call.params.recipientId], false),
  ),

  route('GET', '/v1/qan/rbac/teams', {}, async call => {
    const [teams, grants] = await Promise.all([ownRecords(call, 'team'), ownRecords(call, 'grant')]);
    return {
      rbacTeamSummaries: teams.map(({ id, data }) => ({
        rbacTeamId: id,
        teamName: data.teamName,
        teamDesc: data.teamDesc,
        memberCount: data.members.length,
        accessCount: grants.filter(grant => grant.data.holderId === id).length,
      })),
    };
  }),

  route('POST', '/v1/qan/rbac/teams', { body: teamBody }, async call => {
    const { engine, body } = call;
    // A team begins without members; they are put in through changeMembers.
    const team = await addRecord(engine.database, 'team', { ...body, members: [] }, { owner: ownerOf(call) });
    return { rbacTeam: { rbacTeamId: team.id, ...body } };
  }),

  route('GET', '/v1/qan/rbac/teams/:teamId', {}, async call => {
    const team = await ownHolder(call, 'team', call.params.teamId);
    const users = await recipientsOf(call);
    const grants = await ownRecords(call, 'grant', { holderId: team.id });
    // The team stores only ids. Names and addresses come from the caller's recipients, and an id
    // that isn't among them drops out of the list.
    const members = users
      .filter(({ rbacUserId }) => team.data.members.includes(rbacUserId))
      .map(({ rbacUserId, userName, userEmail }) => ({ rbacUserId, userName, userEmail }));
    const access = await namedGrants(call.engine.database, grants);
    return {
      rbacTeam: { rbacTeamId: team.id, teamName: team.data.teamName, teamDesc: team.data.teamDesc, members, access },
    };
  }),

  route('PUT', '/v1/qan/rbac/teams/:teamId', { body: teamBody }, async call => {
    const { id } = await ownHolder(call, 'team', call.params.teamId);
    // The body has no members, so renaming a team doesn't touch who is in it.
    await changeRecord(call.engine.database, 'team', id, call.body);
  }),

  route('DELETE', '/v1/qan/rbac/teams/:teamId', {}, async call => {
    const { id } = await ownHolder(call, 'team', call.params.teamId);
    await removeHolder(call.engine.database, 'team', id);
  }),

  route('POST', '/v1/qan/rbac/teams/:teamId/members', { body: z.object({ rbacUserIds: z.array(z.string()) }) }, call =>
    changeMembers(call, [call.params.teamId], call.body.rbacUserIds, true),
  ),

  ...(['users', 'teams'] as const).flatMap(grantRoutes),
];

/** Grants to users and to teams are written alike; the ids of a team's begin "rta". */
function grantRoutes(holders: 'users' | 'teams'): Route[] {
  // The path speaks of users, while their records are of the kind "recipient".
  const kind = holders === 'teams' ? 'team' : 'recipient';
  /** One of the holder's grants that the caller made. */
  const madeGrant = async (call: Caller, holderId: string, id: string) => {
    const grant = await ownRecord(call, 'grant', id, 'Share');
    // Owning the grant isn't enough; it must also belong to the holder in the path.
    if (grant.data.holderId !== holderId) throw notFound('Share');
    return grant;
  };
  return [
    route('POST', `/v1/qan/rbac/${holders}/:holderId/access`, { body: grantBody }, async call => {
      const { database } = call.engine;
      const { id: holderId } = await ownHolder(call, kind, call.params.holderId);
      await refuseForeignTarget(call, call.body);
      // The beginning of the id matters later: namedGrants recognises a team's grant by "rta" and
      // only then names the team.
      const id = newId(holders === 'teams' ? 'rta' : 'ra');
      // The signed-in user is noted as the one who shared, apart from the owner of the record.
      // adminOf prefers this note when it names the person behind a grant.
      const grant = { ...call.body, holderId, sharedBy: call.user.id };
      await addRecord(database, 'grant', grant, { id, owner: ownerOf(call) });
    }),
    route(
      'PUT',
      `/v1/qan/rbac/${holders}/:holderId/access`,
      { body: grantBody.extend({ id: z.string() }) },
      async call => {
        const { id, ...change } = call.body;
        await madeGrant(call, call.params.holderId, id);
        // An update can point the grant at another target, so the check is made again. The holder
        // isn't part of the change and stays the same.
        await refuseForeignTarget(call, change);
        await changeRecord(call.engine.database, 'grant', id, change);
      },
    ),
    route('DELETE', `/v1/qan/rbac/${holders}/:holderId/access/:accessId`, {}, async call => {
      const { id } = await madeGrant(call, call.params.holderId, call.params.accessId);
      await removeRecords(call.engine.database, 'grant', [id]);
    }),
  ];
}

/** Someone with whom the caller shares; a colleague's own list is none of the caller's business. */
const ownHolder = <Kind extends 'recipient' | 'team'>(call: Caller, kind: Kind, id: string): Promise<Stored<Kind>> =>
  ownRecord(call, kind, id, kind === 'team' ? 'Team' : 'User');

/** Nobody can share what isn't theirs. */
async function refuseForeignTarget(call: Caller, grant: z.infer<typeof grantBody>): Promise<void> {
  // A refusal comes as an exception from the functions called here, and returning quietly means
  // that the target may be shared. Callers therefore have to await this before they write.
  const { targetType, targetId, attributes } = grant;
  if (targetType === 'account') {
    await ownAccount(call, targetId);
  } else {
    const domain = await ownDomain(call, attributes.domainId ?? targetId);
    await refuseForeignUnit(call.engine.database, domain, attributes.unitId ?? '');
  }
}

async function targetsOf(queries: Queries, grants: Stored<'grant'>[]) {
  const sharedAccounts = [];
  const sharedUnits = [];
  for (const grant of grants) {
    const admin = await adminOf(queries, grant);
    const { targetType, targetId, attributes } = grant.data;
    if (targetType === 'account') {
      const account = await findRecord(queries, 'account', targetId);
      // A grant can outlast its account; it is then passed over instead of failing the whole list.
      if (!account) continue;
      const { name, type, currency, groups, defaultGroupBy } = account.data;
      sharedAccounts.push({
        rbacAccessId: grant.id,
        accountId: account.id,
        accountName: name,
        accountType: type,
        currency,
        groups,
        defaultGroupBy,
        attributes,
        ...admin,
      });
    } else {
      const domain = await findRecord(queries, 'domain', attributes.domainId ?? '');
      if (!domain) continue;
      // A grant without a unit is for the whole organisation, which is shown with the name "/" and
      // an empty id.
      const unit = attributes.unitId ? await findRecord(queries, 'unit', attributes.unitId) : undefined;
      sharedUnits.push({
        rbacAccessId: grant.id,
        id: unit?.id ?? '',
        name: unit?.data.name ?? '/',
        desc: unit?.data.desc ?? '',
        domainId: domain.id,
        domainName: domain.data.name,
        ...admin,
      });
    }
  }
  return { sharedAccounts, sharedUnits };
}

async function adminOf(queries: Queries, { owner, data }: Stored<'grant'>) {
  // Grants that don't note who shared them fall back on their owner.
  const adminId = data.sharedBy ?? owner;
  const admin = await queries.row<{ adminName: string; adminEmail: string }>(sql`
    select full_name as "adminName", email as "adminEmail" from users where id = ${adminId}`);
  // The empty texts come first, so a row that was found replaces them. If the user no longer
  // exists, nothing is spread over them and the answer still has both fields.
  return { adminId, adminName: '', adminEmail: '', ...admin };
}

/**
 * The holder, the role and the one who shared stay out of what is shown.
 */
const shownGrant = ({ id, data: { targetType, targetId, attributes } }: Stored<'grant'>) => ({
  id,
  targetType,
  targetId,
  attributes,
});

async function namedGrants(queries: Queries, grants: Stored<'grant'>[]) {
  // Promise.all returns the results in the order of the grants, whichever lookup ends first.
  // recipientsOf depends on that order.
  return Promise.all(
    grants.map(async grant => {
      const { targetType, targetId, attributes, holderId } = grant.data;
      const account = targetType === 'account' ? await findRecord(queries, 'account', targetId) : undefined;
      // The target of a unit grant is a cost centre if the attributes name one, and otherwise the
      // organisation itself. The id is looked up in the matching kind of record.
      const kind = attributes.unitId ? 'unit' : 'domain';
      const place = targetType === 'unit' ? await findRecord(queries, kind, targetId) : undefined;
      // A target that isn't found leaves its name empty, so the grant stays visible in the list.
      return {
        ...shownGrant(grant),
        targetName: account?.data.name ?? place?.data.name ?? '',
        targetTypeProp: account?.data.type ?? '',
        ...(grant.id.startsWith('rta') ? { rbacTeamId: holderId } : {}),
      };
    }),
  );
}

async function recipientsOf(call: Caller) {
  // Three reads run side by side. The grants are kept twice, as stored and with names, since only
  // the stored form always has the holder.
  const [recipients, teams, grants] = await Promise.all([
    ownRecords(call, 'recipient'),
    ownRecords(call, 'team'),
    ownRecords(call, 'grant').then(async list => ({ list, named: await namedGrants(call.engine.database, list) })),
  ]);
  // Both lists have the same order, so the third named grant is judged by the holder of the third
  // stored one. Sorting or filtering either list beforehand would give people the wrong grants.
  const heldBy = (holder: string) =>
    grants.named.filter((_grant, index) => grants.list[index]!.data.holderId === holder);
  return recipients.map(({ id, data }) => {
    // Membership is stored with the team alone, so a person's teams are found by searching the
    // members of each.
    const own = teams.filter(team => team.data.members.includes(id));
    return {
      rbacUserId: id,
      ...data,
      userAccesses: heldBy(id),
      teamAccesses: own.flatMap(team => heldBy(team.id)),
      teams: own.map(team => ({ rbacTeamId: team.id, teamName: team.data.teamName })),
    };
  });
}

/** Puts people into teams or takes them out; without teams it concerns all of them. */
async function changeMembers(
  call: Caller,
  teams: string[] | undefined,
  people: string[],
  member: boolean,
): Promise<void> {
  // All people and teams are checked before the first change, so one foreign id stops the request
  // while the teams are still untouched.
  await Promise.all([
    ...people.map(id => ownHolder(call, 'recipient', id)),
    ...(teams ?? []).map(id => ownHolder(call, 'team', id)),
  ]);
  // The loop runs over the caller's own teams even if none are named, which is how a deleted
  // recipient leaves all of them.
  for (const team of await ownRecords(call, 'team')) {
    if (teams && !teams.includes(team.id)) continue;
    // The people are taken out in both cases and put back only when adding, so nobody who is
    // already in a team gets a second entry. With members a and b and people b and c, adding gives
    // a, b, c and removing gives a.
    const others = team.data.members.filter(id => !people.includes(id));
    await changeRecord(call.engine.database, 'team', team.id, { members: member ? [...others, ...people] : others });
  }
}

/**
 * The grants go first, so a failure between the two steps leaves a holder without grants, and not
 * grants without a holder.
 */
async function removeHolder(queries: Queries, kind: 'recipient' | 'team', id: string): Promise<void> {
  await removeMatching(queries, 'grant', { holderId: id });
  await removeRecords(queries, kind, [id]);
}
