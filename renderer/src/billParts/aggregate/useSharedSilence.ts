import { expectsMore, LATEST_BILLS, lastPostedDay } from '#common/estimates.ts';
import { addDays } from '#common/period.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useToday } from '#page/components/useToday.ts';
import type { BriefDay } from './BriefAccount.ts';

interface SharedSilence {
  /** They lack bills for longer than any are late. */
  stopped: ReadonlySet<string>;
  /** Their last bills are just late. */
  behind: ReadonlySet<string>;
}

/**
 * The accounts that lack the last days of a time, by what is known of each day: of those that are shared as a part of an
 * organisation alone nothing else tells. None in what is the user's own. `end`: the last day of that time.
 */
export function useSharedSilence(days: readonly BriefDay[], end: string): SharedSilence {
  const { isShared } = useGrant();
  const today = useToday();
  const latest = addDays(today, -LATEST_BILLS);
  const [stopped, behind] = [new Set<string>(), new Set<string>()];
  if (!isShared || end < latest) return { stopped, behind };
  const known = days.filter(({ timestamp }) => timestamp <= end && timestamp <= today);
  const rows = known.flatMap(({ timestamp, accounts }) => accounts.map(account => ({ ...account, timestamp })));
  for (const [id, own] of Map.groupBy(rows, ({ id, accountId = id }) => accountId)) {
    const last = lastPostedDay(own, today) ?? '';
    if (!own.some(day => day.timestamp > last && !day.isCutByLock && expectsMore(day))) continue;
    // An account that is billed once a month isn't among the days that cost it nothing.
    const reachesBack = own.some(({ timestamp }) => timestamp <= latest);
    (last < latest && reachesBack ? stopped : behind).add(id);
  }
  return { stopped, behind };
}
