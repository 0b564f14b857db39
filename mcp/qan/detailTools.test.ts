/*
 * Hands the tools' read functions engines made up on the spot and checks what their answers say
 * beside the amounts: which bills are still to come, what is new or has ended, and what can't be
 * compared. An engine here is an object whose read and query answer by path, granularity or
 * period, often from variables that the test goes on to change, so the order of calls and changes
 * within a test matters. The input schemas are passed over, hence the helper that asks a tool
 * fills in their defaults. Many answers depend on today's date, so those tests set the clock
 * first.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { abill, amount, group, money, pbill, uaccount, ubill, usage } from '#common/billFixtures.ts';
import type { ABill, Granularity, TimePeriod } from '#common/billRecords.ts';
import { monthBefore } from '#common/period.ts';
import { bucketsOf } from '#common/segments.ts';
import { billTools } from './billTools.ts';
import { detailTools } from './detailTools.ts';
import type { EngineClient } from './engineClient.ts';
import { scopeTools } from './scopeTools.ts';

// Tests set the clock and leave it so. Without this, one that sets none, such as those on months
// of 2024, would run on the day of the test before it.
afterEach(() => vi.useRealTimers());

/**
 * The question is typed never so that a test can write its second parameter as just the fields it
 * reads: a function that takes some type also passes for one that takes never. Both methods may be
 * left out. ask then puts in a read that answers with an empty object, while a call of an absent
 * query throws.
 */
type Answers = Partial<Record<'read' | 'query', (path: string, question: never) => Promise<object | undefined>>>;

/** What a tool says of what an engine answers. */
// oxlint-disable-next-line typescript/no-explicit-any -- a test reads whatever the tool says
const ask = (name: string, engine: Answers, input: object): Promise<any> =>
  [...billTools, ...detailTools, ...scopeTools]
    .find(tool => tool.name === name)!
    .read({ read: async () => ({}), ...engine } as unknown as EngineClient, {
      currency: '',
      filters: [],
      top: 5,
      ...input,
    });
/**
 * Takes a day as well as a month, as in inMonth('2026-12-14'). The end belongs to the period, so
 * equal ends mean one whole month or one whole day.
 */
const inMonth = (month: string) => ({ start: month, end: month });
/** An account that has cost the same each month. */
const steadyBills = ({ start, end }: TimePeriod) => {
  // Days are cut to their months, so a question about 2024-10-05 alone gets the single bill of
  // 2024-10, whatever granularity it names. The tests that use this are about resources and only
  // need an account that has bills in each month.
  const months = bucketsOf({ start: start.slice(0, 7), end: end.slice(0, 7) }, 'monthly');
  return { dataPlane: { bills: months.map(month => abill(month, [group('EC2', 5)])) } };
};

// The refusal has to reach whoever asked. Node by default ends a process in which a promise is
// rejected and nobody handles it, and a tool that asks for several things at once, as readFrames
// does, has several such promises under way.
test('an engine that is gone refuses each question, and ends nothing else', async () => {
  // Months count from 0 in this constructor: 11 is December, and 9 is the hour in local time.
  vi.useFakeTimers({ now: new Date(2026, 11, 15, 9) });
  // read still answers, with a ruleset for the organisation, so it is the question for bills that
  // fails and not an earlier step.
  const engine: Answers = {
    read: async () => ({ list: [{ id: 'r1' }] }),
    query: async () => {
      throw new Error('Gone');
    },
  };
  const whose = [{ type: 'all' }, { type: 'account', id: 'a1' }, { type: 'domain', id: 'o1' }];
  // With the clock on 15 December these are the running month, yesterday, a day early in the
  // running month and a month that is long over. What a tool asks besides the bills themselves may
  // differ between them, so each span is tried with each kind of question.
  for (const span of [inMonth('2026-12'), inMonth('2026-12-14'), inMonth('2026-12-02'), inMonth('2026-03')]) {
    for (const each of whose) await expect(ask('qan_bills', engine, { ...each, ...span })).rejects.toThrow('Gone');
    // These two tools are asked for one account, so there is no type to vary here, only the span.
    for (const tool of ['qan_usage', 'qan_resources'])
      await expect(ask(tool, engine, { accountId: 'a1', ...span })).rejects.toThrow('Gone');
  }
});

// posted is the day of the last bill. The first and the third case share 28 November and differ
// only in the month that is asked for: November ended two days ago and lacks its 29th and 30th,
// while for October the same last bill comes long after its end.
test.each([
  { case: 'lacks its last bills', posted: '2026-11-28', month: '2026-11', isWhole: false },
  { case: 'is billed to its end', posted: '2026-11-30', month: '2026-11', isWhole: true },
  { case: 'has been over for long', posted: '2026-11-28', month: '2026-10', isWhole: true },
])('a month that $case tells of the one before only if it can be compared', async ({ posted, month, isWhole }) => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  // The keys are the last parts of the paths that the tools ask for. The list of bills holds two
  // months and one single day in the same answer, whatever granularity is asked, so the tool has
  // to find the last billed day among them by itself.
  const answers: Record<string, object> = {
    bills: { dataPlane: { bills: ['2026-09', '2026-10', posted].map(each => abill(each, [group('EC2', 5)])) } },
    v2: { usageList: [{ timestamp: month, byGroup: [usage('EC2', 90)] }] },
    'list-resource-bill-range-summary': { summaries: [{ ...abill(month, [group('EC2', 90)]), resourceId: 'i-1' }] },
  };
  const engine: Answers = { query: async path => answers[path.split('/').at(-1)!] };
  const asked = { accountId: 'a1', ...inMonth(month) };
  const { resources } = await ask('qan_resources', engine, asked);
  // The operator in looks at the key and not at its value: a previousPayment that is there but
  // undefined would count as told. The tool has to leave the key out.
  expect('previousPayment' in resources[0]).toBe(isWhole);
  const { periods, billedUpTo } = await ask('qan_usage', engine, asked);
  expect('partial' in periods[0]).toBe(!isWhole);
  // The day up to which there are bills is told only where it cuts the month short. For October
  // the answer says nothing, though the last bill is of 28 November.
  expect(billedUpTo).toBe(isWhole ? undefined : posted);

  // For all accounts a question for days is answered with the day of the last bill, and any other
  // with the month. Only the days show that the month lacks its end.
  const ofAll: Answers = {
    query: async (_path, { granularity }: { granularity: string }) => ({
      dataPlane: { bills: [pbill(granularity === 'daily' ? posted : month, [abill('', [group('EC2', 5)])])] },
    }),
  };
  const { bills } = await ask('qan_bills', ofAll, { type: 'all', ...inMonth(month) });
  expect('partial' in bills[0]).toBe(!isWhole);
});

// Account a2 has bills from 8 December on and a1 on all days, so on the 8th the sum doubles from 5
// to 10 with no service having become dearer.
test('a day or week that begins with an account’s first bill isn’t told as a rise of all', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 15, 9) });
  // Dates written as YYYY-MM-DD sort as text in order of time, here and in the comparisons of the
  // other tests.
  const accountsOn = (day: string) => (day < '2026-12-08' ? ['a1'] : ['a1', 'a2']);
  const engine: Answers = {
    query: async (_path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
      dataPlane: {
        bills: bucketsOf(timePeriod, granularity).map(stamp =>
          pbill(
            stamp,
            accountsOn(stamp).map(id => abill('', [group('EC2', 5)], { id, name: id })),
          ),
        ),
      },
    }),
  };
  const begunOn = async (start: string, end = start) =>
    (await ask('qan_bills', engine, { type: 'all', start, end })).billedOnlySince;
  // The day before, 7 December, has a1 alone, so the answer names a2 with the day of its first
  // bill. A week that starts on the 8th has the same day before it and gets the same note.
  expect(await begunOn('2026-12-08')).toEqual({ '2026-12-08': ['a2 (a2)'] });
  expect(await begunOn('2026-12-08', '2026-12-14')).toEqual({ '2026-12-08': ['a2 (a2)'] });
  // On the 9th both that day and the one before it have a2. The two can be compared, and nothing
  // is said.
  expect(await begunOn('2026-12-09')).toBeUndefined();
});

// Three amounts meet here: nothing billed so far in December, 60 for November and 190 expected for
// December. Whether 60 is a measure for 190 depends on whether November's bills are complete.
test('the month before isn’t compared with what this one will cost, if the sync has stopped within it', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 15, 9) });
  // A current amount of 0 also sets noData: here it stands for a bill that hasn't come, not for
  // one of nothing.
  const costs = (curr: number, prev: number, est: number) => {
    const payment = { curr: amount(curr), prev: amount(prev), est: amount(est) };
    return { noData: curr === 0, payment, invoice: payment };
  };
  const asked = async (until: string) => {
    const engine: Answers = {
      // The monthly bill is the same in both runs. Only the daily ones, 6 each up to the day in
      // until and 0 after it, tell where the sync stopped.
      query: async (_path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
        dataPlane: {
          bills: bucketsOf(timePeriod, granularity).map(stamp =>
            abill(stamp, [], granularity === 'monthly' ? costs(0, 60, 190) : costs(stamp > until ? 0 : 6, 6, 6)),
          ),
        },
      }),
    };
    const { bills, billedUpTo } = await ask('qan_bills', engine, {
      type: 'account',
      id: 'a1',
      groupBy: 'total',
      ...inMonth('2026-12'),
    });
    // Read by index and name, an absent previousPayment comes out as undefined, which is what the
    // first expectation asks for.
    return [bills[0].expectedPayment, bills[0].previousPayment, billedUpTo];
  };
  // Ten days of November at 6 make just these 60, so beside 190 for a whole month they would show
  // a rise that isn't one. The expected amount is still told, and so is the last billed day.
  expect(await asked('2026-11-10')).toEqual([190, undefined, '2026-11-10']);
  // With bills up to 30 November the month before is complete, and the same 60 may stand beside
  // the 190.
  expect(await asked('2026-11-30')).toEqual([190, 60, '2026-11-30']);
});

// On 14 January December is long over, but that alone doesn't make it complete: a sync that
// stopped on the 5th leaves it with a few days, and beside a whole November it would seem to have
// become cheaper.
test('a month that is long over has only fallen if the sync didn’t stop within it', async () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 14, 9) });
  const asked = async (until: string) => {
    const billsOf = (timePeriod: TimePeriod, granularity: Granularity) =>
      bucketsOf(timePeriod, granularity).map(stamp => {
        // A month's stamp sorts before the days within it: '2026-12' > '2026-12-05' is false. So
        // the month in which the sync stopped still has an amount and no noData, and nothing but
        // its days and its expected amount give it away.
        const payment = { curr: amount(stamp > until ? 0 : 6), prev: amount(6), est: amount(6) };
        // Of December the engine expects what its days lack.
        if (stamp === '2026-12' && until < '2026-12-31') payment.est = amount(190);
        // payment and invoice are one and the same object, so the expected 190 set above holds for
        // both.
        return abill(stamp, [], { noData: stamp > until, payment, invoice: payment });
      });
    const engine: Answers = {
      // The question for resources is told by the end of its path. Its answer is the same in both
      // runs, so what differs in the result comes from the bills alone.
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) =>
        path.endsWith('summary')
          ? { summaries: [{ ...abill('', [group('EC2', 5)]), resourceId: 'i-1' }] }
          : { dataPlane: { bills: billsOf(timePeriod, granularity) } },
    };
    const { billedUpTo, previousPaymentIsOf } = await ask('qan_resources', engine, {
      accountId: 'a1',
      ...inMonth('2026-12'),
    });
    // previousPaymentIsOf is a period when it is told. The two negations turn it into true or
    // false, as which period it is doesn't matter here.
    return [billedUpTo, !!previousPaymentIsOf];
  };
  expect(await asked('2026-12-05')).toEqual(['2026-12-05', false]);
  // With bills up to 13 January the whole of December is there: it is compared with the time
  // before, and no last day is named.
  expect(await asked('2027-01-13')).toEqual([undefined, true]);
});

