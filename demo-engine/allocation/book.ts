import type { BillIncludes, MountPoint } from '#common/billRecords.ts';
import { grantOf, narrowingOf } from '../access.ts';
import { chosenItems, type Posted } from '../bills/breakdown.ts';
import type { Item } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { findRecord, listRecords, type Stored } from '../records.ts';
import { notFound } from '../router.ts';
import { sql } from '../sql.ts';
import { layoutOf } from './rows.ts';
import { general, isSame, readRules, type AccountRule, type Binding, type RuledAccount, type Share } from './rules.ts';
import { everyNode, nodeIn, treeOf, type UnitNode } from './tree.ts';

/** One account as an organisation divides it. */
export type Entry = Binding & {
  account: Stored<'account'>;
  /** Comes from another organisation through this mount. */
  mountPoint?: MountPoint;
  /** What a grant shares of the account. */
  includes?: Partial<BillIncludes>;
  posted: Posted;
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

/** `above`: the organisations into which this one is mounted; whoever mounts them again adds nothing. */
export async function readBook(
  source: Source,
  domain: Stored<'domain'>,
  rulesetId: string,
  month: string,
  above: readonly string[] = [],
): Promise<Book> {
  const queries = source.database;
  const locked = month === general ? undefined : await lockedBook(queries, rulesetId, month);
  if (locked) return locked;
  const [tree, rules] = await Promise.all([treeOf(queries, domain), readRules(queries, rulesetId, month)]);
  const [own, mounted] = await Promise.all([
    ownEntries(source, rulesetId, rules),
    mountedEntries(source, tree, month, [...above, domain.id]),
  ]);
  return {
    tree,
    entries: [...own, ...withoutDivided(mounted.entries, own)],
    unreadable: rules.filter(rule => !own.some(entry => isSame(entry, rule))),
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
  if (!entry) throw notFound('Cloud account in this ruleset');
  return entry;
}

/** The same with what mounted cost centres bear of it. */
export async function readBorneEntry(
  source: Source,
  domain: Stored<'domain'>,
  edited: Parameters<typeof readEntry>[1],
): Promise<Entry> {
  const entry = await readEntry(source, edited);
  const { entries } = entry.locked
    ? (await lockedBook(source.database, edited.rulesetId, edited.month))!
    : await mountedEntries(source, await treeOf(source.database, domain), edited.month, [domain.id]);
  return withMounted(entry, withoutDivided(entries, [entry]));
}

/** An account's entry with what mounted cost centres bear of it, too. */
export function withMounted(entry: Entry, entries: readonly Entry[]): Entry {
  const borne = new Map<number, Share[]>();
  for (const { mountPoint, accountId, items, shares } of entries) {
    if (!mountPoint || accountId !== entry.accountId) continue;
    items.forEach(({ id }, index) => borne.set(id, [...(borne.get(id) ?? []), ...shares[index]!]));
  }
  const shares = entry.items.map(({ id }, index) => [...entry.shares[index]!, ...(borne.get(id) ?? [])]);
  return { ...entry, shares };
}

async function lockedBook(queries: Queries, rulesetId: string, month: string): Promise<Book | undefined> {
  const row = await queries.row<{ book: Book | null }>(sql`
    select book from ruleset_months where ruleset_id = ${rulesetId} and month = ${month} and locked`);
  return row?.book ?? undefined;
}

async function ownEntries(
  { database: queries, today }: Source,
  rulesetId: string,
  rules: readonly AccountRule[],
): Promise<Entry[]> {
  const ids = rules.map(({ accountId }) => accountId);
  const found = await queries.rows<Stored<'account'> & Posted>(sql`
    select id, number, owner, data, since, least(until, ${today}::date - coalesce((data ->> 'lag')::int, 0)) as until
    from records join postings on account = number where kind = 'account' and id = any(${ids})`);
  const accounts = new Map(found.map(account => [account.id, account]));
  const entries = await Promise.all(
    rules.map(async ({ shares, ...binding }): Promise<Entry | undefined> => {
      const account = accounts.get(binding.accountId);
      const includes = binding.rbacAccessId ? await sharedPart(queries, rulesetId, binding) : undefined;
      if (!account || (binding.rbacAccessId && !includes)) return undefined;
      const layout = layoutOf(account, binding);
      const items = await chosenItems(queries, account.number, { groupBy: layout.groupBy, narrowing: includes });
      const { since, until, ...record } = account;
      return {
        ...binding,
        account: record,
        ...(includes ? { includes } : {}),
        posted: { since, until },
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
): Promise<Pick<Book, 'entries' | 'rulesetIds'>> {
  const nodes = everyNode(tree).filter(({ mountPoint }) => mountPoint && !mountPoint.broken);
  const read = await Promise.all(
    nodes.map(async node => {
      const mounted = await mountSource(source.database, node.mountPoint!.id);
      if (!mounted || above.includes(mounted.domain.id)) return undefined;
      const { domain, mountPoint } = mounted;
      const book = await readBook(source, domain, mountPoint.rulesetIdRemote!, month, above);
      const unit = nodeIn(book.tree, mountPoint.unitIdRemote || domain.id);
      if (!unit) return undefined;
      const below = new Set(everyNode(unit).map(({ id }) => id));
      const entries = book.entries.flatMap((entry): Entry[] => {
        const shares = entry.shares.map(list => togetherIn(below, list, node.id));
        return shares.some(list => list.length > 0) ? [{ ...entry, mountPoint, shares }] : [];
      });
      return { entries: joined(entries), rulesetIds: book.rulesetIds };
    }),
  );
  const found = read.filter(entry => entry !== undefined);
  return {
    entries: found.flatMap(({ entries }) => entries),
    rulesetIds: found.flatMap(({ rulesetIds }) => rulesetIds),
  };
}

async function mountSource(queries: Queries, mountId: string) {
  const mount = await findRecord(queries, 'mount', mountId);
  const domain = mount && (await findRecord(queries, 'domain', mount.data.domainIdRemote));
  if (!mount || !domain) return undefined;
  const { nameOverride, unitIdRemote, rulesetIdRemote } = mount.data;
  const [rulesets, unit] = await Promise.all([
    listRecords(queries, 'ruleset', { having: { domainId: domain.id } }),
    unitIdRemote ? findRecord(queries, 'unit', unitIdRemote) : undefined,
  ]);
  const ruleset = rulesets.find(({ id }) => id === rulesetIdRemote) ?? rulesets[0];
  if (!ruleset) return undefined;
  const mountPoint: MountPoint = {
    id: mount.id,
    nameOverride,
    domainIdRemote: domain.id,
    domainNameRemote: domain.data.name,
    unitIdRemote,
    unitNameRemote: unit?.data.name ?? '',
    rulesetIdRemote: ruleset.id,
    rulesetNameRemote: ruleset.data.name,
  };
  return { domain, mountPoint };
}

/** What the organisation divides itself isn't borne once more through a mount. */
function withoutDivided(mounted: readonly Entry[], own: readonly Entry[]): Entry[] {
  const divided = new Set(
    own.flatMap(({ items, shares }) => items.flatMap(({ id }, index) => (shares[index]!.length > 0 ? id : []))),
  );
  return mounted.flatMap(entry => {
    const shares = entry.shares.map((list, index) => (divided.has(entry.items[index]!.id) ? [] : list));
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
