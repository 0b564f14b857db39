import { createHash } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import type { ABill, BillGroup, GroupKey, List, PBill, TimePeriod, UBill } from '#common/billRecords.ts';
import { childUnits } from '#common/childUnits.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { hadBill } from '#common/hadBill.ts';
import { LATEST_BILLS, supportsDailyCostData } from '#common/estimates.ts';
import {
  acctKey,
  basisOf,
  mergeABills,
  mergePBills,
  mergeUBills,
  nameAsLast,
  sharedInPart,
  zeroAmount,
} from '#common/mergeBills.ts';
import { modelInput } from '#common/modelInput.ts';
import { addDays, monthBefore, today } from '#common/period.ts';
import { unlistedAccounts } from '#common/unlistedAccounts.ts';
import { isVtagGroupBy, withVtagActivation } from '#common/virtualTags.ts';
import { joined, largest, type Listed, type Money, MOST_PERIODS_IN_DETAIL, sumsOf } from './amounts.ts';
import { answerOf } from './billAnswer.ts';
import { readWithBefore } from './begunGroups.ts';
import {
  billedUpTo,
  daysUpTo,
  endsAfter,
  lacksBillBefore,
  readLate,
  readTogether,
  silentIn,
  toldUpTo,
} from './billedUpTo.ts';
import {
  accessId,
  accountId,
  anyId,
  currency,
  dataTool,
  daysOf,
  filters,
  type Frame,
  framesOf,
  isFiltered,
  granularity,
  period,
  readFrames,
  reportingCurrency,
  tagFilter,
  top,
  topOf,
} from './dataTool.ts';
import {
  isTagValue,
  lettersOf,
  missedIn,
  readDimensions,
  readTagKeys,
  readVirtualTags,
  taggedSince,
  unwritten,
  writtenOtherwise,
} from './dimensions.ts';
import type { EngineClient } from './engineClient.ts';
import { accountsIn, begunSince, type Bill, billsToCome, firstBilledIn, lackingIn } from './lacking.ts';
import { defaultRuleset, otherRules, readUnits } from './scopeTools.ts';
import { onlyPart, sharedLeftOut } from './sharedTargets.ts';
import { lessAllocated } from './unallocated.ts';

type Bills<Bill> = { dataPlane?: { bills?: List<Bill> } | null };

const billsInput = modelInput({
  type: z
    .enum(['all', 'account', 'domain', 'unit'])
    .describe(
      'Whose bill: all own accounts together, without those that others share, or one of a kind. Organisations are made of accounts, also own ones: added to the bill of these, they would count twice',
    ),
  id: anyId.optional().describe('Id of the account, the organisation or the cost centre; not for "all"'),
  domainId: anyId.optional().describe('For "unit": the organisation of the cost centre'),
  ...period,
  granularity,
  groupBy: z
    .string()
    .optional()
    .describe(
      'For "all" and "account": a dimension such as service (the default) or region, "tag::KEY" for a cloud tag, "vtag::KEY" for a virtual tag (qan_bill_dims lists the keys), or "total"; for "all" also "provider". Organisations and cost centres are always shown by account, by cost centre, and in groups by what divides each account: its services, another dimension or a tag. Only these groups tell what a cost centre pays for: the accounts\' own services and resources may be those of others.',
    ),
  filters,
  tag: tagFilter,
  currency,
  top,
  accessId,
});
type BillsInput = z.infer<typeof billsInput>;

/** Of a region the second one is its name, of a service its code. */
const nameOf = ({ key, desc }: GroupKey) => ({ key, ...(desc && desc !== key ? { alsoCalled: desc } : {}) });
const byGroup = (groups: List<BillGroup> | undefined): Listed[] =>
  (groups ?? []).map(group => ({
    key: group.groupKey.key || group.groupKey.desc,
    money: group,
    name: () => nameOf(group.groupKey),
  }));

/** What had no bill in the period before didn't cost 0 then. */
const withBefore = (money: Money): Money => ({ ...money, isFirst: !hadBill([money]) });

/** What a cost centre bears itself is cut out of its whole bill, which may have others. */
const isUnbilled = (unit: UBill) =>
  !!unit.noData || (!!unit.billByAccount?.length && unit.billByAccount.every(({ noData }) => noData));