// An organisation's monthly bill doesn't say to which day its accounts are billed. That has to
// come from the accounts' own days, and only those accounts matter of which the organisation bears
// a part.
test('the last month of an organisation is late with an account of which it bears something, also with a colleague’s', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const isLateWith = async (accountId: string) => {
    const month = ubill('2026-11', 'o1', 5, { billByAccount: [uaccount(accountId, 5)] });
    // Account late has a bill on the 28th and none on the 30th, while other has both. Asked on 2
    // December, only late still has bills of November to come.
    const days = [pbill('2026-11-28', [abill('', [], { id: 'late' }), abill('', [], { id: 'other' })])];
    days.push(pbill('2026-11-30', [abill('', [], { id: 'other' })]));
    // A colleague's account shows up in another answer than the user's own. It too ends on the
    // 28th.
    const shared = [pbill('2026-11-28', [abill('', [], { id: 'colleague' })])];
    const engine: Answers = {
      read: async path =>
        path === 'shared/targets' ? { userTargets: { sharedAccounts: [{}] } } : { list: [{ id: 'r1' }] },
      // One path gives two answers, depending on userShareOnly. A tool that asked for the user's
      // own accounts alone would never see the colleague's, and the second expectation would fail.
      // Paths other than prov/bills get the organisation's month.
      query: async (path, { userShareOnly }: { userShareOnly?: boolean }) => ({
        dataPlane: { bills: path !== 'prov/bills' ? [month] : userShareOnly ? shared : days },
      }),
    };
    const asked = { type: 'domain', id: 'o1', ...inMonth('2026-11') };
    const { bills, billsToCome } = await ask('qan_bills', engine, asked);
    // Gives false where the month isn't partial and the list of awaited accounts where it is. That
    // is why the expected values mix a boolean with lists.
    return 'partial' in bills[0] && billsToCome;
  };
  const found = [await isLateWith('late'), await isLateWith('colleague'), await isLateWith('other')];
  // The organisation that bears only other is not late, although late is in the same list of days:
  // an account it bears nothing of must not hold it up.
  expect(found).toEqual([[expect.stringContaining('(late)')], [expect.stringContaining('(colleague)')], false]);
});

test('what others share of their organisations is named where only accounts are asked: it may be most of what the user pays', async () => {
  const ofTheatre = { domainId: 'o1', domainName: 'Theatre', adminName: 'Ana', rbacAccessId: 'r1' };
  // A cost centre of the same organisation o1. Both shares carry the domainName Theatre, and the
  // answer is expected to name it once, not once for each share.
  const stage = { ...ofTheatre, id: 'u1', name: 'Stage' };
  const engine: Answers = {
    read: async path => (path === 'shared/targets' ? { userTargets: { sharedUnits: [ofTheatre, stage] } } : {}),
    query: async () => ({ dataPlane: { bills: [pbill('2024-02', [abill('', [group('EC2', 5)])])] } }),
  };
  const bills = await ask('qan_bills', engine, { type: 'all', ...inMonth('2024-02') });
  const unusual = await ask('qan_anomalies', engine, { month: '2024-02' });
  // Both tools answer for all accounts when none is named, so each has to say which organisations
  // its sum leaves out.
  for (const answer of [bills, unusual]) expect(answer).toMatchObject({ sharedOrganisationsLeftOut: ['Theatre'] });
});

test('days of several accounts are billed up to where none of them awaits bills: beside as many of the month before, the total would seem to have fallen', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 5, 9) });
  // Nothing billed and 5 expected: this marks an account whose bill is still awaited. With nothing
  // expected either, the day could pass for one that cost nothing.
  const expected = { payment: { ...money(0).payment, est: amount(5) } };
  const days = ['2026-12-02', '2026-12-03', '2026-12-04', '2026-12-05'].map(day => {
    // From 4 December on, the second account has no groups, carries noData and has an expected
    // amount, while the first goes on being billed.
    const isLate = day > '2026-12-03';
    // Spreading false adds nothing, so on the days before the 4th the account keeps the plain bill
    // with its 5 for ECS.
    const late = abill('', isLate ? [] : [group('ECS', 5)], {
      id: 'late',
      ...(isLate && { noData: true, ...expected }),
    });
    return pbill(day, [abill('', [group('EC2', 5)], { id: 'other' }), late]);
  });
  const engine: Answers = { query: async () => ({ dataPlane: { bills: days } }) };
  const asked = { type: 'all', granularity: 'daily', start: '2026-12-01', end: '2026-12-05' };
  // other has bills up to the 5th, but the sum is complete only up to the 3rd, the last day on
  // which no account awaits a bill. The earliest end among the accounts decides, not the latest.
  expect(await ask('qan_bills', engine, asked)).toMatchObject({ billedUpTo: '2026-12-03' });
});

// The period splits into the whole of November and three days of December, and the late account
// ends inside the part that is read as a month.
test('a month and the first days of the next are billed up to where a late account’s bills end, also within that month', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 3, 9) });
  const awaited = { noData: true, payment: { ...money(0).payment, est: amount(5) } };
  const bill = (stamp: string) => {
    // The stamp '2026-11' sorts before '2026-11-29' and so isn't late: the monthly bill looks
    // complete. '2026-11-30' and the days of December are late. To arrive at the 29th, the tool
    // needs the days of November as well, not only those of the period's own daily part.
    const isLate = stamp > '2026-11-29';
    const late = abill('', isLate ? [] : [group('ECS', 5)], { id: 'late', ...(isLate && awaited) });
    return pbill(stamp, [abill('', [group('EC2', 5)], { id: 'other' }), late]);
  };
  const engine: Answers = {
    query: async (_path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
      dataPlane: { bills: bucketsOf(timePeriod, granularity).map(bill) },
    }),
  };
  const asked = { type: 'all', start: '2026-11-01', end: '2026-12-03' };
  expect(await ask('qan_bills', engine, asked)).toMatchObject({ billedUpTo: '2026-11-29' });
});

test('the last days of an organisation end where a late account’s bills do, not before a colleague’s that has had none for weeks', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 9) });
  // Nothing now, nothing in the time before and 5 expected. Whether this holds for one account
  // since yesterday or for another since weeks can't be seen from one day alone.
  const awaited = { noData: true, payment: { curr: amount(0), prev: amount(0), est: amount(5) } };
  const endsWith = async (last: string) => {
    const day = (stamp: string) => {
      // shop is billed on each day, late up to the day in last, and colleague on none. The answer
      // must end with late: ending with colleague would leave no billed day at all.
      const own = [uaccount('shop', 5), uaccount('late', 5, stamp > last ? awaited : {})];
      return ubill(stamp, 'o1', 10, { billByAccount: [...own, uaccount('colleague', 0, awaited)] });
    };
    const engine: Answers = {
      read: async () => ({ list: [{ id: 'r1' }] }),
      // The accounts' own bills are empty here, so the last day can be found only in the parts
      // that the organisation's daily bills list by account.
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
        dataPlane: { bills: path === 'prov/bills' ? [] : bucketsOf(timePeriod, granularity).map(day) },
      }),
    };
    const asked = { type: 'domain', id: 'o1', start: '2026-12-21', end: '2026-12-24' };
    return (await ask('qan_bills', engine, asked)).billedUpTo;
  };
  // The last of the three, 20 December, lies before the period starts on the 21st: none of the
  // days asked for is complete then, and the answer still names the right day.
  expect([await endsWith('2026-12-23'), await endsWith('2026-12-22'), await endsWith('2026-12-20')]).toEqual([
    '2026-12-23',
    '2026-12-22',
    '2026-12-20',
  ]);
});

test('a day whose bills have not come isn’t told as one that cost nothing', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 9) });
  const engine: Answers = {
    // The usage answers mislead on purpose: the 22nd lists nothing and the 23rd a usage of 0, so
    // both look as if they had cost nothing. Only the bills tell them apart, as the 22nd has one,
    // if without groups, and the 23rd has noData.
    query: async path =>
      path.endsWith('v2')
        ? { usageList: [{ timestamp: '2026-12-22' }, { timestamp: '2026-12-23', byGroup: [usage('EC2', 0)] }] }
        : { dataPlane: { bills: [abill('2026-12-22', []), abill('2026-12-23', [], { noData: true })] } },
  };
  const asked = { accountId: 'a1', start: '2026-12-22', end: '2026-12-23' };
  const { periods } = await ask('qan_usage', engine, asked);
  expect(periods.map(({ partial }: { partial?: true }) => partial)).toEqual([undefined, true]);
});

test('a month without bills is told apart from one in which nothing passes the filter, be it that of a share', async () => {
  // August, September and October list no usage at all, so from usage alone the three months look
  // the same.
  const usageList = [{ timestamp: '2026-08' }, { timestamp: '2026-09' }, { timestamp: '2026-10' }];
  // August has a bill marked noData, October has none, and September has one for S3 only, which
  // the filter for EC2 leaves out. The first two are without bills, the third just has nothing
  // that passes.
  const bills = [abill('2026-08', [], { noData: true }), abill('2026-09', [group('S3', 5)])];
  const filters = [{ key: 'service', values: ['EC2'] }];
  // What is shared of this account is limited to the same values as the filter. The limit comes
  // with the share, so a question without any filter has to be treated like the filtered one.
  const shared = { accountId: 'shared', rbacAccessId: 'g', attributes: { dimensions: filters } };
  const engine: Answers = {
    read: async () => ({ userTargets: { sharedAccounts: [shared] } }),
    query: async path =>
      path.endsWith('v2')
        ? { usageList: [...usageList, { timestamp: '2026-11', byGroup: [usage('EC2', 5)] }] }
        : { dataPlane: { bills: [...bills, abill('2026-11', [group('EC2', 5)])] } },
  };
  for (const asked of [{ accountId: 'a1', filters }, { accountId: 'shared' }]) {
    const { withoutBills, periods } = await ask('qan_usage', engine, { ...asked, start: '2026-08', end: '2026-11' });
    // September must not appear here: it was billed, and calling it a month without bills would
    // send the reader looking for a gap that isn't there.
    expect(withoutBills).toEqual(['2026-08', '2026-10']);
    expect(periods.map(({ noData }: { noData?: true }) => noData)).toEqual([true, undefined, true, undefined]);
  }
});

// With top at 1 the first case lists one resource and the second two: the dearest by invoice and
// the dearest by payment each get their place.
test.each([
  { case: 'for all, the most expensive resources are those that were billed most', paid: 0, names: ['i-50'] },
  { case: 'for most, these don’t hide what was paid for', paid: 3, names: ['i-50', 'i-3'] },
])('where credits have paid $case', async ({ paid, names }) => {
  // All three cost nothing to pay and were billed 1, 2 and 50, with the dearest last. Taken in the
  // order of payment, where they are equal, the first would be i-1.
  const free = [1, 2, 50].map(invoice => ({
    resourceId: `i-${invoice}`,
    ...money(0),
    invoice: money(invoice).invoice,
  }));
  // In the order of payment the one resource that was paid for, if there is any, comes before the
  // free ones.
  const billed = [...(paid ? [{ resourceId: `i-${paid}`, ...money(paid) }] : []), ...free];
  const engine: Answers = {
    // Answers like an engine that sorts and then cuts to the limit. toReversed gives a copy with
    // i-50 first and leaves free as it was for the next question.
    query: async (_path, { sortBy, limit }: { sortBy: string; limit: number }) => ({
      summaries: (sortBy === 'invoice' ? free.toReversed() : billed).slice(0, limit),
    }),
  };
  const { resources } = await ask('qan_resources', engine, { accountId: 'a1', ...inMonth('2024-10'), top: 1 });
  expect(resources.map(({ id }: { id: string }) => id)).toEqual(names);
});

