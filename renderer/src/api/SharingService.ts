/*
 * Manages who may read which accounts and cost centres, and lists what others have shared with the
 * user. Every call goes through `share`, which adds the `/v1/qan/` prefix and the login, so the
 * paths in the calls are relative. Grants hang on either a user or a team: `user` and `team` build
 * the base path, and the access calls append `/access` to it. The interfaces describe both sides,
 * the grants given and the targets received.
 */
import { pathTo } from '#common/pathTo.ts';
import type { BillIncludes, DimensionFilter, List } from '#common/billRecords.ts';
import { apiRequest } from './apiRequest.ts';
import { filled } from './engineCalls.ts';

/** What of an account, or which cost centres of an organisation, a grant covers. `{}`: the whole account. */
export type GrantAttributes =
  | (Partial<BillIncludes> & { tags?: DimensionFilter | null })
  | { domainId: string; unitId: string };

export interface RbacAccess {
  /** The access id under which the receiver reads the data. */
  id: string;
  targetType: 'account' | 'unit';
  targetId: string;
  targetName?: string;
  /** Accounts: their provider type. */
  targetTypeProp?: string;
  attributes?: GrantAttributes | null;
  /** The team through which a user holds the grant. */
  rbacTeamId?: string;
  role?: string;
}

/** Somebody with whom the user shares. */
export interface RbacUser {
  rbacUserId: string;
  userId: string;
  userName?: string;
  userEmail: string;
  userAccesses?: List<RbacAccess>;
  /**
   * Grants held through teams; `rbacTeamId` in an entry tells which team.
   */
  teamAccesses?: List<RbacAccess>;
  teams?: List<{ rbacTeamId: string; teamName: string }>;
}

/**
 * The list form with counts only; `RbacTeam` carries the members and grants themselves.
 */
export interface RbacTeamSummary {
  rbacTeamId: string;
  teamName: string;
  teamDesc?: string;
  memberCount: number;
  accessCount: number;
}

export interface RbacTeam {
  rbacTeamId: string;
  teamName: string;
  teamDesc?: string;
  members?: List<Pick<RbacUser, 'rbacUserId' | 'userName' | 'userEmail'>>;
  access?: List<RbacAccess>;
}

/**
 * `rbacAccessId` is what a receiver passes along with bill requests to read the shared data.
 */
interface SharedTarget {
  rbacAccessId: string;
  adminId?: string;
  adminName?: string;
  adminEmail?: string;
}

export interface SharedAccountTarget extends SharedTarget {
  accountId: string;
  accountName: string;
  accountType: string;
  currency?: string;
  attributes?: GrantAttributes | null;
  groups?: List<string>;
  defaultGroupBy?: string;
}

export interface SharedUnitTarget extends SharedTarget {
  /** "" for the whole organisation. */
  id: string;
  name: string;
  desc?: string;
  domainId: string;
  domainName: string;
}

/**
 * Serves twice in `SharedTargetList`: once for what is shared with the user directly, and once per
 * team with the team's names added.
 */
export interface SharedTargets {
  sharedAccounts?: List<SharedAccountTarget>;
  sharedUnits?: List<SharedUnitTarget>;
}

/** All that others share with the user. */
export interface SharedTargetList {
  userTargets?: SharedTargets | null;
  teamTargetsList?: List<SharedTargets & { teamId: string; teamName: string; teamDesc?: string }>;
}

/**
 * `attributes` is required, so a grant over a whole account has to pass `{}` explicitly.
 */
export interface GrantRequest {
  targetType: 'account' | 'unit';
  targetId: string;
  attributes: GrantAttributes;
}

/**
 * `rbacUserId` picks the path, and the whole request, with both user ids, is sent as the body.
 */
export interface UserGrantRequest extends GrantRequest {
  userId: string;
  rbacUserId: string;
}

export interface TeamGrantRequest extends GrantRequest {
  rbacTeamId: string;
  /**
   * The only role that can be sent, although `RbacAccess` accepts any text when reading.
   */
  role: 'viewer';
}

/**
 * Sharing changes no bill data, so none of these calls counts as a mutation: they work in a read-only workspace, and
 * the sharing pages refresh their own lists after each.
 */
