import type { BillIncludes } from '#common/billRecords.ts';
import type { Queries } from './database.ts';
import type { Engine } from './engine.ts';
import { findRecord, listRecords, workspace, type GrantRecord, type RecordKinds, type Stored } from './records.ts';
import { type EngineError, forbidden, notFound } from './router.ts';
import type { User } from './users.ts';

export type Caller = { engine: Engine; user: User; accessId: string | undefined };
type Person = Pick<Caller, 'engine' | 'user'>;

export type ReadableAccount = Stored<'account'> & {
  /** What of the account is shared; everything when it is the caller's own. */
  narrowing: Partial<BillIncludes>;
};

/** The account, if it belongs to the caller or the caller's grant covers it. */
export async function readableAccount(call: Caller, accountId: string): Promise<ReadableAccount> {
  const { engine, user, accessId } = call;
  if (!accessId) return ownAccount(call, accountId);
  const account = await findRecord(engine.database, 'account', accountId);
  const grant = await grantOf(engine.database, user, accessId);
  if (grant.data.targetType !== 'account' || grant.data.targetId !== accountId) throw forbidden();
  if (!account) throw notFound('Cloud account');
  return { ...account, narrowing: narrowingOf(grant.data) };
}

/** A part of the account alone is shared. */
export const isNarrowed = ({ narrowing: { dimensions, tag } }: ReadableAccount) =>
  Boolean(dimensions?.length) || Boolean(tag?.key);

/** The account, if it belongs to the caller: a grant only lets its holder read. */
export async function ownAccount(call: Caller, accountId: string): Promise<ReadableAccount> {
  return { ...(await ownRecord(call, 'account', accountId, 'Cloud account')), narrowing: {} };
}

/** Who owns what the caller makes and changes. */
export const ownerOf = ({ engine, user }: Person): string => (engine.settings.teamPassword ? user.id : workspace);

export const isOwn = ({ owner }: { owner: string }, call: Person) => owner === ownerOf(call);

export async function ownRecord<Kind extends keyof RecordKinds>(
  call: Caller,
  kind: Kind,
  id: string,
  what: string,
): Promise<Stored<Kind>> {
  const found = await findRecord(call.engine.database, kind, id);
  if (!found || !isOwn(found, call)) throw notYours(call, what);
  return found;
}

export const ownRecords = <Kind extends keyof RecordKinds>(
  call: Person,
  kind: Kind,
  having?: Partial<RecordKinds[Kind]>,
): Promise<Stored<Kind>[]> =>
  listRecords(call.engine.database, kind, { owner: ownerOf(call), ...(having && { having }) });

export const ownChannel = (call: Caller, id: string): Promise<Stored<'channel'>> =>
  ownRecord(call, 'channel', id, 'Channel');

/** Whoever reads through a grant knows that the thing is there; nobody else needs to. */
const notYours = ({ accessId }: Caller, what: string): EngineError =>
  accessId ? forbidden('What others share with you can only be read') : notFound(what);

/** What of an account a grant covers. Older grants name the tag filter in the plural. */
export function narrowingOf({ attributes: { dimensions, tag, tags } }: GrantRecord): Partial<BillIncludes> {
  return { dimensions: dimensions ?? [], tag: tag ?? tags ?? null };
}

/** A grant that the caller holds, directly or through a team. */
export async function grantOf(queries: Queries, user: Pick<User, 'id'>, accessId: string): Promise<Stored<'grant'>> {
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
  user: Pick<User, 'id'>,
): Promise<{ recipients: Set<string>; teams: Stored<'team'>[] }> {
  const [recipients, teams] = await Promise.all([listRecords(queries, 'recipient'), listRecords(queries, 'team')]);
  const own = new Set(recipients.filter(({ data }) => data.userId === user.id).map(({ id }) => id));
  return { recipients: own, teams: teams.filter(({ data }) => data.members.some(member => own.has(member))) };
}

/** The accounts that the caller works with, without shared ones. */
export const ownAccounts = async (call: Person): Promise<ReadableAccount[]> =>
  (await ownRecords(call, 'account')).map(account => ({ ...account, narrowing: {} }));