// Five resources cost as much as before. The sixth costs 40 after 1, a rise of 39, and would fall
// outside a top of 4.
test('the resource that has risen most is listed, though many cost more', async () => {
  const billed = [90, 80, 70, 60, 50, 40].map((cost, index, { length }) => {
    // Only the last entry gets a former amount of 1. The others get their own cost again and so
    // haven't changed.
    const amounts = { curr: amount(cost), prev: amount(index === length - 1 ? 1 : cost) };
    return { payment: amounts, invoice: amounts, resourceId: `i-${cost}` };
  });
  const engine: Answers = {
    // The answer is cut to the limit that was asked for. i-40 is the sixth, so a tool that asked
    // for no more than the four it lists would never learn of it.
    query: async (path, { limit, timePeriod }: { limit: number; timePeriod: TimePeriod }) =>
      path.endsWith('bills') ? steadyBills(timePeriod) : { summaries: billed.slice(0, limit) },
  };
  const asked = { accountId: 'a1', ...inMonth('2024-10'), top: 4 };
  const { resources, moreExist } = await ask('qan_resources', engine, asked);
  // Five are listed for a top of 4: the four dearest, then the one that has risen most. i-50 is
  // dearer than i-40 but steady, so it is left out, and moreExist says so.
  expect(resources.map(({ id }: { id: string }) => id)).toEqual(['i-90', 'i-80', 'i-70', 'i-60', 'i-40']);
  expect(moreExist).toBeTruthy();
  // The last one that was read tells that there are more, also if it has risen.
  const steady = Array.from({ length: 200 }, (_, index) => ({ ...billed[0]!, resourceId: `i-steady-${index}` }));
  // Two hundred steady resources take the place of the first five, and i-40 becomes the 201st. The
  // copies are made from billed[0] beforehand, as that entry is gone after this.
  billed.splice(0, 5, ...steady);
  // At a top of 200 the 201st entry is both the sign that more exist and the one that has risen.
  // Listing it for its rise must not take away the sign.
  expect(await ask('qan_resources', engine, { ...asked, top: 200 })).toHaveProperty('moreExist');
});

test('what isn’t billed any more is no saving, unless bills have stopped altogether', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 9) });
  // latest holds what each resource costs in the question that narrows by a dimension. noData
  // marks the account's own daily bill of 24 December.
  const endedOf = async (latest: number[], noData = false) => {
    const engine: Answers = {
      query: async (_path, { includes }: { includes: { dimensions: object[] } }) => ({
        dataPlane: { bills: [abill('2026-12-24', [], { noData })] },
        summaries: latest.map((cost, index) => {
          // The first question, without dimensions, finds each resource at 90 in the whole period.
          // One that names resources gets the numbers in latest, so 0 means that a resource cost
          // something in the period but nothing lately.
          const amounts = { curr: amount(includes.dimensions.length > 0 ? cost : 90) };
          return { payment: amounts, invoice: amounts, mrn: `i-${index}`, resourceId: `i-${index}` };
        }),
      }),
    };
    const { resources } = await ask('qan_resources', engine, { accountId: 'a1', start: '2026-10', end: '2026-12' });
    return resources.map(({ notBilledSince }: { notBilledSince?: string }) => notBilledSince);
  };
  // One resource still costs 5, which proves that bills do come. Only then does the 0 of the other
  // mean that it has ended.
  expect(await endedOf([5, 0])).toEqual([undefined, '2026-11-17']);
  // When all of them cost nothing at once, it is likelier that bills have stopped than that
  // everything was shut down, so no end is told.
  expect(await endedOf([0, 0])).toEqual([undefined, undefined]);
  // The numbers are those of the first call, but the account's last day has no data, and so a cost
  // of 0 proves nothing.
  expect(await endedOf([5, 0], true)).toEqual([undefined, undefined]);
});

test('a server that a savings plan covers hasn’t ended, and isn’t new once it costs something', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 9) });
  // The list price defaults to the current cost. It is given apart only for a server that costs
  // nothing and is still running under a plan.
  const server = (mrn: string, now: number, before: number, listPrice = now) => {
    const amounts = { curr: amount(now), prev: amount(before) };
    return { mrn, resourceId: mrn, payment: amounts, invoice: amounts, price: amount(listPrice) };
  };
  type Asked = { timePeriod: TimePeriod; includes: { dimensions: { key: string; values: string[] }[] } };
  const engine: Answers = {
    query: async (path, { timePeriod, includes }: Asked) => {
      if (path.endsWith('bills')) return steadyBills(timePeriod);
      const named = includes.dimensions.find(({ key }) => key === 'mrn')?.values;
      // In the month asked for, i-covered went from 0 to 70 and i-other from 0 to 50. By these
      // numbers alone both would seem to be new.
      const all = [server('i-steady', 90, 80), server('i-covered', 70, 0), server('i-other', 50, 0)];
      // In other times i-covered has a cost of 0 but a list price of 75: it was running and
      // something else paid for it. i-other doesn't appear there at all.
      const others = [server('i-steady', 80, 80), server('i-covered', 0, 0, 75)];
      return { summaries: named ? others.filter(({ mrn }) => named.includes(mrn)) : all };
    },
  };
  const { resources } = await ask('qan_resources', engine, { accountId: 'a1', ...inMonth('2026-10') });
  expect(resources).toMatchObject([{ id: 'i-steady' }, { id: 'i-covered', notNew: true }, { id: 'i-other' }]);
  // Gives the ids of the resources that carry the mark. Those without it return an empty list,
  // which flatMap drops.
  const markedAs = (key: string) => resources.flatMap((each: Record<string, unknown>) => (each[key] ? each['id'] : []));
  // toMatchObject passes over keys it isn't told of, so a wrong mark on i-steady or i-other would
  // slip through above. These lists have to be exact.
  expect(markedAs('notNew')).toEqual(['i-covered']);
  expect(markedAs('notBilledSince')).toEqual(['i-other']);
});

// A tag can be asked for in three ways: by the field of its own, by a filter on a cloud tag, or by
// one on a virtual tag. Each has to be dropped when the tool looks for the same server in other
// days.
test.each([
  { tag: { key: 'team', values: ['web'] } },
  { filters: [{ key: 'tag::team', values: ['web'] }] },
  { filters: [{ key: 'vtag::Owner', values: ['Web'] }] },
])('a server that got or lost a tag is neither new nor gone, asked with %j', async tagged => {
  vi.useFakeTimers({ now: new Date(2026, 11, 25, 9) });
  // Each server costs 90 now, and only the amount before differs: 80 for i-steady, and 0 for
  // i-tagged, which therefore looks new.
  const server = (mrn: string, before: number) => {
    const amounts = { curr: amount(90), prev: amount(before) };
    return { mrn, resourceId: mrn, payment: amounts, invoice: amounts };
  };
  type Asked = { timePeriod: TimePeriod; includes: { dimensions: { key: string }[]; tag?: object | null } };
  const engine: Answers = {
    query: async (path, { timePeriod, includes }: Asked) => {
      if (path.endsWith('bills')) return steadyBills(timePeriod);
      // In other days it had another tag.
      if (!includes.dimensions.some(({ key }) => key === 'mrn'))
        return { summaries: [server('i-steady', 80), server('i-tagged', 0)] };
      // The text 'tag::' is also found within 'vtag::Owner', so one check covers both kinds of
      // filter. A question that names the server but keeps the tag finds nothing, and the tool
      // would take that for a server that wasn't there.
      const isByTag = !!includes.tag || includes.dimensions.some(({ key }) => key.includes('tag::'));
      return { summaries: isByTag ? [] : [server('i-tagged', 0)] };
    },
  };
  const { resources } = await ask('qan_resources', engine, { accountId: 'a1', ...inMonth('2026-10'), ...tagged });
  expect(resources[1]).toMatchObject({ id: 'i-tagged', notNew: true });
  // The same empty answer for later days would pass for an end, so the absence of this mark is
  // checked on its own: toMatchObject doesn't object to additional keys.
  expect(resources[1]).not.toHaveProperty('notBilledSince');
});

test('what cost something only in the days before is named as such, unless it is still there', async () => {
  // subscription is the part of the total that is a fee. By default there is none.
  const server = (mrn: string, total: number, subscription = 0) => {
    const amounts = { curr: { ...amount(total), subscription } };
    return { mrn, resourceId: mrn, payment: amounts, invoice: amounts };
  };
  // Asked for the 5th, four of these are missing from the tagged answer, and only i-ended is
  // really gone. i-monthly consists wholly of a subscription of 70, i-refund was a credit of 60,
  // and i-retagged is still there without its tag.
  const servers: (ReturnType<typeof server> & { days: string[]; untaggedOn?: string })[] = [
    { ...server('i-steady', 90), days: ['2024-10-04', '2024-10-05'] },
    { ...server('i-ended', 80), days: ['2024-10-04'] },
    { ...server('i-monthly', 70, 70), days: ['2024-10-04'] },
    { ...server('i-refund', -60), days: ['2024-10-04'] },
    { ...server('i-retagged', 50), days: ['2024-10-04', '2024-10-05'], untaggedOn: '2024-10-05' },
  ];
  // The engine looks at this at each question, so setting it later changes the answers of the same
  // engine.
  let isRefused = false;
  type Asked = { timePeriod: TimePeriod; includes: { dimensions: { key: string; values: string[] }[]; tag?: object } };
  const engine: Answers = {
    query: async (path, { timePeriod: { start, end }, includes }: Asked) => {
      if (path.endsWith('bills')) return steadyBills({ start, end });
      const named = includes.dimensions.find(({ key }) => key === 'mrn')?.values;
      // Only questions that name resources are refused. The main ones still work, so the tool has
      // an answer to give, just not this part of it.
      if (named && isRefused) throw new Error('Too many requests');
      // A server is found if one of its days lies in the period and, where a tag is asked for, it
      // still had the tag on that day. For the 5th, i-retagged is dropped with the tag and found
      // without it.
      const found = servers.filter(
        ({ mrn, days, untaggedOn }) =>
          days.some(day => day >= start && day <= end && !(includes.tag && day === untaggedOn)) &&
          (!named || named.includes(mrn)),
      );
      return { summaries: found };
    },
  };
  const tag = { key: 'team', values: ['web'] };
  const asked = { accountId: 'a1', start: '2024-10-05', end: '2024-10-05', tag };
  const { resources, billedOnlyBefore } = await ask('qan_resources', engine, asked);
  expect(resources).toMatchObject([{ id: 'i-steady' }]);
  expect(billedOnlyBefore).toMatchObject([{ id: 'i-ended', payment: 0, previousPayment: 80 }]);
  // toMatchObject already compares the length of the list; this says outright that fee, refund and
  // retagged server stay out.
  expect(billedOnlyBefore).toHaveLength(1);
  // Whether the others are still there can't be told then.
  isRefused = true;
  // The failed check must not make the whole question fail: the call resolves, and what couldn't
  // be verified is left out, not guessed.
  expect(await ask('qan_resources', engine, asked)).not.toHaveProperty('billedOnlyBefore');
});