/** Accounts that a group names: on the page of one of them the user reads another amount. */
const ACCOUNTS_NAMED = 5;

/** Several may have one name. */
type Account = { id: string; name: string };

type GroupOfAccount = Money & { groupKey: GroupKey; account: Account };

/** Engines don't group by it, and a model that adds up by itself misses the accounts that aren't listed. */
const providersOf = ({ vIzoze }: PBill): GroupOfAccount[] =>
  (vIzoze ?? []).map(({ id, name, type, ...money }) => ({
    ...withBefore(money),
    groupKey: { key: type, desc: type },
    account: { id, name },
  }));

/** The groups of each account. The values of a virtual tag stand in a list of their own. */
function groupsOf(bill: PBill): GroupOfAccount[] {
  const { vIzoze, byVTag } = bill;
  // Groups don't say it themselves.
  const unbilled = new Set((vIzoze ?? []).flatMap(({ id, noData }) => (noData ? id : [])));
  const groups = byVTag?.length
    ? byVTag.flatMap(({ value: key, byAccount }) =>
        (byAccount ?? []).map(part => {
          const account = { id: part.accountId, name: part.accountName };
          return { ...part, groupKey: { key, desc: key }, account };
        }),
      )
    : (vIzoze ?? []).flatMap(({ id, name, groups: own }) =>
        (own ?? []).map(group => ({ ...group, account: { id, name } })),
      );
  const first = firstBilledIn(bill);
  return groups.map(group => ({
    ...group,
    noData: unbilled.has(group.account.id),
    isFirst: first.has(group.account.id),
  }));
}

/**
 * What is allocated of each account, by what divides it: the account's own services would pass for those of a cost centre that
 * bears only some of them.
 */
const allocatedGroups = ({ billByAccount }: UBill): GroupOfAccount[] =>
  (billByAccount ?? []).flatMap(account =>
    (account.groups ?? []).map(group => {
      const { groupBy, isResourceMapping } = basisOf(account, group);
      const label = groupKeyLabel(group.groupKey);
      const ofDimension = !groupBy || groupBy === 'service' ? label : `${groupBy}: ${label}`;
      const key = isResourceMapping ? 'allocated by resource' : ofDimension;
      return {
        ...withBefore({ ...group, noData: !!account.noData }),
        groupKey: { key, desc: key },
        account: { id: account.accountId, name: account.accountName },
      };
    }),
  );

/** The groups of several accounts under their common names, and whose they are. */
function together(groups: readonly GroupOfAccount[], isNamed: boolean): Listed[] {
  // Not by their codes: a CDN of one provider is a service of another name at the next.
  const common = Map.groupBy(groups, ({ groupKey }) => groupKeyLabel(groupKey));
  const paid = (bill: Money) => {
    const { noData, payment, invoice } = sumsOf(bill);
    return { noData, payment, invoice };
  };
  const whose = (same: typeof groups) =>
    largest(
      // Several cost centres may share one account's group.
      Array.from(
        Map.groupBy(same, ({ account }) => account.id),
        ([key, parts]) => ({ key, money: joined(parts), name: () => parts[0]!.account }),
      ),
      ACCOUNTS_NAMED,
      paid,
    );
  return Array.from(common, ([key, same]) => ({
    key,
    money: joined(same),
    name: () => {
      const [desc = '', ...others] = new Set(same.map(({ groupKey }) => groupKey.desc));
      return { ...nameOf({ key, desc: others.length > 0 ? '' : desc }), ...(isNamed && { accounts: whose(same) }) };
    },
  }));
}

/** A tag whose key is written otherwise must not pass for one that nothing carries. */
async function nothingTagged(
  engine: EngineClient,
  groupBy: string,
  bills: readonly Bill[],
  groups: readonly Pick<BillGroup, 'groupKey'>[],
) {
  // Without bills nothing tells.
  const hasBills = bills.some(({ noData }) => !noData);
  if (!hasBills || groups.some(isTagValue) || !groupBy.includes('::')) return {};
  // What was found is right without them.
  const virtualTags = (await readVirtualTags(engine).catch(() => [])).map(({ key }) => key);
  if (isVtagGroupBy(groupBy)) return { nothingTagged: 'Nothing carries this virtual tag', virtualTags };
  const key = groupBy.slice('tag::'.length);
  const virtual = virtualTags.find(each => lettersOf(each) === lettersOf(key));
  return {
    nothingTagged: virtual
      ? `Nothing carries this cloud tag, but there is a virtual one: group by "vtag::${virtual}"`
      : 'Nothing carries this tag. Compare its key with those that qan_bill_tag_keys lists',
  };
}

