import type { BillFilters, TimePeriod } from '#common/billRecords.ts';
import { today } from '#common/period.ts';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import { type ExplorerPeriod, reportSpan } from './explorerPeriod.ts';

interface AccountView {
  account: { id: string };
  period: ExplorerPeriod;
  /** What of the period the view can show. */
  shown: TimePeriod;
  /** The month or day of a single bill. */
  shownPeriod: string;
  groupBy: string;
  currency: string;
  filters: BillFilters;
}

/** An account's open bill, so that the engine can send what its user sees. */
export function accountNotifyPayload(view: AccountView): NotifyPayload {
  const { account, period, shown, shownPeriod, groupBy, currency, filters } = view;
  const { granularity, start, end } = period.isHistory
    ? reportSpan(shown, today())
    : { granularity: period.granularity, start: shownPeriod, end: shownPeriod };
  return {
    topic: period.isHistory ? 'ABillHistory' : 'ABill',
    accountId: account.id,
    groupBy,
    groupKey: '',
    timePeriod: { start, end },
    granularity,
    dims: [...filters.filterDimensions],
    ...(filters.filterTags && { tag: filters.filterTags }),
    toCurrency: currency,
  };
}