// begun is the day since which the ninth server exists. In the third case that is before the
// period, 26 September against 1 October, and the answer then has to give the start of the period
// as the day before which it began.
test.each([
  { start: '2024-10-05', begun: '2024-10-05', begunBefore: undefined },
  { start: '2024-10-01', begun: '2024-10-02', begunBefore: undefined },
  { start: '2024-10-01', begun: '2024-09-26', begunBefore: '2024-10-01' },
])('of many servers that are paid between $start and the 5th, the one since $begun is listed as new', async each => {
  // All nine cost 90 after nothing, as a fee that is paid within these days would look. By amounts
  // alone, none stands out as the one that is really new.
  const servers = Array.from({ length: 9 }, (_, index) => {
    const amounts = { curr: amount(90), prev: amount(0) };
    return { mrn: `i-${index}`, resourceId: `i-${index}`, payment: amounts, invoice: amounts };
  });
  const engine: Answers = {
    query: async (path, { timePeriod, includes }: { timePeriod: TimePeriod; includes: { dimensions: object[] } }) => {
      if (path.endsWith('bills')) return steadyBills(timePeriod);
      // A question that names servers and ends before begun gets the first eight only. So i-8 is
      // missing from earlier days, while the others are found there and can't be new.
      const isBefore = includes.dimensions.length > 0 && timePeriod.end < each.begun;
      return { summaries: isBefore ? servers.slice(0, 8) : servers };
    },
  };
  const asked = { accountId: 'a1', start: each.start, end: '2024-10-05', top: 4 };
  const { resources } = await ask('qan_resources', engine, asked);
  expect(resources.at(-1)).toMatchObject({ id: 'i-8' });
  expect(resources.at(-1).begunBefore).toBe(each.begunBefore);
  // Five are listed for a top of 4: four servers that are marked as not new, and then i-8 without
  // the mark.
  expect(resources.map(({ notNew }: { notNew?: true }) => notNew)).toEqual([true, true, true, true, undefined]);
});

test('a server that began or ended within one of two months is told apart from one that has become dearer or cheaper', async () => {
  vi.useFakeTimers({ now: new Date(2024, 10, 8, 9) });
  // The days since and until say when a server exists, by default from August to the end of
  // December 2024, which is all the time that the test looks at.
  const server = (mrn: string, now: number, before: number, since = '2024-08-01', until = '2024-12-31') => {
    const amounts = { curr: { total: now }, prev: { total: before } };
    return { mrn, resourceId: mrn, payment: amounts, invoice: amounts, since, until };
  };
  // i-dearer and i-begun have the same amounts, 90 after 45, and so have i-cheaper and the two
  // that ended, 45 after 90. Only the days on which the engine still finds them can tell these
  // apart.
  const servers = [
    server('i-dearer', 90, 45),
    server('i-begun', 90, 45, '2024-09-16'),
    server('i-cheaper', 45, 90),
    server('i-ended', 45, 90, '2024-08-01', '2024-10-15'),
    server('i-ended-late', 45, 90, '2024-08-01', '2024-10-24'),
  ];
  const engine: Answers = {
    // A server is in the answer if its time and the period overlap by at least a day. i-ended, for
    // example, is found in a period that starts on 15 October and not in one that starts on the
    // 16th.
    query: async (path, { timePeriod }: { timePeriod: TimePeriod }) =>
      path.endsWith('bills')
        ? steadyBills(timePeriod)
        : { summaries: servers.filter(each => each.since <= timePeriod.end && each.until >= timePeriod.start) },
  };
  const { resources } = await ask('qan_resources', engine, { accountId: 'a1', ...inMonth('2024-10') });
  const markOf = (id: string) => {
    const { begunAfter, notBilledSince } = resources.find((each: { id: string }) => each.id === id);
    return { begunAfter, notBilledSince };
  };
  // toEqual takes a key that is undefined for one that is absent, so an empty object means that
  // neither mark is set.
  expect([markOf('i-dearer'), markOf('i-cheaper')]).toEqual([{}, {}]);
  // The server exists since 16 September. The mark names a day on which it wasn't there yet, not
  // its first day.
  expect(markOf('i-begun')).toEqual({ begunAfter: '2024-09-01' });
  // They ended on 15 and on 24 October and get the same day: it is the start of a time in which
  // neither was billed any more, not the day on which each ended.
  for (const id of ['i-ended', 'i-ended-late']) expect(markOf(id)).toEqual({ notBilledSince: '2024-10-26' });
});

test('an AI model that was introduced within the month before doesn’t pass for one that is used twice as much', async () => {
  const tokens: Record<string, Record<string, number>> = {
    old: { '2024-08': 45, '2024-09': 45, '2024-10': 90 },
    new: { '2024-09': 45, '2024-10': 90 },
    'paid on the first': { '2024-09': 1, '2024-10': 1 },
  };
  // Picks the month and the one before it by computed keys and puts 0 where a model has no entry.
  // For 2024-10 both old and new give 90 after 45. For 2024-09 old gives 45 after 45, but new
  // gives 45 after 0.
  const usageOf = (month: string) =>
    Object.entries(tokens).map(([key, { [month]: curr = 0, [monthBefore(month)]: prev = 0 }]) =>
      usage(key, 0, { usageByUnit: [{ unit: 'tokens', curr, prev, est: 0 }] }),
    );
  const engine: Answers = {
    query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => {
      const months = bucketsOf(timePeriod, granularity);
      // Buckets may be days, whose stamps are cut to the month before the lookup.
      return path.endsWith('bills')
        ? { dataPlane: { bills: months.map(month => abill(month, [group('', 5)])) } }
        : { usageList: months.map(month => ({ timestamp: month, byGroup: usageOf(month.slice(0, 7)) })) };
    },
  };
  const markedIn = async (start: string) => {
    const { periods } = await ask('qan_usage', engine, { accountId: 'a1', start, end: '2024-10' });
    const { items } = periods.at(-1);
    return items.map((item: { newTheMonthBefore?: true }) => item.newTheMonthBefore);
  };
  // old and new have the same numbers in October, but new had nothing in August: its 45 may be
  // those of a part of September. The third has not risen, 1 after 1, so there is nothing to
  // explain.
  expect(await markedIn('2024-10')).toEqual([undefined, true, undefined]);
  // With September in the period the answer already holds what shows that new began then, and the
  // mark in the last month has to be the same.
  expect(await markedIn('2024-09')).toEqual([undefined, true, undefined]);
});

test.each([['account'], ['all']])(
  'in the bills of type "%s" a service that was introduced within the month before is told apart from one that has risen',
  async type => {
    // begun is the only one that should be marked. old was there in August, 'begun and fallen'
    // went down from 45 to 20, which a short first month can't explain, and new had nothing at all
    // the month before.
    const costs: Record<string, Record<string, number>> = {
      old: { '2024-08': 40, '2024-09': 45, '2024-10': 90 },
      begun: { '2024-09': 45, '2024-10': 90 },
      'begun and fallen': { '2024-09': 45, '2024-10': 20 },
      new: { '2024-10': 90 },
    };
    const groupsIn = (month: string) =>
      Object.entries(costs).map(([key, { [month]: now = 0, [monthBefore(month)]: before = 0 }]) => {
        const amounts = { curr: amount(now), prev: amount(before), est: amount(0) };
        return group(key, 0, { payment: amounts, invoice: amounts });
      });
    const engine: Answers = {
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => {
        // Days get the amounts of their month, as only the names and the rise between months count
        // here.
        const bills = bucketsOf(timePeriod, granularity).map(stamp => abill(stamp, groupsIn(stamp.slice(0, 7))));
        // For all accounts the same bills are wrapped as the bills of one account, so both types
        // are judged on equal numbers.
        return {
          dataPlane: { bills: path === 'prov/bills' ? bills.map(bill => pbill(bill.timestamp, [bill])) : bills },
        };
      },
    };
    const markedIn = async (start: string) => {
      // Spreading false adds nothing: the id is given only where a single account is asked for.
      const asked = { type, ...(type === 'account' && { id: 'a1' }), start, end: '2024-10' };
      const { bills } = await ask('qan_bills', engine, asked);
      const { groups } = bills.at(-1);
      return groups.flatMap((each: { key: string; newTheMonthBefore?: true }) =>
        each.newTheMonthBefore ? each.key : [],
      );
    };
    expect(await markedIn('2024-10')).toEqual(['begun']);
    // Four months are asked for here. From July on, the months before September are part of the
    // answer itself and show that the service wasn't there.
    expect(await markedIn('2024-07')).toEqual(['begun']);
  },
);

// In both cases the service has 45 in September and 90 in October. In the second the account has
// no bills before September either, so the absence of the service in August proves nothing.
test.each([
  { since: '2024-05', isMarked: true },
  { since: '2024-09', isMarked: undefined },
])('of an account billed since $since a service begun in 2024-09 is asked for alone', async ({ since, isMarked }) => {
  const costs: Record<string, number> = { '2024-09': 45, '2024-10': 90 };
  const engine: Answers = {
    query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => {
      // Months before the account's first are missing altogether here, not sent with an amount of
      // 0.
      const months = bucketsOf(timePeriod, granularity).filter(stamp => stamp >= since);
      const partsOf = (month: string) => {
        const amounts = {
          curr: amount(costs[month] ?? 0),
          prev: amount(costs[monthBefore(month)] ?? 0),
          est: amount(0),
        };
        return { payment: amounts, invoice: amounts };
      };
      return path.endsWith('bills')
        ? { dataPlane: { bills: months.map(month => abill(month, [group('new', 0, partsOf(month))])) } }
        : {
            usageList: months.map(timestamp => ({
              timestamp,
              byGroup: [usage('new', 0, { bill: abill(timestamp, [], partsOf(timestamp)), usageByUnit: [] })],
            })),
          };
    },
  };
  // The filter leaves only the service itself, so the answer has no other service by which to see
  // that the account was billed earlier.
  const asked = { ...inMonth('2024-10'), filters: [{ key: 'service', values: ['new'] }] };
  const { bills } = await ask('qan_bills', engine, { type: 'account', id: 'a1', ...asked });
  const { periods } = await ask('qan_usage', engine, { accountId: 'a1', ...asked });
  // The two tools read different answers, bills and usage, and have to come to the same mark.
  expect([bills[0].groups[0], periods[0].items[0]].map(each => each.newTheMonthBefore)).toEqual([isMarked, isMarked]);
});

test('what a resource cost in a time that lacks a month’s bills is no measure for another, nor all that it cost', async () => {
  // The period is April to June, so the three months before it are January to March. All six have
  // to be billed for the two halves to be compared.
  const half = ['2024-01', '2024-02', '2024-03', '2024-04', '2024-05', '2024-06'];
  const without = async (missing = '') => {
    const bills = half.filter(month => month !== missing).map(month => abill(month, []));
    const summaries = [{ ...money(90), resourceId: 'i-1' }];
    // The resource costs 90 in each answer, whatever period is asked for, so the gap shows only in
    // the account's bills.
    const engine: Answers = { query: async () => ({ dataPlane: { bills }, summaries }) };
    const asked = { accountId: 'a1', start: '2024-04', end: '2024-06' };
    const { resources, withoutBills } = await ask('qan_resources', engine, asked);
    return ['previousPayment' in resources[0], withoutBills];
  };
  expect(await without()).toEqual([true, undefined]);
  // January lies outside the period: the comparison is dropped, but the answer doesn't list a
  // month that nobody asked for.
  expect(await without('2024-01')).toEqual([false, undefined]);
  // May lies within it: the comparison is dropped, and the month is named as well, since 90 isn't
  // all that the period cost.
  expect(await without('2024-05')).toEqual([false, ['2024-05']]);
});

