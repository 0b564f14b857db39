import { useTranslation } from 'react-i18next';
import { monthEnd } from '#common/period.ts';
import { ALL_ACCOUNTS } from '#page/api/allAccountsQuery.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useToday } from '#page/components/useToday.ts';

/** The current month over all accounts, as a whole and by day. */
export function useMonthBills(currency: string) {
  const { t } = useTranslation('bills');
  const failed = t('common:state.loadFailed');
  const dailyFailed = t('aggregateBrief.dailyFailed');
  const asOf = useToday();
  const month = asOf.slice(0, 7);
  const start = `${month}-01`;
  const end = monthEnd(start);
  const bill = useAsyncData(
    async () => {
      const answer = await BillsService.getPBill({ ...ALL_ACCOUNTS, month, toCurrency: currency });
      const found = answer.data?.dataPlane?.bill;
      if (answer.code !== 0 || !found) throw new Error(failed);
      return found;
    },
    [month, currency, failed],
    { queryKey: ['home-billing-month', asOf, currency] },
  );
  const days = useAsyncData(
    async () => {
      const answer = await BillsService.listPBills({
        ...ALL_ACCOUNTS,
        timePeriod: { start, end },
        granularity: 'daily',
        filters: [],
        toCurrency: currency,
      });
      if (answer.code !== 0) throw new Error(dailyFailed);
      return answer.data?.dataPlane?.bills ?? [];
    },
    [start, end, currency, dailyFailed],
    { queryKey: ['home-billing-days', asOf, currency] },
  );
  return { asOf, start, end, bill, days };
}