type Accounts = readonly { name: string; type: string }[];

/** A day has no costs of accounts that are billed by the month: who doesn't hear of them takes the days for all there is. */
function monthlyOnly(accounts: Accounts): { monthlyOnly?: string[] } {
  const names = accounts.filter(({ type }) => !supportsDailyCostData(type)).map(({ name }) => name);
  return names.length > 0 ? { monthlyOnly: [...new Set(names)] } : {};
}

/** Which month lacks bills of the accounts that these bills are made of. */
function isLateIn(bills: readonly Bill[], { month, ids }: Awaited<ReturnType<typeof readLate>>) {
  const isLate = bills.flatMap(accountsIn).some(({ id }) => ids.has(id));
  return (timestamp: string) => isLate && timestamp === month;
}

const hasDays = (frames: readonly Frame[]) => frames.some(({ granularity }) => granularity === 'daily');
const isByDay = (frames: readonly Frame[]) => frames.every(({ granularity }) => granularity === 'daily');
/** Those at the beginning don't tell how far the bills of whole months after them have come. */
const endsInDays = (frames: readonly Frame[]) => frames.at(-1)?.granularity === 'daily';

/**
 * The last days, where a period has some of them: a month alone doesn't tell to which day its bills have come. `known`: the days
 * that are read anyway.
 */
async function latestDays<Of extends Bill>(
  { start, end }: TimePeriod,
  read: (frame: Frame) => Promise<List<Of> | undefined>,
  known?: Promise<{ found: readonly Of[] }>,
) {
  const latest = { start: addDays(today(), -LATEST_BILLS), end: today() };
  const days = daysOf(start, end);
  if (days.start > latest.end || days.end < latest.start) return [];
  if (known && days.start <= latest.start && days.end >= latest.end) {
    return (await known).found.filter(({ timestamp }) => timestamp >= latest.start);
  }
  // The amounts are right without it.
  return (await read({ granularity: 'daily', timePeriod: latest }).catch(() => [])) ?? [];
}

/** An account may be late since before the first of a period's days, within the whole month that stands before them. */
const withLatest = <Of extends Bill>(bills: readonly Of[], lastDays: readonly Of[]): Of[] =>
  [...new Map([...lastDays, ...bills].map(bill => [bill.timestamp, bill])).values()].toSorted((one, other) =>
    one.timestamp < other.timestamp ? -1 : 1,
  );

/**
 * The newest bills, where a period ends before them: it may lack accounts that have begun since. Of the last month only its days
 * need them, which stand beside the same ones of the running month: beside a whole one that names these accounts itself.
 */
async function latestAfter<Of extends Bill>(
  end: string,
  frames: readonly Frame[],
  read: (frame: Frame) => Promise<List<Of> | undefined>,
) {
  const month = today().slice(0, 7);
  const timePeriod = { start: monthBefore(month), end: month };
  if (end.slice(0, 7) >= (endsInDays(frames) ? month : timePeriod.start)) return [];
  // What was asked for is right without it.
  return (await read({ granularity: 'monthly', timePeriod }).catch(() => [])) ?? [];
}

/**
 * What tells of an account in which currency its own invoices are, where that isn't the one of the answer: nobody finds a converted
 * amount on an invoice. Of a colleague's account it isn't known.
 */
async function readBilledIn(engine: EngineClient, asked: string): Promise<(id: string) => { billedIn?: string }> {
  type Accounts = { accountList?: List<{ id: string; currency: string }> };
  // The amounts are right without it.
  const { accountList } = await engine.read<Accounts>('prov/account').catch((): Accounts => ({}));
  const currencies = new Map((accountList ?? []).map(({ id, currency: own }) => [id, own]));
  return id => {
    const own = currencies.get(id);
    return own && own !== reportingCurrency(asked) ? { billedIn: own } : {};
  };
}

