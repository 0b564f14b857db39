import type { List, PBill } from './billRecords.ts';
import type { PBillQuery, ShareNarrowing } from './billRequests.ts';
import { billedTo, openDays } from './estimates.ts';
import { monthBefore, parsePeriod } from './period.ts';

interface Targets {
  sharedAccounts?: List<object>;
}

/** What others share with the user, themselves or through their teams. */
export interface SharedAccounts {
  userTargets?: Targets | null;
  teamTargetsList?: List<Targets & { teamId: string }>;
}

type Question = Omit<PBillQuery, 'toCurrency'>;

interface LateAccountsSource {
  listShared: () => Promise<SharedAccounts | null | undefined>;
  listBills: (question: Question) => Promise<List<PBill> | undefined>;
}

/**
 * The accounts whose last month isn't billed to its end yet, each with the last day that is; also those of others, which
 * may be part of an organisation. Nothing is asked but in a month's first days.
 */
export async function lateAccounts(
  now: string,
  { listShared, listBills }: LateAccountsSource,
): Promise<ReadonlyMap<string, string>> {
  const month = parsePeriod(monthBefore(now.slice(0, 7)));
  const days = openDays(month, now);
  if (!days) return new Map();
  const { granularity, ...timePeriod } = days;
  // The user's own accounts are known without it.
  const shared = await listShared().catch(() => undefined);
  const bills = await Promise.all(
    readableBills(shared).map(whose => listBills({ granularity, timePeriod, groupBy: 'total', ...whose })),
  );
  const accounts = bills
    .flatMap(list => list ?? [])
    .flatMap(({ timestamp, vIzoze }) => (vIzoze ?? []).map(account => ({ ...account, timestamp })));
  const billed = Array.from(
    Map.groupBy(accounts, ({ id }) => id),
    ([id, own]) => [id, billedTo(own, month, now) ?? month.end] as const,
  );
  return new Map(billed.filter(([, day]) => day < month.end));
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