// A period that starts on the first is moved by whole months: 1 to 24 March goes with 1 to 24
// February, and 1 February to 24 March with 1 December to 24 January. One that starts within a
// month is moved by its length: 5 to 8 March, four days, goes with 1 to 4 March.
test.each([
  { start: '2024-03-01', end: '2024-03-24', before: { start: '2024-02-01', end: '2024-02-24' } },
  { start: '2024-02', end: '2024-02', before: { start: '2024-01-01', end: '2024-01-31' } },
  { start: '2024-02-01', end: '2024-03-24', before: { start: '2023-12-01', end: '2024-01-24' } },
  { start: '2024-03-05', end: '2024-03-08', before: { start: '2024-03-01', end: '2024-03-04' } },
])(
  'the resources of $start to $end are compared from the same day on: what is paid on the first isn’t new',
  async ({ before, ...asked }) => {
    const compared: unknown[] = [];
    const engine: Answers = {
      query: async (_path, { comparisonPeriod }: { comparisonPeriod?: object }) => {
        // Only some questions carry a period to compare with. They are gathered in order, and the
        // first one is checked.
        if (comparisonPeriod) compared.push(comparisonPeriod);
        // These four months cover all the periods above and those before them, so no comparison is
        // dropped for want of a bill.
        const bills = ['2023-12', '2024-01', '2024-02', '2024-03'].map(month => abill(month, []));
        return { dataPlane: { bills }, summaries: [{ ...money(90), resourceId: 'i-1' }] };
      },
    };
    const answer = await ask('qan_resources', engine, { accountId: 'a1', ...asked });
    // The period that the engine was asked for and the one that the answer names have to be the
    // same, or the reader would set the amounts beside the wrong days.
    expect([compared[0], answer.previousPaymentIsOf]).toEqual([before, before]);
  },
);

// What counts is whether the account was billed in all of the time before. For 24 to 31 October,
// eight days, that is 16 to 23 October, which starts just on its first day, so it is compared. For
// 1 to 19 November it is 1 to 19 October, which the account has only from the 16th on.
test.each([
  { begun: '2026-10-16', span: { start: '2026-11-01', end: '2026-11-19' }, isCompared: false, instead: '2026-11-13' },
  {
    begun: '2026-10-16',
    span: { start: '2026-10-16', end: '2026-10-25' },
    isCompared: false,
    instead: 'nothing tells',
  },
  { begun: '2026-10-16', span: { start: '2026-10-24', end: '2026-10-31' }, isCompared: true },
  { begun: '2026-10-01', span: { start: '2026-11-01', end: '2026-11-19' }, isCompared: true },
  { begun: '2026-11-01', span: { start: '2026-11-01', end: '2026-11-19' }, isCompared: false, instead: '2026-11-13' },
])(
  'whether the resources since $span.start of an account that began on $begun are compared: $isCompared',
  async ({ begun, span, isCompared, instead }) => {
    vi.useFakeTimers({ now: new Date(2026, 10, 20, 9) });
    const engine: Answers = {
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => {
        if (path.endsWith('summary')) return { summaries: [{ ...money(90), resourceId: 'i-1' }] };
        // The first day is cut to the length of the stamp: a month is compared with '2026-10' and
        // a day with '2026-10-16'. Without the cut, October itself would sort before the first day
        // and be missing.
        const stamps = bucketsOf(timePeriod, granularity).filter(stamp => stamp >= begun.slice(0, stamp.length));
        const { payment, invoice } = money(0);
        const isFirst = (stamp: string) => stamp === begun.slice(0, 7);
        // Only the month in which the account began gets amounts made from 0, and it has a bill
        // all the same.
        const bills = stamps.map(stamp => abill(stamp, [group('EC2', 5)], isFirst(stamp) ? { payment, invoice } : {}));
        return { dataPlane: { bills } };
      },
    };
    const { resources, notCompared } = await ask('qan_resources', engine, { accountId: 'a1', ...span });
    // Where a comparison is made, instead is absent and so has to be notCompared. Otherwise its
    // text names a day from which one could ask, or says that nothing tells.
    expect(['previousPayment' in resources[0], notCompared]).toEqual([
      isCompared,
      instead && expect.stringContaining(instead),
    ]);
  },
);

// The first bill is of 16 October. A period that starts before it, as October does, has a part
// without bills. One that starts on that day or later has none, and nothing is said.
test.each([
  { start: '2026-10', end: '2026-10', billedOnlySince: { '2026-10-16': [expect.stringContaining('(a1)')] } },
  { start: '2026-10-16', end: '2026-10-25', billedOnlySince: undefined },
  { start: '2026-11', end: '2026-11', billedOnlySince: undefined },
])(
  'resources since $start tell where that lies before the first bill: the part of a month would pass for all of it',
  async ({ billedOnlySince, ...span }) => {
    // billedSince comes with October's bill in each of the cases in which that month is read, so
    // the answer has to weigh it against the start of the period and not just pass it on.
    const query = async (_path: string, { timePeriod }: { timePeriod: TimePeriod }) => ({
      summaries: [{ ...money(90), resourceId: 'i-1' }],
      dataPlane: {
        bills: bucketsOf(timePeriod, 'monthly').map(month => ({
          ...abill(month, []),
          ...(month === '2026-10' && { billedSince: '2026-10-16' }),
        })),
      },
    });
    const answer = await ask('qan_resources', { query }, { accountId: 'a1', ...span });
    expect(answer.billedOnlySince).toEqual(billedOnlySince);
  },
);

// The clock stands on 14 December, so the month that is asked for still has more than two weeks to
// come, and November is whole.
test('the resources of a month so far say how to compare them: beside the dearest of the last, others would seem to be new', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 14, 9) });
  const engine: Answers = {
    query: async (
      _path,
      { granularity = 'daily', timePeriod }: { granularity?: Granularity; timePeriod: TimePeriod },
    ) => ({
      summaries: [{ ...money(90), resourceId: 'i-1' }],
      dataPlane: { bills: bucketsOf(timePeriod, granularity).map(stamp => abill(stamp, [group('EC2', 5)])) },
    }),
  };
  // The start may be a month while the end is a day: '2026-12' to '2026-12-13' means the first
  // thirteen days.
  const hintIn = async (end: string) =>
    (await ask('qan_resources', engine, { accountId: 'a1', start: '2026-12', end })).notCompared;
  // Asked for the whole month, the answer names 13 December, the last full day, as an end to ask
  // for. Asked up to that day, it needs no such hint.
  expect([await hintIn('2026-12'), await hintIn('2026-12-13')]).toEqual([
    expect.stringContaining('2026-12-13'),
    undefined,
  ]);
});

test('what passes a filter isn’t told as new after a month without any bill', async () => {
  const isComparedWith = async (noData: boolean) => {
    const engine: Answers = {
      // The bills list EC2 in all months. With noData set, those before March are marked as not
      // billed: '2024-02' and its days sort before '2024-03', while the days of March sort after
      // it.
      query: async (_path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
        dataPlane: {
          bills: bucketsOf(timePeriod, granularity).map(stamp =>
            abill(stamp, [group('EC2', 5)], { noData: noData && stamp < '2024-03' }),
          ),
        },
        usageList: [{ timestamp: '2024-03', byGroup: [usage('EC2', 5)] }],
      }),
    };
    const asked = { ...inMonth('2024-03'), filters: [{ key: 'service', values: ['EC2'] }] };
    const { bills } = await ask('qan_bills', engine, { type: 'account', id: 'a1', ...asked });
    const { periods } = await ask('qan_usage', engine, { accountId: 'a1', ...asked });
    // The bill and the usage item are checked for the key itself: with nothing billed in February,
    // a former payment of 0 would make the service look new.
    return [bills[0], periods[0].items[0]].map(told => 'previousPayment' in told);
  };
  expect(await isComparedWith(false)).toEqual([true, true]);
  expect(await isComparedWith(true)).toEqual([false, false]);
});

test('the month after an account was connected says that it can’t be compared: beside a few days all would seem to have doubled', async () => {
  const lackedBefore = async (more: Partial<ABill>) => {
    const engine: Answers = {
      // The days asked for are answered with 28 February alone and the months with March, each
      // with the marks in more.
      query: async (_path, { granularity }: { granularity: Granularity }) => ({
        dataPlane: {
          bills: [
            abill(granularity === 'daily' ? '2024-02-28' : '2024-03', [group('EC2', 5)], {
              id: 'a1',
              name: 'Shop',
              ...more,
            }),
          ],
        },
        usageList: [{ timestamp: '2024-03', byGroup: [usage('EC2', 5)] }],
      }),
    };
    const { bills } = await ask('qan_bills', engine, { type: 'account', id: 'a1', ...inMonth('2024-03') });
    const { periods } = await ask('qan_usage', engine, { accountId: 'a1', ...inMonth('2024-03') });
    return [bills[0], periods[0]].map(told => told.previousPaymentLacks);
  };
  // Either mark, that the month before had only begun or that it was cut short, has the same
  // effect: the answer names the account with which the comparison is lacking.
  expect(await lackedBefore({ isPreviousBegun: true })).toEqual([['Shop (a1)'], ['Shop (a1)']]);
  expect(await lackedBefore({ isPreviousCut: true })).toEqual([['Shop (a1)'], ['Shop (a1)']]);
  expect(await lackedBefore({})).toEqual([undefined, undefined]);
  // While the last days of the one before are still to come, nothing is compared with it.
  vi.useFakeTimers({ now: new Date(2024, 2, 1, 9) });
  // The last daily bill is of 28 February, and in 2024 that month has a 29th. On 1 March its bill
  // may still come, so the month before isn't named as lacking.
  expect(await lackedBefore({ isPreviousCut: true })).toEqual([undefined, undefined]);
});

// In March the tag matches nothing that costs anything. If it cost 9 in February, the tag was
// written correctly and its resources have ended. If it cost nothing then either, it may be
// misspelt.
test('a filter that only leaves what has ended isn’t said to match nothing', async () => {
  const matches = async (before: number) => {
    const { payment, ...rest } = money(0);
    // Only the amount of the time before is replaced. The current ones stay at those of a bill
    // over 0.
    const ended = { ...rest, payment: { ...payment, prev: amount(before) } };
    const engine: Answers = {
      query: async (path, { timePeriod, includes }: { timePeriod: TimePeriod; includes: { tag?: object } }) => {
        // A resource is found only in a period that ends before March, and only if there was a
        // cost at all. For March itself the list is empty in both runs.
        if (path.endsWith('summary'))
          return { summaries: before && timePeriod.end < '2024-03' ? [{ ...money(before), mrn: 'i-1' }] : [] };
        // Without the tag the account has its steady bills, so an empty answer can't be put down
        // to missing bills.
        return includes.tag ? { dataPlane: { bills: [abill('2024-03', [], ended)] } } : steadyBills(timePeriod);
      },
    };
    const asked = { ...inMonth('2024-03'), tag: { key: 'park', values: ['Linz'] } };
    const answers = [
      await ask('qan_bills', engine, { type: 'account', id: 'a1', ...asked }),
      await ask('qan_resources', engine, { accountId: 'a1', ...asked }),
    ];
    return answers.map(answer => !('nothingMatches' in answer));
  };
  expect(await matches(9)).toEqual([true, true]);
  expect(await matches(0)).toEqual([false, false]);
});

// Rounded to two decimals, 0.00123456789 would be told as 0 beside a cost of 5. Three significant
// digits are kept: 0.00123.
test('the smallest quantity is told with its cost', async () => {
  const used = { ...usage('S3', 5), usageByUnit: [{ unit: 'TB', curr: 0.00123456789, prev: 0 }] };
  const engine: Answers = { query: async () => ({ usageList: [{ timestamp: '2026-10', byGroup: [used] }] }) };
  const answer = await ask('qan_usage', engine, { accountId: 'a1', ...inMonth('2026-10') });
  expect(answer).toMatchObject({ periods: [{ items: [{ usage: '0.00123 TB', payment: 5 }] }] });
});

test('what was used before is told of a whole month: a higher price mustn’t pass for a higher use', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 20, 9) });
  const itemIn = async (month: string) => {
    // 30 hours now, 31 in the month before and 40 expected.
    const used = usage('EC2', 90, { usageByUnit: [{ unit: 'Hrs', curr: 30, prev: 31, est: 40 }] });
    const engine: Answers = { query: async () => ({ usageList: [{ timestamp: month, byGroup: [used] }] }) };
    const { periods } = await ask('qan_usage', engine, { accountId: 'a1', ...inMonth(month) });
    return periods[0].items[0].previousUsage;
  };
  // October is over, and 30 can stand beside 31. On 20 December the 30 are only those of the days
  // so far, so the former use is left out.
  expect([await itemIn('2026-10'), await itemIn('2026-12')]).toEqual(['31 Hrs', undefined]);
});