/** Reads the bills of all own accounts together. */
const readAllBy =
  (engine: EngineClient, groupBy: string, toCurrency = '') =>
  (frame: Frame) => {
    const own = { userShareOnly: false, teamShareOnly: { enabled: false, teamId: '' } };
    return readTogether(engine, { ...frame, groupBy, ...own }, toCurrency);
  };

async function allAccounts(
  engine: EngineClient,
  input: Pick<BillsInput, 'start' | 'end' | 'granularity' | 'groupBy' | 'currency' | 'top'>,
) {
  const { start, end, granularity, groupBy = 'service', currency: toCurrency } = input;
  const isByProvider = groupBy === 'provider';
  const frames = framesOf(start, end, granularity);
  const readBy = (group: string) => readAllBy(engine, group, toCurrency);
  const [{ before, found: bills }, latest, lastDays, late, leftOut, billedIn] = await Promise.all([
    readWithBefore(frames, readBy(isByProvider ? 'total' : groupBy)),
    latestAfter(end, frames, readBy('total')),
    isByDay(frames) ? [] : latestDays({ start, end }, readBy('total')),
    readLate(engine),
    sharedLeftOut(engine),
    readBilledIn(engine, toCurrency),
  ]);
  const isNamed = bills.length <= MOST_PERIODS_IN_DETAIL;
  const answer = answerOf(bills, input, {
    merge: mergePBills,
    isLate: isLateIn(bills, late),
    stopped: late.stopped,
    others: before,
    lists: bill => ({
      accounts: (bill.vIzoze ?? []).map(account => ({
        key: account.id,
        money: withBefore(account),
        name: () => ({ id: account.id, name: account.name, provider: account.type, ...billedIn(account.id) }),
      })),
      ...(groupBy !== 'total' && { groups: together((isByProvider ? providersOf : groupsOf)(bill), isNamed) }),
    }),
  });
  const groups = bills.flatMap(groupsOf);
  const without = groups.filter(group => !isTagValue(group)).map(({ account }) => [account.id, account] as const);
  const [untagged, open, otherwise, tagged] = await Promise.all([
    nothingTagged(engine, groupBy, bills, groups),
    unwritten(engine, [groupBy]),
    writtenOtherwise(engine, [groupBy], [...new Map(without).values()], { start, end }),
    taggedSince([groupBy], { start, end }, async (frame, by) =>
      ((await readBy(by)(frame)) ?? []).map(bill => ({ timestamp: bill.timestamp, groups: groupsOf(bill) })),
    ),
  ]);
  return {
    ...leftOut,
    ...untagged,
    ...open,
    ...otherwise,
    ...tagged,
    ...begunSince(bills, latest),
    ...billsToCome(bills, late),
    ...daysUpTo(endsInDays(frames) ? withLatest(bills, lastDays) : lastDays, daysOf(start, end), late.stopped),
    ...(hasDays(frames) && monthlyOnly(bills.flatMap(({ vIzoze }) => vIzoze ?? []))),
    ...answer,
  };
}

