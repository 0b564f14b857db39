import { openDays } from '#common/estimates.ts';
import {
  lateAccounts,
  type LateAccountsSource,
  silentAccounts,
  type SilentAccounts,
  unenteredAccounts,
} from '#common/lateAccounts.ts';
import { monthBefore, parsePeriod } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { listPBillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { SharingService } from '#page/api/SharingService.ts';
import { useRead } from '#page/api/useRead.ts';

const NONE: ReadonlyMap<string, string> = new Map();

const source: LateAccountsSource = {
  listShared: async () => (await SharingService.listSharedTargets()).data,
  listBills: ({ granularity, timePeriod: { start, end }, ...request }) =>
    listPBillsSpan({ ...request, filters: [], toCurrency: getDefaultCurrency() }, start, end, granularity),
};

// Every row that is opened asks for it; a sync that ends makes it stale.
const staleTime = 5 * 60_000;

/**
 * The accounts that still lack bills of the last month, each with the last day that is billed, as far as the user can ask for
 * them. Asked for only in a month's first days; null until it is known.
 */
export function useKnownLateAccounts(enabled = true): ReadonlyMap<string, string> | null {
  const today = useToday();
  const isOver = openDays(parsePeriod(monthBefore(today.slice(0, 7))), today) === null;
  const { data } = useRead(
    { queryKey: ['late-accounts', today], queryFn: () => lateAccounts(today, source), staleTime },
    !isOver && enabled,
  );
  return isOver ? NONE : data;
}

/** All of them; null also in what others share: their organisations have accounts that the user can't ask for. */
export function useLateAccounts(): ReadonlyMap<string, string> | null {
  const { isShared } = useGrant();
  const known = useKnownLateAccounts(!isShared);
  return isShared && known !== NONE ? null : known;
}

/** The accounts whose bills have stopped coming; null until it is known. `enabled`: somebody needs to know. */
export function useSilentAccounts(enabled = true): SilentAccounts | null {
  const today = useToday();
  const queryFn = () => silentAccounts(today, source);
  return useRead({ queryKey: ['silent-accounts', today], queryFn, staleTime }, enabled).data;
}

/** The accounts whose bill of the last month people have yet to enter; null until it is known. */
export function useUnenteredAccounts(enabled: boolean): ReadonlySet<string> | null {
  const today = useToday();
  const queryFn = () => unenteredAccounts(today, source);
  return useRead({ queryKey: ['unentered-accounts', today], queryFn, staleTime }, enabled).data;
}