test('an item of a running month is told with all that is expected, also where that is paid, and no use of 0', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 20, 9) });
  const itemOf = (key: string, paid: number, expected: number) => {
    const payment = { curr: amount(paid), prev: amount(9), est: amount(expected) };
    // The second argument of usage sets the quantity too, so an item with nothing paid also has a
    // use of 0. Its bill is then given the expected amount.
    return usage(key, paid, { bill: { ...usage(key, paid).bill, payment } });
  };
  // rent is already paid in full, 30 of 30, and plan not at all, 0 of 20. Both have to tell what
  // is expected, or adding up the items would give less than the month.
  const byGroup = [itemOf('rent', 30, 30), itemOf('plan', 0, 20)];
  // The account's own bill is the sum of the two items: 30 paid, 18 before and 50 expected.
  const payment = { curr: amount(30), prev: amount(18), est: amount(50) };
  const engine: Answers = {
    query: async () => ({
      dataPlane: { bills: [abill('2026-12', [], { payment })] },
      usageList: [{ timestamp: '2026-12', byGroup }],
    }),
  };
  const answer = await ask('qan_usage', engine, { accountId: 'a1', ...inMonth('2026-12') });
  expect(answer).toMatchObject({
    periods: [
      {
        items: [
          { usage: '30 GB', payment: 30, expectedPayment: 30 },
          { usage: undefined, expectedPayment: 20 },
        ],
      },
    ],
  });
});

test('the sum of a charge item says that the user has entered its payment in one of the months', async () => {
  const entered = usage('EC2', 5);
  // The mark is set on the object made for March only. February has a usage of its own, so the sum
  // has to take the mark over from one of two months.
  entered.bill.payment.curr.overridden = true;
  const usageList = [
    { timestamp: '2024-02', byGroup: [usage('EC2', 5), usage('S3', 1)] },
    { timestamp: '2024-03', byGroup: [entered, usage('S3', 1)] },
  ];
  const asked = { accountId: 'a1', start: '2024-02', end: '2024-03' };
  const { total } = await ask('qan_usage', { query: async () => ({ usageList }) }, asked);
  // EC2 is the first item with 10 in all, S3 the second with 2. S3 must not catch the mark of the
  // other.
  expect(total.items.map((item: object) => 'enteredByUser' in item)).toEqual([true, false]);
});

test('what is shared of an account in part isn’t told as all that it cost', async () => {
  // The share called part is limited to one service, the other has no limits. The engine gives the
  // same bill for both, so the amounts don't show the difference.
  const attributes = { dimensions: [{ key: 'service', values: ['EC2'] }] };
  const sharedAccounts = [
    { accountId: 'part', rbacAccessId: 'g', attributes },
    { accountId: 'whole', rbacAccessId: 'g' },
  ];
  const engine: Answers = {
    read: async () => ({ userTargets: { sharedAccounts } }),
    query: async () => ({ dataPlane: { bills: [abill('2024-03', [group('EC2', 5)])] } }),
  };
  const billOf = (id: string) => ask('qan_bills', engine, { type: 'account', id, ...inMonth('2024-03') });
  expect(await billOf('part')).toHaveProperty('onlyPart', attributes);
  expect(await billOf('whole')).not.toHaveProperty('onlyPart');
});

test('what a provider costs counts its accounts that aren’t listed, too', async () => {
  // One GCP account costs 60 and fifty AWS accounts cost 5 each. Each of these is small, but
  // together they make 250 and so come first.
  const accounts = [60, ...Array<number>(50).fill(5)].map((cost, index) =>
    abill('', [], { ...money(cost), id: `a${index}`, type: index > 0 ? 'AWS' : 'GCP' }),
  );
  const engine: Answers = { query: async () => ({ dataPlane: { bills: [pbill('2024-03', accounts)] } }) };
  // With a top of 1 most accounts aren't listed by name, and still each of them has to count for
  // its provider.
  const asked = { type: 'all', groupBy: 'provider', top: 1, ...inMonth('2024-03') };
  const [bill] = (await ask('qan_bills', engine, asked)).bills;
  expect(bill.groups).toMatchObject([{ key: 'AWS', payment: 250 }, { key: 'GCP' }]);
  // More than were wanted: beside the same month of another year, what only one of the two named would seem to be new.
  expect(bill.accounts).toHaveLength(41);
  // Of the 51 accounts 40 are listed, and the last entry stands for the other 11.
  expect(bill.accounts.at(-1)).toMatchObject({ others: 11 });
});

test('the accounts of a service tell what was billed where credits paid it, and no 0 where they have no bill', async () => {
  // The service was billed, but nothing of it had to be paid. The fixture makes an invoice of its
  // own from the number it gets: that of 4 is told as 6 below.
  const covered = { ...group('EC2', 0), invoice: money(4).invoice };
  const accounts = [
    abill('', [group('EC2', 0)], { id: 'late', name: 'Late', noData: true }),
    abill('', [covered], { id: 'credited', name: 'Credited' }),
  ];
  const engine: Answers = { query: async () => ({ dataPlane: { bills: [pbill('2024-03', accounts)] } }) };
  // credited comes first, with its payment of 0 beside the invoice. late has no amounts at all, as
  // a 0 would claim a bill that hasn't come.
  const told = [
    { id: 'credited', name: 'Credited', payment: 0, invoice: 6 },
    { id: 'late', name: 'Late', noData: true },
  ];
  const answer = await ask('qan_bills', engine, { type: 'all', ...inMonth('2024-03') });
  expect(answer).toMatchObject({ bills: [{ groups: [{ accounts: told }] }] });
});

test('a cost centre’s month says whether it, or the one before it, was allocated by rules of its own or is locked with older ones', async () => {
  // March was allocated by rules of its own, and June is locked. The months between and after them
  // follow the current rules.
  const special = [
    { month: '2024-03', custom: true },
    { month: '2024-06', locked: true },
  ];
  const engine: Answers = {
    read: async path => ({ list: path.endsWith('/months') ? special : [{ id: 'r1' }] }),
    query: async () => ({ dataPlane: { bills: [] } }),
  };
  const isTold = async (month: string) =>
    'otherRules' in (await ask('qan_bills', engine, { type: 'unit', id: 'u1', domainId: 'o1', ...inMonth(month) }));
  // March is marked itself, April has March before it and July has June. May and August have
  // ordinary months on both sides of the comparison. All are asked at once, which works because
  // the engine keeps no state.
  const told = await Promise.all(['2024-02', '2024-03', '2024-04', '2024-05', '2024-07', '2024-08'].map(isTold));
  expect(told).toEqual([false, true, true, false, true, false]);
});

test('what is no longer allocated since its tag was renamed doesn’t pass for something that has ended', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 19, 9) });
  // What is allocated of a1 in each month, out of 100. The test changes this object later, and the
  // engine reads it anew at each question.
  const assigned: Record<string, number> = { '2026-10': 80, '2026-11': 27 };
  const engine: Answers = {
    read: async path => {
      // The month is taken from the end of the path. Other paths give undefined, and the list of
      // rulesets is returned for them.
      const month = /progress\?month=(.*)/.exec(path)?.[1];
      // On the first days of a month there may be little but fees that nobody allocates.
      const measured = {
        accountId: 'a1',
        total: 100,
        assigned: assigned[month ?? ''] ?? (month === '2026-12' ? 0 : 80),
      };
      // For a2 the share falls from 80 % to 27 % in November as well, but 80 are allocated as
      // before: a purchase has raised the total to 300. It must not be named.
      const withPurchase = { accountId: 'a2', total: month === '2026-11' ? 300 : 100, assigned: 80 };
      // Its servers were shut down, and a support plan goes on that nobody allocates.
      const saved = month === '2026-10' ? { total: 100, assigned: 75 } : { total: 50, assigned: 25 };
      // For a3 the share falls from 75 % to 50 %, but what is left unallocated stays at 25. Less
      // was used, and nothing has lost its tag.
      return { list: month ? [measured, withPurchase, { accountId: 'a3', ...saved }] : [{ id: 'r1' }] };
    },
    query: async (_path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
      dataPlane: {
        bills: bucketsOf(timePeriod, granularity).map(stamp =>
          ubill(stamp, 'u1', 10, { billByAccount: ['a1', 'a2', 'a3'].map(id => uaccount(id, 5)) }),
        ),
      },
    }),
  };
  const told = async (month: string) =>
    (await ask('qan_bills', engine, { type: 'unit', id: 'u1', domainId: 'o1', ...inMonth(month) })).lessAllocated;
  expect(await told('2026-10')).toBeUndefined();
  // The full stop and the space right after the last month are part of what is expected: after a1
  // there may be no further month in the same sentence.
  const renamed = expect.stringContaining('(a1): 80 % in 2026-10, 27 % in 2026-11. ');
  expect(await told('2026-11')).toEqual(renamed);
  // December has 0 allocated of a1 so far, and the answer still tells of the fall from October to
  // November, which explains the lower amount in December too.
  expect(await told('2026-12')).toEqual(renamed);
  // In the second half of a month also what lost its tag within it.
  assigned['2026-11'] = 80;
  vi.setSystemTime(new Date(2026, 11, 28, 9));
  // November is back at 80 %, so the only fall left is that of December to 40 %. It is told on the
  // 28th, when most of the month has been billed.
  assigned['2026-12'] = 40;
  expect(await told('2026-12')).toContain('(a1): 80 % in 2026-10, 40 % in 2026-12. ');
  vi.setSystemTime(new Date(2026, 11, 9, 9));
  // On 9 December the same 40 % says too little about the month, and nothing is told.
  expect(await told('2026-12')).toBeUndefined();
});

test('what an engine leaves out of its answer because it is 0 is told as 0', async () => {
  // The range has no current amount, and the balance below has none either. Both have to be told
  // as 0, or the most unusual day, on which nothing was spent though 90 were expected, would come
  // without its number.
  const range = { isAnomaly: true, expected: 90, lower: 80, upper: 100 };
  const day = { timestamp: '2026-11-03', currency: 'EUR', anomaly: { payment: { onDemand: { range } } } };
  // This day has no data, so it can't be judged, and the answer ends with the 3rd.
  const unbilled = { timestamp: '2026-11-04', noData: true };
  const engine: Answers = {
    read: async () => ({ balance: { currency: 'EUR' } }),
    query: async () => ({ dataPlane: { anomalies: [day, unbilled] } }),
  };
  expect(await ask('qan_balance', engine, { accountId: 'a1' })).toEqual({ balance: { amount: 0, currency: 'EUR' } });
  expect(await ask('qan_anomalies', engine, { accountId: 'a1', month: '2026-11' })).toMatchObject({
    // Nobody knows of the days after it.
    judgedUpTo: '2026-11-03',
    days: [{ payment: 0, expected: 90 }],
  });
});