const readers: Record<BillsInput['type'], (engine: EngineClient, input: BillsInput) => Promise<object>> = {
  all: allAccounts,

  async account(engine, input) {
    const { id, start, end, granularity, groupBy = 'service', accessId: grant, ...rest } = input;
    const frames = framesOf(start, end, granularity);
    const read = async (frame: Frame) => {
      const query = withVtagActivation({
        ...frame,
        groupBy,
        includes: { dimensions: rest.filters, tag: rest.tag },
        toCurrency: rest.currency,
        skipRows: true,
      });
      return (await engine.query<Bills<ABill>>(`prov/account/${id}/bills`, query, grant)).dataPlane?.bills;
    };
    const asked = readWithBefore(frames, read);
    // What a filter leaves of them doesn't tell whether bills are missing.
    const whole = isFiltered(rest) ? undefined : asked.then(({ found }) => found).catch(() => null);
    const [{ before, found: bills }, billed, part, lacksBefore, billedIn] = await Promise.all([
      asked,
      billedUpTo(engine, id!, daysOf(start, end), grant, whole),
      onlyPart(engine, id!, grant),
      isFiltered(rest)
        ? lacksBillBefore(engine, id!, { start: monthBefore(start.slice(0, 7)), end }, grant)
        : undefined,
      rest.currency ? readBilledIn(engine, rest.currency) : undefined,
    ]);
    if (hasDays(frames) && monthlyOnly(bills).monthlyOnly) {
      throw new Error('This account is billed by the month only: ask for whole months');
    }
    const answer = answerOf(bills, input, {
      merge: mergeABills,
      isLate: month => endsAfter(month, billed),
      lacksBefore,
      others: before,
      lists: ({ groups }): Record<string, Listed[]> => (groupBy === 'total' ? {} : { groups: byGroup(groups) }),
    });
    // Of a month to come nothing is posted, but something may be expected. What has ended was paid for before.
    const paid = answer.bills.filter(
      (bill, index) => bill.payment || bill.invoice || 'expectedPayment' in bill || hadBill([bills[index]!]),
    );
    const groups = bills.flatMap(bill => bill.groups ?? []);
    const [missed, untagged] = await Promise.all([
      missedIn(engine, id!, paid, input),
      nothingTagged(engine, groupBy, bills, groups),
    ]);
    return { ...part, ...billedIn?.(id!), ...toldUpTo(billed, daysOf(start, end)), ...missed, ...untagged, ...answer };
  },

  domain: (engine, input) => allocated(engine, `domain/${input.id}`, input.id!, input),

  async unit(engine, input) {
    if (!input.domainId) throw new Error('A cost centre needs the domainId of its organisation');
    return allocated(engine, `domain/${input.domainId}/unit/${input.id}`, input.domainId, input);
  },
};

/**
 * In which of its months without bills a cost centre bore nothing of those that its organisation has: it may have begun since, and
 * nobody need look for bills.
 */
async function nothingAllocated(
  withoutBills: readonly string[],
  readWhole: (frame: Frame) => Promise<List<UBill> | undefined>,
  stopped: ReadonlySet<string>,
) {
  const timePeriod = { start: withoutBills[0]!, end: withoutBills.at(-1)! };
  // Who is shared a cost centre alone can't ask.
  const whole = (await readWhole({ granularity: 'monthly', timePeriod }).catch(() => [])) ?? [];
  const { marksOf } = lackingIn(timePeriod, whole, () => false, stopped);
  const billed = new Set(
    whole.flatMap(bill => {
      const { noData, lacksBillsOf } = marksOf(bill);
      return noData || lacksBillsOf ? [] : bill.timestamp;
    }),
  );
  const [missing, nothingAllocatedIn] = [false, true].map(is => withoutBills.filter(month => billed.has(month) === is));
  return nothingAllocatedIn!.length > 0
    ? { nothingAllocatedIn, withoutBills: missing!.length > 0 ? missing : undefined }
    : {};
}

/**
 * The accounts that an organisation has by now and had nothing of then. Its bills leave out what cost nothing, as a fee that is
 * paid once a year: of that no bill is missing.
 */
async function joinedSince(
  engine: EngineClient,
  bills: readonly UBill[],
  latest: readonly UBill[],
  frames: readonly Frame[],
) {
  const since = begunSince(bills, latest);
  if (!since.lacksBillsOf) return since;
  // What was found is right without it.
  const own = (await readFrames(frames, readAllBy(engine, 'total')).catch(() => [])).flatMap(accountsIn);
  const free = [...Map.groupBy(own, ({ id }) => id)].filter(([, bucket]) =>
    bucket.every(({ noData, payment, invoice }) => !noData && !payment?.curr?.total && !invoice?.curr?.total),
  );
  return begunSince(bills, latest, new Set(free.map(([id]) => id)));
}

/** Names the accounts whose costs the estimate of a running month, or of one to come, lacks, as the bill of all accounts does. */
function withUnlisted(bill: UBill, before: UBill): UBill {
  const nothing = { curr: zeroAmount(), prev: zeroAmount(), est: zeroAmount() };
  const unlisted = unlistedAccounts(bill.billByAccount, before.billByAccount);
  const accounts = unlisted.map(account => ({ ...account, payment: nothing, invoice: nothing, groups: [] }));
  return accounts.length > 0 ? { ...bill, billByAccount: [...(bill.billByAccount ?? []), ...accounts] } : bill;
}

