import type { BillFilters } from '#common/billRecords.ts';
import type { NotifyPayload } from '#page/api/notificationRecords.ts';
import type { ExplorerPeriod } from '#page/billParts/address/explorerPeriod.ts';

interface AccountView {
  account: { id: string };
  period: ExplorerPeriod;
  /** The month or day of a single bill. */
  shownPeriod: string;
  groupBy: string;
  currency: string;
  filters: BillFilters;
}

/** An account's open bill, so that the engine can send what its user sees. */
export function accountNotifyPayload(view: AccountView): NotifyPayload {
  const { account, period, shownPeriod, groupBy, currency, filters } = view;
  const { granularity, start, end } = period.isHistory
    ? period.report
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