function share<Data = unknown>(method: 'GET' | 'POST' | 'PUT' | 'DELETE', path: string, body?: object) {
  // PUT and DELETE are marked explicitly as no mutation; GET and POST pass undefined and leave it
  // to the default of `apiRequest`. Without the false, the first two would depend on that default
  // as well.
  const mutation = method === 'PUT' || method === 'DELETE' ? false : undefined;
  return apiRequest<Data>({ method, path: `/v1/qan/${path}`, body, auth: true, mutation });
}

/**
 * Relative, without a leading slash, because `share` puts `/v1/qan/` in front: id "u1" ends up as
 * `/v1/qan/rbac/users/u1`.
 */
const user = (rbacUserId: string) => pathTo`rbac/users/${rbacUserId}`;
const team = (rbacTeamId: string) => pathTo`rbac/teams/${rbacTeamId}`;

export const SharingService = {
  listSharedTargets: () => share<SharedTargetList>('GET', 'shared/targets'),
  getSharedAccess: (rbacAccessId: string) =>
    share<{ sharedAccess?: { adminName?: string; adminEmail?: string } | null }>(
      'GET',
      pathTo`shared/accesses/${rbacAccessId}`,
    ),

  listRbacUsers: () => share<{ rbacUsers?: List<RbacUser> }>('GET', 'rbac/users'),
  addRbacUser: (userEmail: string) => share<{ rbacUser?: RbacUser }>('POST', 'rbac/users', { userEmail }),
  getRbacUser: (rbacUserId: string) => share<{ rbacUser?: RbacUser }>('GET', user(rbacUserId)),
  deleteRbacUser: (rbacUserId: string) => share('DELETE', user(rbacUserId)),
  addRbacUserToTeams: (rbacUserId: string, teamIds: string[]) =>
    share('POST', `${user(rbacUserId)}/teams`, { rbacUserId, teamIds }),
  // A DELETE with a body: the path names only the user, so `teamIds` has to tell which memberships
  // end.
  removeRbacUserFromTeams: (rbacUserId: string, teamIds: string[]) =>
    share('DELETE', `${user(rbacUserId)}/teams`, { rbacUserId, teamIds }),

  addRbacUserAccess: (req: UserGrantRequest) => share('POST', `${user(req.rbacUserId)}/access`, req),
  // Uses the same path as adding; the method and the `id` in the body tell the engine which grant
  // to change. Deleting puts that id into the path instead.
  updateRbacUserAccess: (req: UserGrantRequest & { id: string }) => share('PUT', `${user(req.rbacUserId)}/access`, req),
  deleteRbacUserAccess: (rbacUserId: string, accessId: string) =>
    share('DELETE', pathTo`${user(rbacUserId)}/access/${accessId}`),

  listRbacTeams: () =>
    filled(share<{ rbacTeamSummaries?: List<RbacTeamSummary> }>('GET', 'rbac/teams'), {
      rbacTeamSummaries: [{ memberCount: 0, accessCount: 0 }],
    }),
  getRbacTeam: (rbacTeamId: string) => share<{ rbacTeam?: RbacTeam }>('GET', team(rbacTeamId)),
  // The answer is typed with the new team's id alone, and even that may be missing; the rest comes
  // from `getRbacTeam`.
  createRbacTeam: (teamName: string, teamDesc: string) =>
    share<{ rbacTeam?: { rbacTeamId: string } }>('POST', 'rbac/teams', { teamName, teamDesc }),
  // Both texts are required, so a caller that only renames a team still has to supply its
  // description.
  updateRbacTeam: (rbacTeamId: string, teamName: string, teamDesc: string) =>
    share('PUT', team(rbacTeamId), { teamName, teamDesc }),
  deleteRbacTeam: (rbacTeamId: string) => share('DELETE', team(rbacTeamId)),
  // The team's side of `addRbacUserToTeams`: one team and many users instead of one user and many
  // teams.
  addMembersToTeam: (rbacTeamId: string, rbacUserIds: string[]) =>
    share('POST', `${team(rbacTeamId)}/members`, { rbacUserIds }),

  addRbacTeamAccess: (req: TeamGrantRequest) => share('POST', `${team(req.rbacTeamId)}/access`, req),
  updateRbacTeamAccess: (req: TeamGrantRequest & { id: string }) => share('PUT', `${team(req.rbacTeamId)}/access`, req),
  deleteRbacTeamAccess: (rbacTeamId: string, accessId: string) =>
    share('DELETE', pathTo`${team(rbacTeamId)}/access/${accessId}`),
};
