import type { BillIncludes } from '#common/billRecords.ts';
import type { Queries } from './database.ts';
import type { Engine } from './engine.ts';
import { findRecord, listRecords, workspace, type GrantRecord, type Stored } from './records.ts';
import { forbidden, notFound } from './router.ts';
import type { User } from './users.ts';

/** Stands for whoever signs in, as the one whom the sample company's colleagues share with. */
export const everyone = 'everyone';

export type Caller = { engine: Engine; user: User; accessId: string | undefined };

export type ReadableAccount = Stored<'account'> & {
  /** What of the account is shared; everything when it is the caller's own. */
  narrowing: Partial<BillIncludes>;
};

/** The account, if it belongs to the caller or the caller's grant covers it. */
export async function readableAccount({ engine, user, accessId }: Caller, accountId: string): Promise<ReadableAccount> {
  const account = await findRecord(engine.database, 'account', accountId);
  if (!accessId) {
    if (!account || !isOwn(account, user)) throw notFound('Cloud account');
    return { ...account, narrowing: {} };
  }
  const grant = await grantOf(engine.database, user, accessId);
  if (grant.data.targetType !== 'account' || grant.data.targetId !== accountId) throw forbidden();
  if (!account) throw notFound('Cloud account');
  return { ...account, narrowing: narrowingOf(grant.data) };
}

/** A part of the account alone is shared. */
export const isNarrowed = ({ narrowing: { dimensions, tag } }: ReadableAccount) =>
  Boolean(dimensions?.length) || Boolean(tag?.key);

/** The account, if it belongs to the caller: a grant only lets its holder read. */
export const ownAccount = (call: Caller, accountId: string): Promise<ReadableAccount> =>
  readableAccount({ ...call, accessId: undefined }, accountId);

/** What belongs to the caller, or to everyone who signs in. */
export const isOwn = ({ owner }: { owner: string }, user: User) => [workspace, user.id].includes(owner);

/** What of an account a grant covers. Older grants name the tag filter in the plural. */
export function narrowingOf({ attributes: { dimensions, tag, tags } }: GrantRecord): Partial<BillIncludes> {
  return { dimensions: dimensions ?? [], tag: tag ?? tags ?? null };
}

/** A grant that the caller holds, directly or through a team. */
export async function grantOf(queries: Queries, user: User, accessId: string): Promise<Stored<'grant'>> {
  const [grant, held] = await Promise.all([findRecord(queries, 'grant', accessId), holdersOf(queries, user)]);
  if (
    !grant ||
    !(held.recipients.has(grant.data.holderId) || held.teams.some(team => team.id === grant.data.holderId))
  ) {
    throw forbidden('This share is not yours, or has ended');
  }
  return grant;
}

/** The recipients and teams as whom a user is known to others. */
export async function holdersOf(
  queries: Queries,
  user: User,
): Promise<{ recipients: Set<string>; teams: Stored<'team'>[] }> {
  const [recipients, teams] = await Promise.all([listRecords(queries, 'recipient'), listRecords(queries, 'team')]);
  const own = new Set(
    recipients
      .filter(({ data, owner }) => [user.id, everyone].includes(data.userId) && owner !== user.id)
      .map(({ id }) => id),
  );
  return { recipients: own, teams: teams.filter(({ data }) => data.members.some(member => own.has(member))) };
}

/** The accounts that the caller works with, without shared ones. */
export async function ownAccounts({ engine, user }: Caller): Promise<ReadableAccount[]> {
  const accounts = await listRecords(engine.database, 'account');
  return accounts.filter(account => isOwn(account, user)).map(account => ({ ...account, narrowing: {} }));
}
