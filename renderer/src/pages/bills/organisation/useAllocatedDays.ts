import { useTranslation } from 'react-i18next';
import type { RequestFrame } from '#common/billRequests.ts';
import type { TimePeriod, UBill } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { listInPieces } from '#page/api/billSpans.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { calendarDays, type KnownDays } from '#page/billParts/aggregate/calendarDays.ts';
import type { AllocationSource } from './AllocationSource.ts';

interface Frame extends RequestFrame {
  /** Said of an answer that isn't one. */
  failed: string;
}

/** Bills beside the one that a view is about. */
export function useAllocatedBills(
  { domainId, unitId, rulesetId, currency }: AllocationSource,
  { granularity, timePeriod: { start, end }, failed }: Frame,
  enabled: boolean,
) {
  const { rbacAccessId } = useGrant();
  return useAsyncData(
    () =>
      listInPieces({ granularity, timePeriod: { start, end } }, async frame => {
        const query = { rulesetId, ...frame, toCurrency: currency };
        const { code, data } = await (unitId
          ? BillsService.listUBills(domainId, unitId, query, rbacAccessId)
          : BillsService.listDBills(domainId, query, rbacAccessId));
        if (code !== 0) throw new Error(failed);
        return data?.dataPlane?.bills;
      }),
    [domainId, unitId, rulesetId, currency, granularity, start, end, failed, rbacAccessId],
    { enabled: enabled && domainId !== '' && rulesetId !== '' },
  );
}

/** The days of a calendar, read beside the bill of their period. */
export function useAllocatedDays(
  source: AllocationSource,
  timePeriod: TimePeriod,
  known: KnownDays<UBill> | undefined,
) {
  const { t } = useTranslation('bills');
  const read = useAllocatedBills(
    source,
    { granularity: 'daily', timePeriod, failed: t('aggregateBrief.dailyFailed') },
    !known && timePeriod.start <= timePeriod.end,
  );
  return calendarDays(known, read);
}
