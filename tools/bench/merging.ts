/*
 * Times two computations over bills against JSON.parse on the very same data, so that the result
 * is a ratio and depends little on the speed of the machine. Made-up answers for twelve months are
 * built from indices alone, which gives the same input in each run. They are then turned into text
 * and parsed back, and both the work and the parsing are timed several times, with the quickest
 * run of each going into the ratio.
 */
import { aggregateUsageGroups } from '#common/aggregateUsage.ts';
import type { Amount, BillMoney, PBill, UsageBucket } from '#common/billRecords.ts';
import { mergePBills } from '#common/mergeBills.ts';
import type { BenchRow } from '../bench.ts';

// What the page computes over an answer must not take longer than reading the answer did.

const MONTHS = Array.from({ length: 12 }, (_, index) => `2024-${String(index + 1).padStart(2, '0')}`);
const RUNS = 5;

/**
 * The seed is rounded to six decimals, and the two parts add up to the total: a seed of 1/7 gives
 * 0.142857, split into 0.10714275 and 0.03571425.
 */
const amount = (seed: number): Amount => {
  const total = Math.round(seed * 1e6) / 1e6;
  return { total, onDemand: total * 0.75, subscription: total * 0.25, overridden: false };
};

const money = (seed: number): BillMoney => ({
  price: amount(seed * 1.3),
  coupon: amount(seed * 0.1),
  arrears: amount(0),
  invoice: { curr: amount(seed * 1.1), prev: amount(seed), est: amount(seed * 1.2) },
  payment: { curr: amount(seed), prev: amount(seed * 0.9), est: amount(seed * 1.1) },
  discount: { curr: amount(seed * 0.2), prev: amount(seed * 0.2) },
});

/**
 * Each month holds 200 accounts with 50 groups, 10,000 groups in all. Adding month / 7 makes the
 * amounts differ between months and gives most of them long fractions, which cost more to parse
 * than whole numbers.
 */
function allAccountsBill(timestamp: string, month: number): PBill {
  const period = { timestamp, granularity: 'monthly', currency: 'CNY', noData: false } as const;
  const vIzoze = Array.from({ length: 200 }, (_, account) => ({
    ...money(account + month / 7),
    ...period,
    id: `account-${account}`,
    name: `Account ${account}`,
    type: 'AlibabaCloud',
    groupBy: 'service',
    groups: Array.from({ length: 50 }, (_, group) => ({
      ...money(group + account / 3 + month / 7),
      groupKey: { key: `service-${group}`, desc: `Service ${group}` },
      resourceCount: group,
    })),
  }));
  return { ...money(1000 + month / 7), ...period, vIzoze, byCurrency: [{ currency: 'CNY', ...money(1000) }] };
}

/**
 * Row 51 becomes "service-1|item-51" in each month, so keys are unique within a month but come
 * back in the next one, and aggregating has something to join. The caller rounds 50,000 / 12 up to
 * 4,167 rows a month, 50,004 in total.
 */
function usageOf(timestamp: string, month: number, count: number): UsageBucket {
  const byGroup = Array.from({ length: count }, (_, row) => ({
    uniqKey: `service-${row % 50}|item-${row}`,
    groupKey: { key: `service-${row % 50}`, desc: '' },
    serviceCode: `service-${row % 50}`,
    serviceName: `Service ${row % 50}`,
    chargeItemCode: `item-${row}`,
    chargeItemName: `Charge item ${row}`,
    bill: { ...money(row + month / 7), timestamp, granularity: 'monthly', currency: 'CNY' },
    usageByUnit: [{ unit: 'GB', curr: row / 7, prev: row / 9, est: 0, attr: [] }],
    priceByUnit: [{ unit: 'GB', curr: 0.123, prev: 0.123, est: 0, attr: [] }],
    runningPeriodByUnit: [{ unit: 'Hour', curr: 720, prev: 744, est: 0, attr: [] }],
    orderList: [{ type: 'PayAsYouGoBill', payment: row / 7, invoice: row / 7, count: 1 }],
  }));
  return { timestamp, granularity: 'monthly', byGroup };
}

/** The quickest of several runs: whatever makes one slower isn't the code's doing. */
function time(work: () => unknown): number {
  let best = Number.POSITIVE_INFINITY;
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

function ratio<Answer>(name: string, answers: readonly Answer[], work: (answers: Answer[]) => unknown) {
  const texts = answers.map(answer => JSON.stringify(answer));
  // The work gets objects fresh from the parser, as it would with a real answer. All its runs
  // share them, so work that changed its input would give the later runs something else to do.
  const parsed = texts.map(text => JSON.parse(text) as Answer);
  // Making the texts stays outside both timings. If the work takes 30 ms and parsing 60 ms, the
  // ratio is 0.5, and at 1 the two are equal.
  const measured = time(() => work(parsed)) / time(() => texts.map(text => JSON.parse(text) as Answer));
  return { name, measured, bar: 1, unit: '× parsing' };
}

export async function rows(): Promise<BenchRow[]> {
  return [
    ratio('Bills: merge 12 months of 200 accounts with 50 groups', MONTHS.map(allAccountsBill), bills =>
      mergePBills(bills, '2024-01-01', 'monthly'),
    ),
    ratio(
      'Bills: aggregate 50,000 usage rows',
      MONTHS.map((month, index) => usageOf(month, index, Math.ceil(50_000 / MONTHS.length))),
      aggregateUsageGroups,
    ),
  ];
}