test('no day counts as usual before it is over', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 2, 9) });
  const days = ['2026-12-01', '2026-12-02'].map(timestamp => ({ timestamp, currency: 'EUR' }));
  const read = (anomalies: object[]) => {
    const engine: Answers = { query: async () => ({ dataPlane: { anomalies } }) };
    return ask('qan_anomalies', engine, { accountId: 'a1', month: '2026-12' });
  };
  // Today is the 2nd and only half over. The 1st has no anomaly in its data and counts as usual,
  // so the list of days is empty and the judgement ends there.
  expect(await read(days)).toEqual({ judgedUpTo: '2026-12-01', days: [] });
  // Only today is left, so no day has been judged at all. An empty list alone would say that
  // everything was usual.
  expect(await read(days.slice(1))).toHaveProperty('neverJudged');
  // Nor can it be told of an account that has only begun.
  const range = { isAnomaly: false, skipped: true, curr: 5, upper: 0 };
  // This day was skipped: the engine had no range for it yet. It counts as neither usual nor
  // unusual.
  const first = { ...days[0], anomaly: { payment: { onDemand: { range } } } };
  expect(await read([first])).toHaveProperty('neverJudged');
  // Else its first weeks would pass for usual as soon as a later day can be told.
  vi.setSystemTime(new Date(2026, 11, 3, 9));
  // On the 3rd the 2nd is over and can be judged, but the 1st still can't. The answer therefore
  // gives both limits: unjudged up to the 1st, judged up to the 2nd.
  expect(await read([first, days[1]!])).toMatchObject({ unjudgedUpTo: '2026-12-01', judgedUpTo: '2026-12-02' });
});

// Each day costs 17 where 4 are expected. The 12th is today and doesn't count, so the 10th and
// 11th give 2 times 13, or 26. In the second case only one full day is left, which may be a single
// fee. In the third the excess is just 1 a day.
test.each([
  {
    case: 'five times as much',
    since: 10,
    curr: 17,
    aboveUsual: { amount: 26, currency: 'EUR', days: 2, since: '2026-12-10' },
  },
  { case: 'a monthly fee more', since: 11, curr: 17, aboveUsual: undefined },
  { case: 'a little more', since: 10, curr: 5, aboveUsual: undefined },
])('days of a small account that cost $case, too little for an alert', async ({ since, curr, aboveUsual }) => {
  vi.useFakeTimers({ now: new Date(2026, 11, 12, 9) });
  // The engine has skipped these days and marks none as an anomaly, so a sum over several days is
  // the only way in which they can come up.
  const range = { isAnomaly: false, skipped: true, curr, expected: 4, lower: 3.5, upper: 4.5 };
  const anomalies = [10, 11, 12]
    .filter(day => day >= since)
    .map(day => ({
      timestamp: `2026-12-${day}`,
      currency: 'EUR',
      anomaly: { payment: { onDemand: { range } } },
    }));
  const engine: Answers = {
    read: async path => (path === 'prov/account' ? { accountList: [{ id: 'a1', name: 'Shop' }] } : {}),
    query: async () => ({ dataPlane: { anomalies } }),
  };
  const { accounts } = await ask('qan_anomalies', engine, { month: '2026-12' });
  // No day is counted as an anomaly in any of the cases: what is above the usual is told beside
  // the count and doesn't raise it.
  expect([accounts[0].count, accounts[0].aboveUsual]).toEqual([0, aboveUsual]);
});

test('the first day that credits no longer pay is told apart from one on which more was used', async () => {
  const isToldApart = async (billed: number) => {
    // The usual range is a single number here, so the current amount is above it as soon as it
    // exceeds that number.
    const rangeOf = (curr: number, usual: number) => {
      return { onDemand: { range: { isAnomaly: true, skipped: false, curr, upper: usual, lower: usual } } };
    };
    const day = { timestamp: '2026-11-15', ...money(billed) };
    const anomalies = [{ ...day, anomaly: { payment: rangeOf(billed, 0), invoice: rangeOf(billed, 90) } }];
    const engine: Answers = { query: async () => ({ dataPlane: { anomalies } }) };
    const { days } = await ask('qan_anomalies', engine, { accountId: 'a1', month: '2026-11' });
    return 'onlyPaymentChanged' in days[0];
  };
  // At 90 the payment jumps from a usual 0, but the invoice is at its usual 90: only the credits
  // are gone. At 200 the invoice is above 90 as well, so more was used too.
  expect([await isToldApart(90), await isToldApart(200)]).toEqual([true, false]);
});

test('an account of which credits pay everything doesn’t pass for one that is not allocated', async () => {
  const answers: Record<string, object> = {
    ruleset: { list: [{ id: 'r1' }] },
    progress: { month: '2026-11', currency: 'USD', list: [{ accountId: 'a1' }, { accountId: 'a2', total: 9 }] },
    accounts: { list: ['a1', 'a2', 'a3'].map(accountId => ({ accountId })) },
  };
  // The path is cut at the question mark, and its last part is the key. Paths that aren't among
  // the keys get an empty object.
  const engine: Answers = { read: async path => answers[path.split('?')[0]!.split('/').at(-1)!] ?? {} };
  const { allocation } = await ask('qan_units', engine, { domainId: 'd1' });
  // The three accounts give three different statements: nothing to pay, 9 of which nothing is
  // allocated, and no bill. The list is compared in order and in length.
  expect(allocation.boundAccounts).toMatchObject([
    { nothingPayable: true },
    { total: 9, assigned: 0 },
    { noBill: true },
  ]);
});

test('in the month in which an organisation’s accounts begin, its own allocation is told, as nothing was billed before', async () => {
  vi.useFakeTimers({ now: new Date(2026, 10, 17, 9) });
  const measured = async (totals: Record<string, number>) => {
    const engine: Answers = {
      read: async path => {
        if (path.endsWith('/ruleset')) return { list: [{ id: 'r1' }] };
        if (!path.includes('progress')) return path.includes('/accounts?') ? { list: [{ accountId: 'a1' }] } : {};
        // A question that names no month is answered for October, the last full month on 17
        // November.
        const month = path.split('month=')[1] || '2026-10';
        // A month that isn't among the totals leaves the total undefined, although an allocation
        // of 5 is still given.
        return { month, list: [{ accountId: 'a1', total: totals[month], assigned: 5 }] };
      },
    };
    return (await ask('qan_units', engine, { domainId: 'd1' })).allocation.measuredMonth;
  };
  // October has no total for the account, so the running month is the only one that can be
  // measured.
  expect(await measured({ '2026-11': 9 })).toBe('2026-11');
  // Once October has a total it is preferred, as a full month says more than half of one.
  expect(await measured({ '2026-10': 8, '2026-11': 9 })).toBe('2026-10');
  // With no total in either month there is nothing to gain from the running one, and October
  // stays.
  expect(await measured({})).toBe('2026-10');
});

test('what carries a tag under a key that is written otherwise doesn’t pass for untagged', async () => {
  // a2 writes the key in two other ways. '~' and '%' hold no letter or digit: a comparison that
  // looked at these alone would take the two for the same key.
  const keys: Record<string, string[]> = { a1: ['CostCenter', 'env', '~', '%'], a2: ['cost-center', 'Cost center'] };
  const tagged = [
    abill('2026-03', [group('shop', 5), group('N/A', 2)], { id: 'a1', name: 'Shop' }),
    abill('2026-03', [group('N/A', 9)], { id: 'a2', name: 'Data' }),
  ];
  const engine: Answers = {
    // The keys are asked for account by account, and the id is taken from the path.
    read: async path => ({ keys: keys[/account\/(a\d)\/bill\/tag/.exec(path)?.[1] ?? ''] }),
    query: async path => ({
      dataPlane: { bills: path === 'prov/bills' ? [pbill('2026-03', tagged)] : tagged.slice(1) },
    }),
  };
  const inMarch = (asked: object) => ask('qan_bills', engine, { ...inMonth('2026-03'), ...asked });
  const all = await inMarch({ type: 'all', groupBy: 'tag::CostCenter' });
  // Asked for all accounts, the note names the account with each way of writing. The pattern
  // starts at the beginning and so lets nothing of a1 come first.
  expect(all.tagAlsoWritten).toMatch(/^"cost-center" in Data \(a2\), "Cost center" in Data \(a2\)\./);
  const filtered = await inMarch({ type: 'account', id: 'a2', tag: { key: 'cost-center', values: ['shop'] } });
  // Asked for one account, its name is left out, and the way of writing that was asked for isn't
  // offered again.
  expect(filtered.tagAlsoWritten).toMatch(/^"Cost center"\./);
  for (const key of ['env', '~']) {
    expect(await inMarch({ type: 'all', groupBy: `tag::${key}` })).not.toHaveProperty('tagAlsoWritten');
  }
});

test('what got its tag only within the month before doesn’t pass for a rise, by whichever way it is asked for', async () => {
  // What carries the tag in each month. Up to 100, the rest makes up the difference to 100, so the
  // account costs the same and only the tagged share moves. June 2026 has 900 with a rest of 12,
  // as in May, so there the tagged part itself has risen.
  const taggedPart: Record<string, number> = {
    '2025-06': 70,
    '2025-07': 65,
    '2026-01': 60,
    '2026-02': 95,
    '2026-03': 45,
    '2026-04': 90,
    '2026-05': 88,
    '2026-06': 900,
    '2026-08': 50,
  };
  const engine: Answers = {
    read: async path => (path.endsWith('/ruleset') ? { list: [{ id: 'r1' }] } : {}),
    query: async (path, { timePeriod }: { timePeriod: TimePeriod }) => {
      const bills = bucketsOf(timePeriod, 'monthly').map(month => {
        const tagged = taggedPart[month];
        // Months that aren't in the list have no data, which makes January 2026 the first month
        // after a gap, and so it has nothing before it to compare with.
        if (tagged === undefined) return abill(month, [], { noData: true });
        return abill(month, [group('shop', tagged), group('N/A', tagged > 100 ? 12 : 100 - tagged)]);
      });
      const together = bills.map(bill => pbill(bill.timestamp, [bill]));
      // The organisation's bill doesn't list the tag's values. It only says that its part of a1 is
      // allocated by the tag team, and the tool has to look up the share of the tag from there.
      const borne = bills.map(({ timestamp }) =>
        ubill(timestamp, 'd1', 5, { billByAccount: [uaccount('a1', 5, { groupBy: 'tag::team' })] }),
      );
      const found = path.startsWith('domain') ? borne : path === 'prov/bills' ? together : bills;
      return { dataPlane: { bills: found } };
    },
  };
  const tag = { key: 'team', values: ['shop'] };
  const toldIn = async (month: string) => {
    const answers = await Promise.all([
      ask('qan_bills', engine, { type: 'all', groupBy: 'tag::team', ...inMonth(month) }),
      ask('qan_bills', engine, { type: 'account', id: 'a1', groupBy: 'tag::team', ...inMonth(month) }),
      ask('qan_bills', engine, { type: 'account', id: 'a1', tag, ...inMonth(month) }),
      ask('qan_resources', engine, { accountId: 'a1', tag, ...inMonth(month) }),
      ask('qan_bills', engine, { type: 'domain', id: 'd1', ...inMonth(month) }),
    ]);
    // Five ways of asking give five answers, and the set keeps different ones only. The
    // expectations below hold a single value, so all five have to say the same.
    return new Set(answers.map(({ onlyTaggedSince }) => onlyTaggedSince));
  };
  // In March 45 of 100 carried the tag and in April 90 of 100. The doubled amount is the tag's
  // doing, as the account costs 100 in both.
  expect([...(await toldIn('2026-04'))]).toEqual([
    expect.stringContaining('"team": 45 % in 2026-03, 90 % in 2026-04.'),
  ]);
  // From 90 to 88 nothing has newly been tagged, so May is told without a note.
  expect([...(await toldIn('2026-05'))]).toEqual([undefined]);
  // The rest costs as much as before: this is a rise.
  expect([...(await toldIn('2026-06'))]).toEqual([undefined]);
  // In the first month of all, what had no tag yet would seem to have cost nothing.
  expect([...(await toldIn('2026-01'))]).toEqual([expect.stringContaining('"team": 60 % in 2026-01.')]);
  // No more had it in the month after: the rest never has one.
  expect([...(await toldIn('2025-06'))]).toEqual([undefined]);
  // On the first of a month only the one before has bills.
  expect([...(await toldIn('2026-09'))]).toEqual([undefined]);
});

