/*
 * Checks how a span of dates is cut into requests and put together again, for bills of one
 * account, of several accounts and of organisations, and for usage. `engineOfBills` answers with
 * one record per month or day asked for, so totals reveal which days were fetched and folded. The
 * last two tests cover `usageHistory` and how `useRead` reports a failure during a refresh.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { abill, amount, group, pbill, ubill, usage } from '#common/billFixtures.ts';
import { bucketsOf } from '#common/segments.ts';
import type { BillQuery } from '#common/billRequests.ts';
import { billDataOptions, usageHistory } from './billQueries.ts';
import { listPBillsSpan, listUBillsSpan, listUsageSpan, listABillsSpan } from './billSpans.ts';
import { fakeEngine, success } from './fakeEngine.ts';
import { queryClient } from './queryClient.ts';
import { useRead } from './useRead.ts';

const req = { groupBy: 'service', includes: { dimensions: [] }, toCurrency: 'CNY' };

// The client is shared by the module, so an answer cached by one test could otherwise serve the
// next.
beforeEach(() => queryClient.clear());

/** Answers each request with one record for every month or day that it asks for, the first request last. */
function engineOfBills<Bill>(bill: (timestamp: string) => Bill) {
  // The first three requests wait 15, 10 and 5 ms, so later parts answer first. A result in order
  // of date therefore can't come from the order of arrival.
  let delay = 20;
  return fakeEngine(async ({ body }) => {
    const { timePeriod, granularity } = body as BillQuery;
    await new Promise(resolve => setTimeout(resolve, (delay = Math.max(delay - 5, 0))));
    const records = bucketsOf(timePeriod, granularity).map(bill);
    // One answer serves both kinds of question: bills are read from `dataPlane.bills`, usage from
    // `usageList`.
    return success({ dataPlane: { bills: records }, usageList: records });
  });
}

test('a span over five months takes three requests and is drawn as five months', async () => {
  // A timestamp longer than "2024-01" is a day and costs 1; a month costs 30. January 15 to 31
  // thus folds to 17 and May 1 to 10 to 10, while February to April come as whole months.
  const engine = engineOfBills(timestamp => abill(timestamp, [group('ecs', timestamp.length > 7 ? 1 : 30)]));
  const bills = await listABillsSpan('a', req, '2024-01-15', '2024-05-10', 'grant', 'monthly');
  expect(engine.requests.map(({ body }) => (body as BillQuery).granularity)).toEqual(['daily', 'monthly', 'daily']);
  expect(bills.map(bill => [bill.timestamp, bill.payment.curr.total])).toEqual([
    ['2024-01', 17],
    ['2024-02', 30],
    ['2024-03', 30],
    ['2024-04', 30],
    ['2024-05', 10],
  ]);
  // Without a display the days of a partial month stay apart: April 29 and 30 and the whole of May
  // make three records. An end before the start gives an empty list.
  expect(await listABillsSpan('a', req, '2024-04-29', '2024-05-31')).toHaveLength(3);
  expect(await listABillsSpan('a', req, '2024-02-01', '2024-01-01')).toEqual([]);
});

test('bills over several accounts fold a partial month unless days are asked for', async () => {
  engineOfBills(timestamp => pbill(timestamp, [abill(timestamp, [group('ecs', 2)])]));
  // Seventeen days at 2 each fold to 34. Here folding happens with no display given, unlike in
  // `listABillsSpan`.
  expect(await listPBillsSpan(req, '2024-01-15', '2024-01-31')).toMatchObject([
    { timestamp: '2024-01', granularity: 'monthly', payment: { curr: amount(34) } },
  ]);
  expect(await listPBillsSpan(req, '2024-01-15', '2024-01-31', 'daily')).toHaveLength(17);

  const engine = engineOfBills(timestamp => ubill(timestamp, 'root', 1));
  const organisation = { rulesetId: 'r', toCurrency: 'CNY' };
  // Seven days fold into one record. An undefined unit asks for the whole organisation, which
  // shows in the path below.
  expect(await listUBillsSpan('d', undefined, organisation, '2024-01-25', '2024-01-31')).toHaveLength(1);
  await listUBillsSpan('d', 'u', organisation, '2024-01-01', '2024-01-31');
  expect(engine.calls()).toEqual(['POST /v1/qan/domain/d/bills', 'POST /v1/qan/domain/d/unit/u/bills']);
});

