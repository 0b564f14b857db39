import type { PBill } from '#common/billRecords.ts';
import { billedTo, openDays } from '#common/estimates.ts';
import { monthBefore, parsePeriod } from '#common/period.ts';
import { readableBills } from '#common/readableBills.ts';
import { useToday } from '#page/components/useToday.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { listPBillsSpan } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { SharingService } from '#page/api/SharingService.ts';
import { useRead } from '#page/api/useRead.ts';

const NONE: ReadonlyMap<string, string> = new Map();

/**
 * The accounts whose last month isn't billed to its end yet, each with the last day that is; also those of others, which
 * may be part of an organisation. Asked for only in a month's first days; null until it is known, and in what others share:
 * their organisations have accounts that the user can't ask for.
 */
export function useLateAccounts(): ReadonlyMap<string, string> | null {
  const { isShared } = useGrant();
  const today = useToday();
  const month = monthBefore(today.slice(0, 7));
  const days = openDays(parsePeriod(month), today);
  const { data } = useRead(
    {
      queryKey: ['late-accounts', today],
      queryFn: async () => {
        // The user's own accounts are known without it.
        const shared = await SharingService.listSharedTargets().catch(() => undefined);
        const request = { groupBy: 'total', filters: [], toCurrency: getDefaultCurrency() };
        const read = readableBills(shared?.data).map(whose =>
          listPBillsSpan({ ...request, ...whose }, days!.start, days!.end, 'daily'),
        );
        return lateAccounts((await Promise.all(read)).flat(), month, today);
      },
      // Every row that is opened asks for it; a sync that ends makes it stale.
      staleTime: 5 * 60_000,
    },
    days !== null && !isShared,
  );
  if (!days) return NONE;
  return isShared ? null : data;
}

function lateAccounts(bills: readonly PBill[], month: string, now: string): ReadonlyMap<string, string> {
  const period = parsePeriod(month);
  const accounts = bills.flatMap(({ timestamp, vIzoze }) => (vIzoze ?? []).map(each => ({ ...each, timestamp })));
  const billed = Array.from(
    Map.groupBy(accounts, ({ id }) => id),
    ([id, days]) => [id, billedTo(days, period, now) ?? period.end] as const,
  );
  return new Map(billed.filter(([, day]) => day < period.end));
}