/** Of a new organisation every month would pass for one whose bills are missing or still to come. */
async function withoutAccounts(engine: EngineClient, domainId: string, rulesetId: string, grant?: string) {
  const [{ list }, units] = await Promise.all([
    engine.read<{ list?: List<unknown> }>(`domain/${domainId}/ruleset/${rulesetId}/accounts?month=`, grant),
    readUnits(engine, domainId, grant),
  ]);
  if (list?.length || units.some(({ mounted }) => mounted)) return {};
  const why =
    'No cloud account is added to this organisation: no bills are missing or to come, there is nothing to allocate';
  return { nothingAllocated: why, withoutBills: undefined };
}

async function allocated(engine: EngineClient, path: string, domainId: string, input: BillsInput) {
  const { start, end, granularity, currency: toCurrency, accessId: grant } = input;
  const frames = framesOf(start, end, granularity);
  const rulesetId = await defaultRuleset(engine, domainId, grant);
  const readOf = (whose: string) => async (frame: Frame) => {
    const query = { ...frame, rulesetId, toCurrency: reportingCurrency(toCurrency) };
    return (await engine.query<Bills<UBill>>(`${whose}/bills`, query, grant)).dataPlane?.bills;
  };
  const read = readOf(path);
  const months = { start: start.slice(0, 7), end: end.slice(0, 7) };
  const month = today().slice(0, 7);
  const last = monthBefore(month);
  const asked = readWithBefore(frames, read);
  const [{ before, found }, recent, lastDays, latest, late, rules, monthly, billedIn] = await Promise.all([
    asked,
    months.end >= month && !isByDay(frames)
      ? read({ granularity: 'monthly', timePeriod: { start: last, end: month } })
      : [],
    latestDays({ start, end }, read, isByDay(frames) ? asked : undefined),
    // A cost centre has an account's bills since it bears a part of them, whenever the account's own began.
    input.type === 'domain' ? latestAfter(end, frames, read) : [],
    readLate(engine),
    otherRules(engine, `domain/${domainId}/ruleset/${rulesetId}`, months, grant),
    // Bills of days don't name the accounts that have none.
    hasDays(frames) ? read({ granularity: 'monthly', timePeriod: months }) : [],
    readBilledIn(engine, toCurrency),
  ]);
  const bills = found.map(bill => {
    const isEstimated = bill.timestamp.length === 7 && bill.timestamp >= month;
    const before = isEstimated ? (recent ?? []).filter(({ timestamp }) => timestamp < bill.timestamp) : [];
    return before.reduce(withUnlisted, bill);
  });
  // Of what others share only its own days tell whose bills have stopped.
  const stopped = late.stopped.union(silentIn(lastDays));
  const accounts = (monthly ?? []).flatMap(({ billByAccount }) => billByAccount ?? []);
  nameAsLast(bills);
  const since = await joinedSince(engine, bills, latest ?? [], frames);
  const parts = sharedInPart(bills);
  const isEmpty = bills.every(({ noData, billByAccount }) => noData && !billByAccount?.length);
  // Who shares an organisation keeps its rules.
  const empty = isEmpty ? await withoutAccounts(engine, domainId, rulesetId, grant).catch(() => ({})) : {};
  const answer = answerOf(bills, input, {
    merge: mergeUBills,
    isLate: isLateIn(bills, late),
    stopped,
    others: [...before, ...(monthly ?? [])],
    lists: bill => ({
      accounts: (bill.billByAccount ?? []).map(account => ({
        key: acctKey(account),
        money: withBefore(account),
        name: () => ({
          id: account.accountId,
          name: account.accountName,
          provider: account.accountType,
          ...billedIn(account.accountId),
          mountedFrom: account.mountPoint?.domainNameRemote,
        }),
      })),
      units: childUnits(bill).map((unit, _index, units) => ({
        key: unit.id,
        money: withBefore({ ...unit, noData: isUnbilled(unit) }),
        name: () => ({
          id: unit.id,
          path: unit.fullName,
          // Under the name of the whole, its smaller part would pass for the total.
          ...(unit.id === bill.id && units.length > 1 && { withoutUnitsBelow: true }),
        }),
      })),
      groups: together(allocatedGroups(bill), bills.length <= MOST_PERIODS_IN_DETAIL),
    }),
  });
  const { withoutBills = [] } = { ...answer, ...empty };
  // By a tag nothing is allocated before it has one.
  const byTag = Map.groupBy(
    bills.flatMap(({ billByAccount }) => billByAccount ?? []),
    ({ groupBy = '' }) => groupBy,
  );
  const tagged = await taggedSince([...byTag.keys()], { start, end }, async (frame, groupBy) => {
    const ids = new Set(byTag.get(groupBy)!.map(({ accountId: id }) => id));
    // One question for all of them, which lacks those of others.
    return ((await readAllBy(engine, groupBy)(frame)) ?? []).map(bill => ({
      timestamp: bill.timestamp,
      groups: groupsOf(bill).filter(({ account }) => ids.has(account.id)),
    }));
  });
  const own = bills.flatMap(({ billByAccount }) => billByAccount ?? []).filter(({ mountPoint }) => !mountPoint);
  // Who shares an organisation keeps its rules.
  const less = grant
    ? {}
    : await lessAllocated(engine, `domain/${domainId}/ruleset/${rulesetId}`, months, own).catch(() => ({}));
  return {
    ...rules,
    ...tagged,
    ...less,
    // Their costs would pass for all, and for fallen where they were shared whole before.
    ...(parts.length > 0 && { onlyPartSharedOf: parts }),
    ...since,
    // Its 0 would pass for what it costs.
    ...(bills.some(({ noData }) => !noData) &&
      bills.every(({ billByAccount, payment }: Partial<UBill>) => !billByAccount?.length && !payment?.curr?.total) && {
        nothingAllocated: true,
      }),
    ...billsToCome(bills, late),
    ...daysUpTo(endsInDays(frames) ? withLatest(bills, lastDays) : lastDays, daysOf(start, end), stopped),
    ...monthlyOnly(accounts.map(({ accountName: name, accountType: type }) => ({ name, type }))),
    ...answer,
    ...empty,
    ...(input.type === 'unit' &&
      withoutBills.length > 0 &&
      (await nothingAllocated(withoutBills, readOf(`domain/${domainId}`), stopped))),
  };
}

