import { isFullyAllocated } from '#common/allocationMapping.ts';
import type { BillIncludes, MountPoint } from '#common/billRecords.ts';
import { round } from '#common/round.ts';
import { grantOf, narrowingOf } from '../access.ts';
import type { Posted } from '../bills/breakdown.ts';
import { chosenItems, type Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { findRecord, listRecords, type Stored } from '../records.ts';
import { notFound } from '../router.ts';
import { postedSince, postedUntil } from '../sample/charges.ts';
import { sql } from '../sql.ts';
import { layoutOf } from './rows.ts';
import {
  general,
  isSame,
  listBindings,
  readRules,
  shareOf,
  type AccountRule,
  type Binding,
  type RuledAccount,
  type Share,
} from './rules.ts';
import { everyNode, nodeIn, pathOf, treeOf, type UnitNode } from './tree.ts';
import { withdrawnAccounts, type Withdrawn } from './withdrawn.ts';

/** One account as an organisation divides it. */
export type Entry = Binding & {
  account: Stored<'account'>;
  /** Comes from another organisation through this mount. */
  mountPoint?: MountPoint;
  /** What a grant shares of the account. */
  includes?: Partial<BillIncludes>;
  /** `made`: the day on which the account was connected; months locked long ago don't know it. */
  posted: Posted & { made?: string };
  items: Item[];
  /** Of each item; none while it is unallocated. */
  shares: Share[][];
  /** Where a locked month keeps the charges. */
  locked?: LockedCharges;
};

export type LockedCharges = { rulesetId: string; month: string; entry: number };

/** All that decides an organisation's bill of a month, but for the charges. */
export type Book = {
  tree: UnitNode;
  entries: Entry[];
  /** Bound accounts that can't be read any more: they were deleted, or their share has ended. */
  unreadable: Binding[];
  /** What others no longer share, or in part, also of mounted organisations; months locked long ago don't know of any. */
  withdrawn?: Withdrawn[];
  /** This organisation's ruleset, and those of all that is mounted. */
  rulesetIds: string[];
  /** What one dollar was worth when the month was locked. */
  rates?: Record<string, number>;
};

/** Where books come from: the database with all charges up to today. */
export type Source = { database: Queries; today: string };

/** The books of an organisation. Months without anything of their own share one. */
export class Books {
  readonly #source: Source;
  readonly #domain: Stored<'domain'>;
  readonly #rulesetId: string;
  readonly #books = new Map<string, Promise<Book>>();
  #special: Promise<Set<string>> | undefined;

  constructor(source: Source, domain: Stored<'domain'>, rulesetId: string) {
    this.#source = source;
    this.#domain = domain;
    this.#rulesetId = rulesetId;
  }

  async of(month: string): Promise<Book> {
    this.#special ??= this.#open(general).then(({ rulesetIds }) => specialMonths(this.#source.database, rulesetIds));
    return this.#open((await this.#special).has(month) ? month : general);
  }

  #open(month: string): Promise<Book> {
    const known = this.#books.get(month);
    if (known) return known;
    const book = readBook(this.#source, this.#domain, this.#rulesetId, month);
    this.#books.set(month, book);
    return book;
  }
}

async function specialMonths(queries: Queries, rulesetIds: readonly string[]): Promise<Set<string>> {
  const months = await queries.rows<{ month: string }>(sql`
    select month from ruleset_months where ruleset_id = any(${rulesetIds}) and (custom or locked)`);
  return new Set(months.map(({ month }) => month));
}

/**
 * `above`: the organisations into which this one is mounted; whoever mounts them again adds nothing. `accountId`: leaves all
 * other accounts out.
 */
export async function readBook(
  source: Source,
  domain: Stored<'domain'>,
  rulesetId: string,
  month: string,
  above: readonly string[] = [],
  accountId?: string,
): Promise<Book> {
  const queries = source.database;
  const locked = month === general ? undefined : await lockedBook(queries, rulesetId, month);
  if (locked) return locked;
  const [tree, all] = await Promise.all([treeOf(queries, domain), readRules(queries, rulesetId, month)]);
  const rules = accountId === undefined ? all : all.filter(rule => rule.accountId === accountId);
  const [own, mounted] = await Promise.all([
    ownEntries(source, rulesetId, rules),
    mountedEntries(source, tree, month, [...above, domain.id], accountId),
  ]);
  const unreadable = rules.filter(rule => !own.some(entry => isSame(entry, rule)));
  return {
    tree,
    entries: [...own, ...withoutTaken(mounted.entries, own)],
    unreadable,
    withdrawn: [...(await withdrawnAccounts(source, rules, own)), ...mounted.withdrawn],
    rulesetIds: [rulesetId, ...mounted.rulesetIds],
  };
}

/** One account of a ruleset by the rules of a month, as that month was if it is locked. */
export async function readEntry(
  source: Source,
  { rulesetId, month, account }: { rulesetId: string; month: string; account: RuledAccount },
): Promise<Entry> {
  const locked = month === general ? undefined : await lockedBook(source.database, rulesetId, month);
  const entries = locked
    ? locked.entries.filter(({ mountPoint }) => !mountPoint)
    : await ownEntries(
        source,
        rulesetId,
        (await readRules(source.database, rulesetId, month)).filter(rule => isSame(rule, account)),
      );
  const entry = entries.find(each => isSame(each, account));
  // What joined after the month was locked had nothing to divide in it.
  if (!entry && locked) {
    return { ...(await readEntry(source, { rulesetId, month: general, account })), items: [], shares: [] };
  }
  if (!entry) throw notFound('Cloud account in this ruleset');
  return entry;
}

/** The same with what mounted cost centres bear of the account, too. */
export async function readBorneEntry(
  source: Source,
  domain: Stored<'domain'>,
  edited: Parameters<typeof readEntry>[1],
): Promise<Entry> {
  const { rulesetId, month, account } = edited;
  const entry = await readEntry(source, edited);
  return withMounted(entry, await readBook(source, domain, rulesetId, month, [], account.accountId));
}

/** An account's entry with what mounted cost centres bear of it, too. */
export function withMounted(entry: Entry, { entries }: Pick<Book, 'entries'>): Entry {
  const borne = new Map<number, Share[]>();
  for (const { mountPoint, accountId, items, shares } of entries) {
    if (!mountPoint || accountId !== entry.accountId) continue;
    items.forEach(({ id }, index) => borne.set(id, [...(borne.get(id) ?? []), ...shares[index]!]));
  }
  if (borne.size === 0) return entry;
  const shares = entry.items.map(({ id }, index) => [...entry.shares[index]!, ...(borne.get(id) ?? [])]);
  return { ...entry, shares };
}

/** The accounts that a ruleset divides in a month, and by what; a locked month keeps those that it had. */
export async function bindingsIn(queries: Queries, rulesetId: string, month: string): Promise<Binding[]> {
  const locked = month === general ? undefined : await lockedBook(queries, rulesetId, month);
  const bindings = locked
    ? [...locked.entries.filter(({ mountPoint }) => !mountPoint), ...locked.unreadable]
    : await readRules(queries, rulesetId, month);
  return bindings.map(({ accountId, rbacAccessId, mode, key }) => ({ accountId, rbacAccessId, mode, key }));
}

/** The cost centres of a month; a locked one keeps those that it had. */
export async function treeIn(
  queries: Queries,
  domain: Stored<'domain'>,
  { rulesetId, month }: { rulesetId: string; month: string },
): Promise<UnitNode> {
  const locked = month === general ? undefined : await lockedBook(queries, rulesetId, month);
  return locked?.tree ?? treeOf(queries, domain);
}

async function lockedBook(queries: Queries, rulesetId: string, month: string): Promise<Book | undefined> {
  const book = await keptBook(queries, rulesetId, month);
  if (!book) return undefined;
  const bindings = await listBindings(queries, rulesetId, general);
  const accesses = new Map(bindings.map(({ accountId, rbacAccessId }) => [accountId, rbacAccessId]));
  // An account that is read through another share by now is still the same one.
  const asNow = <Bound extends Binding>(bound: Bound): Bound => ({
    ...bound,
    rbacAccessId: accesses.get(bound.accountId) ?? bound.rbacAccessId,
  });
  const { entries, unreadable } = book;
  return {
    ...book,
    entries: entries.map(entry => (entry.mountPoint ? entry : asNow(entry))),
    unreadable: unreadable.map(asNow),
  };
}

/** Locked months that somebody has just asked for. */
const lately = new Map<string, { version: string; book: Promise<Book | undefined>; end: NodeJS.Timeout }>();
const KEPT_MS = 60_000;

/**
 * What a locked month keeps. It is large, and a view of a year asks for twelve of them dozens of times: so it is read once, until
 * nobody has wanted it for a while. Any change gives the month's row another xmin.
 */
async function keptBook(queries: Queries, rulesetId: string, month: string): Promise<Book | undefined> {
  const row = sql`from ruleset_months where ruleset_id = ${rulesetId} and month = ${month} and locked`;
  const found = await queries.row<{ version: string }>(sql`select concat(xmin, ' ', ctid) as version ${row}`);
  if (!found) return undefined;
  const { version } = found;
  const key = `${rulesetId} ${month}`;
  const last = lately.get(key);
  if (last?.version === version) {
    last.end.refresh();
    return last.book;
  }
  if (last) clearTimeout(last.end);
  const book = queries.row<{ book: Book | null }>(sql`select book ${row}`).then(read => read?.book ?? undefined);
  const forget = () => lately.get(key)?.book === book && lately.delete(key);
  lately.set(key, { version, book, end: setTimeout(forget, KEPT_MS).unref() });
  book.catch(forget);
  return book;
}

async function ownEntries(
  { database: queries, today }: Source,
  rulesetId: string,
  rules: readonly AccountRule[],
): Promise<Entry[]> {
  const ids = rules.map(({ accountId }) => accountId);
  const found = await queries.rows<Stored<'account'> & Posted & { made: string }>(sql`
    select id, number, owner, data, ${postedSince} as since, made, ${postedUntil(today)} as until
    from records join postings on account = number where kind = 'account' and id = any(${ids})`);
  const accounts = new Map(found.map(account => [account.id, account]));
  const entries = await Promise.all(
    rules.map(async ({ shares, ...binding }): Promise<Entry | undefined> => {
      const account = accounts.get(binding.accountId);
      const includes = binding.rbacAccessId ? await sharedPart(queries, rulesetId, binding) : undefined;
      if (!account || (binding.rbacAccessId && !includes)) return undefined;
      const layout = layoutOf(account, binding);
      const items = await chosenItems(queries, account.number, { groupBy: layout.groupBy, narrowing: includes });
      const { since, made, until, ...record } = account;
      return {
        ...binding,
        account: record,
        ...(includes ? { includes } : {}),
        posted: { since, made, until },
        items,
        shares: items.map(item => shares.get(layout.rowOf(item) ?? '') ?? []),
      };
    }),
  );
  return entries.filter(entry => entry !== undefined);
}

/** What the grant covers, as long as the organisation's owner holds it. */
async function sharedPart(queries: Queries, rulesetId: string, { accountId, rbacAccessId }: Binding) {
  const ruleset = await findRecord(queries, 'ruleset', rulesetId);
  const domain = await findRecord(queries, 'domain', ruleset?.data.domainId ?? '');
  const grant = domain && (await grantOf(queries, { id: domain.owner }, rbacAccessId).catch(() => undefined));
  return grant?.data.targetType === 'account' && grant.data.targetId === accountId
    ? narrowingOf(grant.data)
    : undefined;
}

/** What the mounted cost centres of other organisations bear, by those organisations' own rules. */
async function mountedEntries(
  source: Source,
  tree: UnitNode,
  month: string,
  above: readonly string[],
  accountId?: string,
): Promise<Required<Pick<Book, 'entries' | 'rulesetIds' | 'withdrawn'>>> {
  const nodes = everyNode(tree).filter(({ mountPoint }) => mountPoint && !mountPoint.broken);
  const read = await Promise.all(
    nodes.map(async node => {
      const mounted = await mountSource(source.database, node.mountPoint!.id);
      if (!mounted || above.includes(mounted.domain.id)) return undefined;
      const { domain, mountPoint } = mounted;
      const book = await readBook(source, domain, mountPoint.rulesetIdRemote!, month, above, accountId);
      const unit = nodeIn(book.tree, mountPoint.unitIdRemote || domain.id);
      if (!unit) return undefined;
      const below = new Set(everyNode(unit).map(({ id }) => id));
      const entries = book.entries.flatMap((entry): Entry[] => {
        const shares = entry.shares.map(list => togetherIn(below, list, node.id));
        return shares.some(list => list.length > 0) ? [{ ...entry, mountPoint, shares }] : [];
      });
      const withdrawn = (book.withdrawn ?? [])
        .filter(({ unitIds }) => unitIds.some(id => below.has(id)))
        .map(account => ({ ...account, unitIds: [node.id] }));
      return { entries: joined(entries), rulesetIds: book.rulesetIds, withdrawn };
    }),
  );
  const found = read.filter(entry => entry !== undefined);
  return {
    entries: found.flatMap(({ entries }) => entries),
    rulesetIds: found.flatMap(({ rulesetIds }) => rulesetIds),
    withdrawn: found.flatMap(({ withdrawn }) => withdrawn),
  };
}

/** The organisations that are mounted with all of their cost centres, each by its mount with those that it has mounted so itself. */
export async function mountedWhole(
  source: Source,
  domain: Stored<'domain'>,
  above: readonly string[] = [],
): Promise<{ mountId: string; organisations: Books[] }[]> {
  const mounts = everyNode(await treeOf(source.database, domain)).flatMap(({ mountPoint }) => mountPoint?.id ?? []);
  const found = mounts.map(async mountId => {
    const mounted = await mountSource(source.database, mountId);
    if (!mounted || mounted.mountPoint.unitIdRemote || above.includes(mounted.domain.id)) return [];
    const books = new Books(source, mounted.domain, mounted.mountPoint.rulesetIdRemote!);
    const below = await mountedWhole(source, mounted.domain, [...above, domain.id]);
    return { mountId, organisations: [books, ...below.flatMap(({ organisations }) => organisations)] };
  });
  return (await Promise.all(found)).flat();
}

async function mountSource(queries: Queries, mountId: string) {
  const mount = await findRecord(queries, 'mount', mountId);
  const domain = mount && (await findRecord(queries, 'domain', mount.data.domainIdRemote));
  if (!mount || !domain) return undefined;
  const { nameOverride, unitIdRemote, rulesetIdRemote } = mount.data;
  const [rulesets, path] = await Promise.all([
    listRecords(queries, 'ruleset', { having: { domainId: domain.id } }),
    pathOf(queries, unitIdRemote ?? ''),
  ]);
  const ruleset = rulesets.find(({ id }) => id === rulesetIdRemote) ?? rulesets[0];
  if (!ruleset) return undefined;
  const mountPoint: MountPoint = {
    id: mount.id,
    nameOverride,
    domainIdRemote: domain.id,
    domainNameRemote: domain.data.name,
    unitIdRemote,
    unitNameRemote: path.map(name => `/${name}`).join(''),
    rulesetIdRemote: ruleset.id,
    rulesetNameRemote: ruleset.data.name,
  };
  return { domain, mountPoint };
}

/** What the organisation has given away itself, or bears through an earlier mount, isn't borne once more. */
function withoutTaken(mounted: readonly Entry[], own: readonly Entry[]): Entry[] {
  const accounts = new Set(mounted.map(({ accountId }) => accountId));
  const taken = new Map<number, Share[]>();
  for (const { accountId, items, shares } of own) {
    if (accounts.has(accountId)) items.forEach(({ id }, index) => taken.set(id, shares[index]!));
  }
  return mounted.flatMap(entry => {
    const shares = entry.items.map(({ id }, index) => {
      const before = taken.get(id) ?? [];
      const left = isFullyAllocated(before) ? 0 : round(1 - shareOf(before), 6);
      const given = entry.shares[index]!.flatMap(share =>
        left > 0 ? { ...share, coverage: Math.min(share.coverage, left) } : [],
      );
      taken.set(id, [...before, ...given]);
      return given;
    });
    return shares.some(list => list.length > 0) ? [{ ...entry, shares }] : [];
  });
}

function togetherIn(below: ReadonlySet<string>, shares: readonly Share[], unitId: string): Share[] {
  const coverage = shares.reduce((sum, share) => (below.has(share.unitId) ? sum + share.coverage : sum), 0);
  return coverage > 0 ? [{ unitId, coverage }] : [];
}

/** An account that a mount brings twice, of the source's own and through one of its mounts, is one account here. */
function joined(entries: readonly Entry[]): Entry[] {
  return [...Map.groupBy(entries, ({ accountId }) => accountId).values()].map(([first, ...rest]) => {
    if (rest.length === 0) return first!;
    const byItem = new Map<number, { item: Item; shares: Share[] }>();
    for (const { items, shares } of [first!, ...rest]) {
      items.forEach((item, index) => {
        const known = byItem.get(item.id)?.shares[0];
        const added = shares[index]![0];
        const share = known && added ? { ...added, coverage: known.coverage + added.coverage } : (known ?? added);
        byItem.set(item.id, { item, shares: share ? [share] : [] });
      });
    }
    const all = [...byItem.values()];
    return { ...first!, items: all.map(({ item }) => item), shares: all.map(({ shares }) => shares) };
  });
}