test('an earlier time names the accounts that have begun since: the same month a year later, or days a month later, would pass for a rise', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 16, 9) });
  // Of the yearly fee, which cost nothing in November, an organisation's bill says nothing.
  const accountsOf: Record<string, Record<string, number>> = {
    '2025-11': { a1: 5, fee: 0 },
    '2026-11-02': { a1: 5, fee: 0 },
    '2026-11': { a1: 5, a2: 5, fee: 5 },
  };
  const engine: Answers = {
    query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => {
      const bills = bucketsOf(timePeriod, granularity).map(stamp => {
        const costs = Object.entries(accountsOf[stamp] ?? {});
        // The organisation's bill lists only accounts that cost something, while the accounts' own
        // bills list the fee with its 0 as well. That is what shows that this account isn't a new
        // one.
        const borne = costs.flatMap(([id, cost]) => (cost ? uaccount(id, cost) : []));
        const own = costs.map(([id, cost]) => abill(stamp, [group('EC2', cost)], { id, name: id }));
        return path.startsWith('domain') ? ubill(stamp, 'o1', 5, { billByAccount: borne }) : pbill(stamp, own);
      });
      return { dataPlane: { bills } };
    },
  };
  for (const whose of [{ type: 'all' }, { type: 'domain', id: 'o1' }]) {
    for (const earlier of ['2025-11', '2026-11-02']) {
      const { lacksBillsOf } = await ask('qan_bills', engine, { ...whose, ...inMonth(earlier) });
      // Just one account is named. The fee's account already existed in the earlier time, although
      // it cost nothing then.
      expect(lacksBillsOf).toEqual([expect.stringContaining('(a2)')]);
    }
    // November 2026 has all three accounts itself, so nothing is lacking there.
    expect(await ask('qan_bills', engine, { ...whose, ...inMonth('2026-11') })).not.toHaveProperty('lacksBillsOf');
  }
});

test.each([
  { type: 'domain', id: 'o1', fullName: '/' },
  { type: 'unit', id: 'u1', domainId: 'o1', fullName: '/North' },
])(
  'days of a $type name the account that was connected within them: as many of the next month would pass for a rise',
  async ({ fullName, ...whose }) => {
    const engine: Answers = {
      read: async () => ({ list: [{ id: 'r1' }] }),
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) => ({
        dataPlane: {
          bills: path.startsWith('domain')
            ? bucketsOf(timePeriod, granularity).map(each => {
                // October's monthly bill carries the day on which a2 began. Further down, the days
                // before the 12th leave a2 out. The month's stamp sorts before that day as well,
                // hence the length is checked, so that October itself keeps the account.
                const begun = uaccount('a2', 5, each === '2026-10' ? { billedSince: '2026-10-12' } : {});
                return ubill(each, whose.id, 10, {
                  fullName,
                  billByAccount:
                    each === '2026-09' || (each < '2026-10-12' && each.length > 7)
                      ? [uaccount('a1', 5)]
                      : [uaccount('a1', 5), begun],
                });
              })
            : [],
        },
      }),
    };
    const begunIn = async (start: string) =>
      (await ask('qan_bills', engine, { ...whose, start, end: '2026-10-19' })).billedOnlySince;
    // The first start reads September as a month and then days of October, the second only days.
    // In both the 12th lies within the period and is named with the account.
    for (const start of ['2026-09', '2026-10-01']) {
      expect(await begunIn(start)).toEqual({ '2026-10-12': [expect.stringContaining('(a2)')] });
    }
    // Both it and the week before have all of these days.
    expect(await begunIn('2026-10-13')).toBeUndefined();
  },
);

test('a month of an organisation that others share names the account whose bills have stopped: a few days would pass for all', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 14, 9) });
  // The time before and the expected amount are 90 in each case, so an account without current
  // costs is one whose bills are missing, not one that has been shut down.
  const expected = (total: number) => ({ curr: amount(total), prev: amount(90), est: amount(90) });
  const accountsOf = (timestamp: string) => {
    // The month '2026-12' sorts before '2026-12-02' and so counts as billed. That a2 has stopped
    // shows only in the days from the 3rd on.
    const hasStopped = timestamp > '2026-12-02';
    const stopped = { noData: hasStopped, payment: expected(hasStopped ? 0 : 5) };
    return [
      uaccount('a1', 5, { payment: expected(5) }),
      uaccount('a2', hasStopped ? 0 : 5, stopped),
      // The days before were locked without their bills.
      uaccount('a3', hasStopped ? 0 : 5, { ...stopped, isCutByLock: timestamp < '2026-12-11' }),
    ];
  };
  const engine: Answers = {
    // Of an account that somebody shares within an organisation alone, all accounts' bills have nothing.
    query: async (path, { timePeriod, granularity }: { timePeriod: TimePeriod; granularity: Granularity }) => ({
      dataPlane: {
        bills: path.startsWith('domain')
          ? bucketsOf(timePeriod, granularity).map(each => ubill(each, 'o1', 10, { billByAccount: accountsOf(each) }))
          : [],
      },
    }),
  };
  // Models leave out the accessId, and are answered all the same.
  for (const accessId of ['g1', undefined]) {
    const { bills } = await ask('qan_bills', engine, { type: 'domain', id: 'o1', accessId, ...inMonth('2026-12') });
    // a1 goes on being billed, and for a3 a lock explains the gap, so a2 alone is named.
    expect(bills[0].lacksBillsOf).toEqual([expect.stringContaining('(a2)')]);
  }
});

test('a cost centre to which nothing is allocated doesn’t pass for one that costs nothing', async () => {
  // The bill amounts to 0 in each case. What differs is whether it lists an account that the cost
  // centre bears a part of.
  const bornBy = async (...accounts: string[]) => {
    const bill = ubill('2026-03', 'u1', 0, { billByAccount: accounts.map(id => uaccount(id, 0)) });
    const engine: Answers = { query: async () => ({ dataPlane: { bills: [bill] } }) };
    return ask('qan_bills', engine, { type: 'unit', id: 'u1', domainId: 'o1', ...inMonth('2026-03') });
  };
  expect(await bornBy()).toHaveProperty('nothingAllocated', true);
  // An account is allocated here and just costs nothing, so 0 is the true answer and needs no
  // note.
  expect(await bornBy('a1')).not.toHaveProperty('nothingAllocated');
});

// An organisation without an account of its own may still bear what another one mounts in its
// tree, so the note needs both to be absent.
test.each([
  { case: 'no account', tells: true },
  { case: 'an account', accounts: [{ accountId: 'a1' }], tells: false },
  { case: 'what another one mounts there', mounts: [{ id: 'm', fullName: '/Media' }], tells: false },
])('an organisation without bills that has $case is told to have nothing to allocate: $tells', async each => {
  const engine: Answers = {
    read: async path => {
      if (path.endsWith('/ruleset')) return { list: [{ id: 'r1' }] };
      if (path.includes('/accounts?')) return { list: each.accounts };
      return path.endsWith('/tree') ? { tree: { id: 'o1', fullName: '/', mounts: each.mounts } } : {};
    },
    // The month has no data in all three cases, so the bill can't tell whether there is nothing to
    // allocate or whether bills are still to come.
    query: async () => ({ dataPlane: { bills: [ubill('2026-03', 'o1', 0, { noData: true })] } }),
  };
  const answer = await ask('qan_bills', engine, { type: 'domain', id: 'o1', ...inMonth('2026-03') });
  expect('nothingAllocated' in answer).toBe(each.tells);
});

test('what a month leaves unallocated before all its bills have come doesn’t pass for that of a whole one', async () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 2, 9) });
  const allocatedIn = async (month: string, lastBill = '2026-12-31') => {
    const payment = { ...money(0).payment, est: amount(5) };
    // After the last billed day the account has no data and 5 expected, up to it a cost of 5 each
    // day.
    const dayOf = (day: string) =>
      abill(day, [], { id: 'a1', ...(day > lastBill ? { noData: true, payment } : money(5)) });
    const engine: Answers = {
      read: async path => {
        // The engine measures the same amounts in each case, 5 of 9. That they may not be final
        // shows only in the daily bills.
        if (path.includes('progress')) return { month, list: [{ accountId: 'a1', total: 9, assigned: 5 }] };
        if (path.endsWith('/ruleset')) return { list: [{ id: 'r1' }] };
        return path.includes('/accounts?') ? { list: [{ accountId: 'a1' }] } : {};
      },
      query: async (path, { granularity, timePeriod }: { granularity: Granularity; timePeriod: TimePeriod }) =>
        path === 'prov/bills'
          ? { dataPlane: { bills: bucketsOf(timePeriod, granularity).map(day => pbill(day, [dayOf(day)])) } }
          : {},
    };
    return (await ask('qan_units', engine, { domainId: 'o1' })).allocation;
  };
  // December lacks its last two days, so the measured share may still change. Both the
  // organisation and the account concerned say so.
  expect(await allocatedIn('2026-12', '2026-12-29')).toMatchObject({
    partial: true,
    boundAccounts: [{ partial: true }],
  });
  // January has only begun on the 2nd, so it is partial even though December is billed to its end.
  expect(await allocatedIn('2027-01')).toMatchObject({ measuredMonth: '2027-01', partial: true });
  expect(await allocatedIn('2026-12')).not.toHaveProperty('partial');
});

test('months before a cost centre began aren’t told as missing bills, other than those that its organisation lacks, too', async () => {
  const engine: Answers = {
    query: async (path, { timePeriod }: { timePeriod: { start: string; end: string } }) => {
      // The cost centre has bills from March on, its organisation from February on. The path tells
      // which of them is asked for.
      const since = path.includes('/unit/') ? '2026-03' : '2026-02';
      // The ends are compared as text, so a month at the start of the period passes only if that
      // end is written as a month: '2026-01' sorts before '2026-01-01'.
      const months = ['2026-01', '2026-02', '2026-03'].filter(
        month => month >= timePeriod.start && month <= timePeriod.end,
      );
      const bills = months.map(month =>
        ubill(month, 'u1', 5, month < since ? { noData: true } : { billByAccount: [uaccount('a1', 5)] }),
      );
      return { dataPlane: { bills } };
    },
  };
  const asked = { type: 'unit', id: 'u1', domainId: 'o1', start: '2026-01', end: '2026-03' };
  const answer = await ask('qan_bills', engine, asked);
  // In February the organisation was billed and the cost centre bore nothing yet. In January both
  // lack a bill, so only that month is told as missing.
  expect(answer).toMatchObject({ nothingAllocatedIn: ['2026-02'], withoutBills: ['2026-01'] });
});

test('a running month of several accounts tells to which day all of them are billed', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 16, 9) });
  const payment = { ...money(0).payment, est: amount(5) };
  const engine: Answers = {
    query: async (_path, { granularity }: { granularity: string }) => {
      const shop = (time: string) => abill(time, [group('EC2', 5)], { id: 'a1' });
      // No data, with 5 still expected: the bills of this account are awaited, and the days on
      // which that holds aren't complete.
      const late = (time: string) => abill(time, [], { id: 'a2', noData: true, payment });
      // Both accounts are billed on the 13th, and on the 14th and 15th only a1 is.
      const days = [
        pbill('2026-12-13', [shop('2026-12-13'), { ...shop('2026-12-13'), id: 'a2' }]),
        ...['2026-12-14', '2026-12-15'].map(day => pbill(day, [shop(day), late(day)])),
      ];
      // The monthly bill lists a1 alone and says nothing of a late account. The 13th can be found
      // only by asking for the days.
      return { dataPlane: { bills: granularity === 'daily' ? days : [pbill('2026-12', [shop('2026-12')])] } };
    },
  };
  expect(await ask('qan_bills', engine, { type: 'all', ...inMonth('2026-12') })).toMatchObject({
    billedUpTo: '2026-12-13',
    bills: [{ period: '2026-12', partial: true }],
  });
});