/** What would be left out of the answer must not be left out in silence: the model takes it for what it asked. */
function refuseUnanswerable({ type, id, groupBy, filters: kept, tag, accessId: grant }: BillsInput): void {
  const isAllocated = type === 'domain' || type === 'unit';
  if (type !== 'all' && !id) throw new Error(`Type "${type}" needs an id`);
  if (type === 'all' && (id || grant))
    throw new Error('Type "all" takes no id and no accessId: name the type of the id');
  if (type !== 'account' && (kept.length > 0 || tag)) {
    const instead = isAllocated
      ? 'its groups tell what it bears of each service, as far as accounts are divided by these'
      : 'ask for each account with type "account"';
    throw new Error(`Type "${type}" can't be filtered: ${instead}`);
  }
  if (isAllocated && groupBy) {
    throw new Error(
      `Type "${type}" is always shown by account, by cost centre and by what divides the accounts: leave out groupBy`,
    );
  }
}

/** A large account has thousands of projects and tag values, which would leave a model no room to think. */
const MOST_VALUES = 1000;
const MOST_VALUES_BESIDE_OTHERS = 50;

/** What the spreadsheet of a month doesn't say; none where it would be empty. */
async function aboutFile(engine: EngineClient, month: string, inCurrency: string): Promise<string | undefined> {
  const asked = { start: month, end: month, groupBy: 'total', currency: inCurrency, top: 1 };
  const {
    bills,
    sharedAccountsLeftOut: leftOut = 0,
    sharedOrganisationsLeftOut: organisations = [],
    billsToCome: late = [],
  } = await allAccounts(engine, asked);
  const [bill] = bills;
  if (!bill || bill.noData) return undefined;
  const { partial, lacksBillsOf = [] } = bill;
  return [
    `The bill of all own accounts in ${month}, in ${inCurrency}.`,
    ...(leftOut > 0 ? [`Accounts that others share aren't in it: ${leftOut}.`] : []),
    ...(organisations.length > 0 ? [`Shared organisations aren't in it: ${organisations.join(', ')}.`] : []),
    ...(partial ? ["It isn't complete: more bills of this month will come."] : []),
    ...(late.length > 0 ? [`Those of ${late.join(', ')} are on their way.`] : []),
    ...(lacksBillsOf.length > 0 ? [`It lacks bills of ${lacksBillsOf.join(', ')}.`] : []),
  ].join(' ');
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export const billTools = [
  dataTool(
    'qan_bills',
    'Reads bills: one entry for each month or day, with its largest groups, and the total of them all. Begin with months of all accounts, then narrow. An account that is billedIn another currency stands there converted: asked what its provider has invoiced, read it with type "account" and no currency, also where the current view names one. A group that is newTheMonthBefore was mostly billed for a part of that month: compare days before you say that it has risen.',
    billsInput,
    async (engine, input) => {
      refuseUnanswerable(input);
      const frames = framesOf(input.start, input.end, input.granularity);
      return readers[input.type](engine, { ...input, top: topOf(input.top, frames) });
    },
  ),

  dataTool(
    'qan_bill_dims',
    "Lists the dimensions of an account's bills with their values: what groupBy and filters take. Where there are more values, ask for the one dimension.",
    modelInput({
      accountId,
      start: period.start.optional(),
      end: period.end.optional(),
      dimension: z
        .string()
        .optional()
        .describe('Only this dimension, such as service; "tag" for the cloud tags, "vtag" for the virtual ones'),
      accessId,
    }),
    async (engine, { accountId: id, dimension, ...asked }) => {
      const known = await readDimensions(engine, id, asked);
      const [wanted] = dimension?.split('::') ?? [];
      const dimensions = known.filter(({ groupBy }) => !wanted || groupBy === wanted);
      if (wanted && dimensions.length === 0) {
        throw new Error(`Nothing under "${wanted}". There are: ${known.map(({ groupBy }) => groupBy).join(', ')}`);
      }
      const most = dimension ? MOST_VALUES : MOST_VALUES_BESIDE_OTHERS;
      const valuesOf = <Value>(values: readonly Value[]) => ({
        values: values.slice(0, most),
        ...(values.length > most && { more: values.length - most }),
      });
      return {
        dimensions: dimensions.map(({ groupBy, groups, tags }) => ({
          dimension: groupBy,
          ...(tags
            ? { tags: tags.map(({ key, values }) => ({ key, ...valuesOf(values ?? []) })) }
            : valuesOf((groups ?? []).map(nameOf))),
        })),
      };
    },
  ),

  dataTool(
    'qan_bill_tag_keys',
    'Lists the keys of the cloud tags on which an account has costs.',
    modelInput({ accountId, start: period.start.optional(), end: period.end.optional(), accessId }),
    async (engine, { accountId: id, ...asked }) => ({ keys: await readTagKeys(engine, id, asked) }),
  ),

  dataTool(
    'qan_bill_file',
    'Makes the spreadsheet of a month of all own accounts, without those that others share. Only when the user asks for a file.',
    modelInput({ month: z.string().regex(/^\d{4}-\d\d$/), currency }),
    async (engine, { month, currency: toCurrency }) => {
      const inCurrency = reportingCurrency(toCurrency);
      const text = await aboutFile(engine, month, inCurrency);
      if (!text) {
        const nothingMade = `No own account has bills of ${month}, and those that others share aren't in its spreadsheet: it would be empty`;
        return { nothingMade };
      }
      const file = await engine.file('prov/bill/excel', { month, toCurrency: inCurrency });
      const hash = createHash('sha256').update(file).digest('hex');
      // Set where the agent's engine doesn't save files itself.
      const folder = process.env['QAN_EXPORT_FOLDER'];
      if (folder) {
        const savedAs = join(folder, `bills-${month}-${hash.slice(0, 8)}.xlsx`);
        await mkdir(folder, { recursive: true, mode: 0o700 });
        await writeFile(savedAs, file, { mode: 0o600 });
        return { text, savedAs };
      }
      const resource = { uri: `qan://download/${hash}.xlsx`, mimeType: XLSX, blob: file.toString('base64') };
      return [
        { type: 'text', text },
        { type: 'resource', resource },
      ];
    },
  ),
];
