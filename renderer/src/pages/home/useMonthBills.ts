import { monthEnd } from '#common/period.ts';
import { ALL_ACCOUNTS } from '#page/api/allAccountsQuery.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useToday } from '#page/components/useToday.ts';
import { i18n } from '#page/config/i18n.ts';

/** The current month over all accounts, as a whole and by day. */
export function useMonthBills(currency: string) {
  const asOf = useToday();
  const month = asOf.slice(0, 7);
  const start = `${month}-01`;
  const end = monthEnd(start);
  const bill = useAsyncData(
    async () => {
      const answer = await BillsService.getPBill({ ...ALL_ACCOUNTS, month, toCurrency: currency });
      const found = answer.data?.dataPlane?.bill;
      if (answer.code !== 0 || !found) throw new Error(i18n.t('common:state.loadFailed'));
      return found;
    },
    [month, currency],
    { name: ['home-billing-month'] },
  );
  const days = useAsyncData(
    async () => {
      const answer = await BillsService.listPBills({
        ...ALL_ACCOUNTS,
        groupBy: 'total',
        timePeriod: { start, end },
        granularity: 'daily',
        filters: [],
        toCurrency: currency,
      });
      if (answer.code !== 0) throw new Error(i18n.t('bills:aggregateBrief.dailyFailed'));
      return answer.data?.dataPlane?.bills ?? [];
    },
    [start, end, currency],
    { name: ['home-billing-days'] },
  );
  return { asOf, start, end, bill, days };
}
