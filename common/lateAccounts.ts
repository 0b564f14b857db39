import type { ABill, List, PBill } from './billRecords.ts';
import type { PBillQuery, ShareNarrowing } from './billRequests.ts';
import {
  billedTo,
  expectsMore,
  isAwaited,
  lastPostedDay,
  LATEST_BILLS,
  openDays,
  supportsDailyCostData,
} from './estimates.ts';
import { addDays, monthBefore, monthStart, parsePeriod } from './period.ts';
import { providerHas } from './providerFeatures.ts';
import type { RequestSegment } from './segments.ts';

interface Targets {
  sharedAccounts?: List<object>;
}

/** What others share with the user, themselves or through their teams. */
export interface SharedAccounts {
  userTargets?: Targets | null;
  teamTargetsList?: List<Targets & { teamId: string }>;
}

type Question = Omit<PBillQuery, 'toCurrency'>;

export interface LateAccountsSource {
  listShared: () => Promise<SharedAccounts | null | undefined>;
  listBills: (question: Question) => Promise<List<PBill> | undefined>;
}

/**
 * The accounts whose last month isn't billed to its end yet, each with the last day that is; also those of others, which
 * may be part of an organisation. Nothing is asked but in a month's first days.
 */
export async function lateAccounts(now: string, source: LateAccountsSource): Promise<ReadonlyMap<string, string>> {
  const month = parsePeriod(monthBefore(now.slice(0, 7)));
  const days = openDays(month, now);
  if (!days) return new Map();
  const billed = Array.from(
    await billsByAccount(days, source),
    ([id, own]) => [id, billedTo(own, month, now) ?? month.end] as const,
  );
  return new Map(billed.filter(([, day]) => day < month.end));
}

export interface SilentAccounts {
  /** The engine expects bills, as where the sync has stopped. */
  stopped: ReadonlySet<string>;
  /** It expects none, as where an account was closed and its sync switched off. */
  closed: ReadonlySet<string>;
  /** Their last month was locked before its last bills had come, so that it gets none of them. */
  locked: ReadonlySet<string>;
  /** The others that still lack bills of days that are over, each with the last day that is billed. */
  behind: ReadonlyMap<string, string>;
  /** All that the user can ask for. Others may be a part of an organisation that is shared. */
  known: ReadonlySet<string>;
}

/** The accounts without a bill for longer than bills are ever late, and those that are just late; also those of others. */
export async function silentAccounts(now: string, source: LateAccountsSource): Promise<SilentAccounts> {
  const days = { granularity: 'daily', start: addDays(now, -LATEST_BILLS), end: now } as const;
  const [stopped, closed, locked] = [new Set<string>(), new Set<string>(), new Set<string>()];
  const behind = new Map<string, string>();
  const bills = await billsByAccount(days, source);
  for (const [id, own] of bills) {
    if (!supportsDailyCostData(own[0]?.type)) continue;
    const last = lastPostedDay(own, now);
    if (own.some(day => day.isCutByLock && day.timestamp < monthStart(now))) locked.add(id);
    if (!last) (own.some(expectsMore) ? stopped : closed).add(id);
    // A day without costs is none that lacks them.
    else if (own.some(day => day.timestamp > last && day.timestamp < now && !day.isCutByLock && expectsMore(day)))
      behind.set(id, last);
  }
  return { stopped, closed, locked, behind, known: new Set(bills.keys()) };
}

/** Those of the late accounts whose bills will come by themselves. */
export const withBillsToCome = (
  late: ReadonlyMap<string, string>,
  { stopped, closed, locked }: SilentAccounts,
): ReadonlyMap<string, string> =>
  new Map([...late].filter(([id]) => !stopped.has(id) && !closed.has(id) && !locked.has(id)));

/** The accounts of whose last month nobody has entered the bill yet, though there is one of the month before. */
export async function unenteredAccounts(now: string, source: LateAccountsSource): Promise<ReadonlySet<string>> {
  const { start, end } = parsePeriod(monthBefore(now.slice(0, 7)));
  const bills = await billsByAccount({ granularity: 'monthly', start, end }, source);
  return new Set([...bills].flatMap(([id, own]) => (own.some(awaitsEntry) ? id : [])));
}

/** Whether nobody has entered a month's bill yet, though there was one before. */
export const awaitsEntry = (bill: Partial<Pick<ABill, 'type'>> & Parameters<typeof isAwaited>[0]): boolean =>
  !!bill.noData && providerHas('unsynced', bill.type) && isAwaited(bill);

async function billsByAccount(
  { granularity, ...timePeriod }: RequestSegment,
  { listShared, listBills }: LateAccountsSource,
) {
  // The user's own accounts are known without it.
  const shared = await listShared().catch(() => undefined);
  const bills = await Promise.all(
    readableBills(shared).map(whose => listBills({ granularity, timePeriod, groupBy: 'total', ...whose })),
  );
  const accounts = bills
    .flatMap(list => list ?? [])
    .flatMap(({ timestamp, vIzoze }) => (vIzoze ?? []).map(account => ({ ...account, timestamp })));
  return Map.groupBy(accounts, ({ id }) => id);
}

/**
 * The bill of all accounts has the user's own alone. Organisations are made of what others share, too, which takes a bill
 * more, and one for each team.
 */
function readableBills(shared: SharedAccounts | null | undefined): Required<ShareNarrowing>[] {
  const noTeam = { enabled: false, teamId: '' };
  const hasAccounts = (targets: Targets | null | undefined) => !!targets?.sharedAccounts?.length;
  return [
    { userShareOnly: false, teamShareOnly: noTeam },
    ...(hasAccounts(shared?.userTargets) ? [{ userShareOnly: true, teamShareOnly: noTeam }] : []),
    ...(shared?.teamTargetsList ?? [])
      .filter(hasAccounts)
      .map(({ teamId }) => ({ userShareOnly: false, teamShareOnly: { enabled: true, teamId } })),
  ];
}