test('more days than an answer can hold are asked for in pieces', async () => {
  const engine = engineOfBills(timestamp => ({ timestamp, byGroup: [] }));
  // Emptying the record on each call leaves only the requests made since the last one.
  const spans = () =>
    engine.requests.splice(0).map(({ body }) => Object.values((body as BillQuery).timePeriod).join('~'));
  const { data } = await listUsageSpan('a', req, '2024-01-30', '2024-02-10', '', 'daily');
  expect(data?.usageList?.map(({ timestamp }) => timestamp)).toEqual(
    bucketsOf({ start: '2024-01-30', end: '2024-02-10' }, 'daily'),
  );
  // Usage is cut after eight days, across the end of the month, whereas the bills below come in
  // pieces of 31 and 29 days. The comparison above also proves that the pieces join without gap or
  // repeat.
  expect(spans()).toEqual(['2024-01-30~2024-02-06', '2024-02-07~2024-02-10']);
  await listABillsSpan('a', req, '2024-01-01', '2024-02-29', '', 'daily');
  expect(spans()).toEqual(['2024-01-01~2024-01-31', '2024-02-01~2024-02-29']);
});

test('usage comes as one answer with a bucket for each month', async () => {
  engineOfBills(timestamp => ({ timestamp, byGroup: [usage('item', 1)] }));
  const { data } = await listUsageSpan('a', req, '2024-01-30', '2024-02-29', '', 'monthly');
  // January 30 and 31 are two days at 1 each; February is complete, so it is one monthly record of
  // 1 and not 29 days.
  expect(data?.usageList?.map(bucket => [bucket.timestamp, bucket.byGroup![0]!.bill.payment.curr.total])).toEqual([
    ['2024-01', 2],
    ['2024-02', 1],
  ]);
});

test('one failed part fails the span', async () => {
  // Only the monthly part, February and March, fails; the daily part of January succeeds, yet no
  // partial result may come back.
  fakeEngine(({ body }) => ((body as BillQuery).granularity === 'monthly' ? { status: 500, data: {} } : success({})));
  await expect(listABillsSpan('a', req, '2024-01-15', '2024-03-31')).rejects.toThrow('HTTP 500');
});

test('the history of a charge item is read from all usage where the engine knows no shorter way', () => {
  const item = { serviceName: 'ECS', chargeItemName: 'Traffic', unit: 'gb' };
  const traffic = (curr: number, fields = {}) =>
    usage('x', 1, { ...item, usageByUnit: [{ unit: ' GB ', curr, prev: 0, est: 0 }], ...fields });
  // The 9 is left out because "ecs" differs from "ECS", so January 2 gives 2 + 3 = 5. A bucket
  // without groups adds no day, and the days come unsorted on purpose.
  const usageList = [
    { timestamp: '2024-01-02T00:00:00Z', byGroup: [traffic(2), traffic(3), traffic(9, { serviceName: 'ecs' })] },
    { timestamp: '2024-01-01', byGroup: [traffic(1)] },
    { timestamp: '2024-01-03', byGroup: null },
  ];
  expect(usageHistory({ usageList }, item)).toEqual([
    { timestamp: '2024-01-01', usage: 1 },
    { timestamp: '2024-01-02', usage: 5 },
  ]);
  const dailyUsage = [{ timestamp: '2024-01-01', usage: 7 }];
  // `toBe` demands the very same array: the engine's daily figures are passed on without a look at
  // `usageList`.
  expect(usageHistory({ usageList, dailyUsage }, item)).toBe(dailyUsage);
});

test('a failed bill stays failed while it is asked for again', async () => {
  // The engine reads this variable at each request, so a later assignment changes the next answer.
  let answer: Promise<object> = Promise.resolve({ status: 500, data: { error: { message: 'Database gone' } } });
  fakeEngine(() => answer);
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  );
  const query = { ...req, granularity: 'monthly', timePeriod: { start: '2024-01', end: '2024-01' } } as const;
  const { result } = renderHook(() => useRead(billDataOptions('a', query)), { wrapper });
  expect(result.current).toMatchObject({ data: null, loading: true, error: null });
  await waitFor(() => expect(result.current).toMatchObject({ data: null, loading: false, error: 'Database gone' }));

  // A promise left open keeps the second request under way, so the state between failure and
  // recovery can be observed.
  const { promise, resolve: recover } = Promise.withResolvers<object>();
  answer = promise;
  let done: Promise<boolean>;
  act(() => void (done = result.current.refresh()));
  // A refresh is not a first load: `loading` stays false and the old error remains until an answer
  // replaces it.
  await waitFor(() =>
    expect(result.current).toMatchObject({ loading: false, refreshing: true, error: 'Database gone' }),
  );
  await act(async () => recover(success({ dataPlane: { bills: [] } })));
  // `refresh` resolves to true once the read has succeeded; the empty list then counts as data,
  // unlike the null before.
  expect(await done!).toBe(true);
  await waitFor(() => expect(result.current).toMatchObject({ data: [], refreshing: false, error: null }));
});
