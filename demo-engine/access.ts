import type { BillIncludes } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import type { Queries } from './database.ts';
import type { Engine } from './engine.ts';
import { findRecord, listRecords, workspace, type GrantRecord, type RecordKinds, type Stored } from './records.ts';
import { type EngineError, forbidden, notFound } from './router.ts';
import type { User } from './users.ts';

export type Caller = {
  engine: Engine;
  user: User;
  accessId: string | undefined;
  /** What of a shared account is meant, where its share holds more. */
  part?: Partial<BillIncludes>;
};
type Person = Pick<Caller, 'engine' | 'user'>;

/** What passes the filters, or those of another part. */
export type Narrowing = Partial<BillIncludes> & { otherParts?: Partial<BillIncludes>[] };

export type ReadableAccount = Stored<'account'> & {
  /** What of the account is shared; everything when it is the caller's own. */
  narrowing: Narrowing;
};

export const partsOf = ({ otherParts = [], ...part }: Narrowing): Partial<BillIncludes>[] => [part, ...otherParts];

/** The account, if it belongs to the caller or the caller's grant covers it. */
export async function readableAccount(call: Caller, accountId: string): Promise<ReadableAccount> {
  const { engine, user, accessId } = call;
  if (!accessId) return ownAccount(call, accountId);
  const account = await findRecord(engine.database, 'account', accountId);
  const grant = await grantOf(engine.database, user, accessId);
  if (grant.data.targetType !== 'account' || grant.data.targetId !== accountId) throw forbidden();
  if (!account) throw notFound('Cloud account');
  return { ...account, narrowing: call.part ?? narrowingOf(grant.data) };
}

/** A part of the account alone is shared. */
export const isNarrowed = ({ narrowing: { dimensions, tag } }: Pick<ReadableAccount, 'narrowing'>) =>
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
export function narrowingOf({
  attributes: { dimensions, tag, tags },
}: Pick<GrantRecord, 'attributes'>): Partial<BillIncludes> {
  return { dimensions: dimensions ?? [], tag: tag ?? tags ?? null };
}

/** What others share with a user, directly or through a team. */
export async function grantsOf(queries: Queries, user: Pick<User, 'id'>): Promise<Stored<'grant'>[]> {
  const { recipients, teams } = await holdersOf(queries, user);
  const holders = [...recipients, ...teams.map(({ id }) => id)];
  const grants = await Promise.all(holders.map(holderId => listRecords(queries, 'grant', { having: { holderId } })));
  return grants.flat().sort((one, other) => one.number - other.number);
}

/**
 * The share that is noted with something, or, where it was withdrawn and given anew, another one of any of the targets: of the
 * whole rather than of a part, and never of another part, whose costs are others'.
 */
export async function latestGrant(...noted: Noted): Promise<string> {
  const { part, others } = await sharesInPlaceOf(noted);
  const next = others.filter(({ holds }) => isWithin(holds, part) || isWithin(part, holds));
  const whole = next.find(({ holds }) => !isNarrowed({ narrowing: holds }));
  return (whole ?? next[0])?.id ?? noted[2];
}

/**
 * The same for what is told to others: who was to hear of one client's part hears neither of another's nor of the whole. Where
 * more is shared by now they go on hearing of that part.
 */
export async function latestPartToTell(...noted: Noted): Promise<Pick<Caller, 'accessId' | 'part'>> {
  const { part, others } = await sharesInPlaceOf(noted);
  const wider = others.find(({ holds }) => isWithin(part, holds));
  if (wider) return { accessId: wider.id, part };
  return { accessId: others.find(({ holds }) => isWithin(holds, part))?.id ?? noted[2] };
}

type Noted = [queries: Queries, user: Pick<User, 'id'>, accessId: string, ...targets: (string | undefined)[]];

/** What the noted share held, and the user's shares of the targets; none while it lasts. */
async function sharesInPlaceOf([queries, user, accessId, ...targets]: Noted) {
  const held = await grantsOf(queries, user);
  const lasts = held.some(({ id }) => id === accessId);
  const noted =
    !lasts && ((await findRecord(queries, 'grant', accessId)) ?? (await findRecord(queries, 'formerGrant', accessId)));
  if (!noted) return { part: {}, others: [] };
  const others = held.filter(({ data }) => targets.includes(data.targetId));
  return { part: narrowingOf(noted.data), others: others.map(({ id, data }) => ({ id, holds: narrowingOf(data) })) };
}

/** Whether all that a part holds belongs to another one, too. */
function isWithin(part: Partial<BillIncludes>, whole: Partial<BillIncludes>): boolean {
  const filtersOf = ({ dimensions = [], tag }: Partial<BillIncludes>) =>
    tag?.key ? [...dimensions, { ...tag, key: `tag::${tag.key}` }] : dimensions;
  return filtersOf(whole).every(({ key, values }) =>
    filtersOf(part).some(
      own =>
        own.key === key &&
        (!values?.length || (own.values?.length && own.values.every(value => values.includes(value)))),
    ),
  );
}

/** Whether a changed share holds something that it didn't before. */
export const holdsMore = (next: Target, before: Target): boolean =>
  next.targetId !== before.targetId ||
  (next.attributes.unitId ?? '') !== (before.attributes.unitId ?? '') ||
  !isWithin(narrowingOf(next), narrowingOf(before));

type Target = Pick<GrantRecord, 'targetId' | 'attributes'>;

/** One of them. */
export async function grantOf(queries: Queries, user: Pick<User, 'id'>, accessId: string): Promise<Stored<'grant'>> {
  const grant = (await grantsOf(queries, user)).find(({ id }) => id === accessId);
  if (!grant) throw forbidden('This share is not yours, or has ended');
  return grant;
}

/** The recipients and teams as whom a user is known to others. */
export async function holdersOf(
  queries: Queries,
  user: Pick<User, 'id'>,
): Promise<{ recipients: Set<string>; teams: Stored<'team'>[] }> {
  const [recipients, teams] = await Promise.all([
    listRecords(queries, 'recipient', { having: { userId: user.id } }),
    listRecords(queries, 'team'),
  ]);
  const own = new Set(recipients.map(({ id }) => id));
  return { recipients: own, teams: teams.filter(({ data }) => data.members.some(member => own.has(member))) };
}

/** The same accounts by names that no other one of the caller's has: outside the program nothing else tells them apart. */
export async function toldApart<Account extends Stored<'account'>>(
  call: Person,
  accounts: readonly Account[],
): Promise<Account[]> {
  const all = [...(await ownAccounts(call)), ...accounts];
  const names = distinctNames(all.map(({ id, data }) => ({ id, name: data.name })));
  return accounts.map(account => ({ ...account, data: { ...account.data, name: names.get(account.id)! } }));
}

export const nameAmongOwn = async (call: Person, account: Stored<'account'>): Promise<string> =>
  (await toldApart(call, [account]))[0]!.data.name;

/** The accounts that the caller works with, without shared ones. */
export const ownAccounts = async (call: Person): Promise<ReadableAccount[]> =>
  (await ownRecords(call, 'account')).map(account => ({ ...account, narrowing: {} }));
