import type { ABill, Amount, BillMoney } from '#common/billRecords.ts';
import { addDays, today } from '#common/period.ts';
import { LONG_NAME } from './sampleData.ts';

/** The same numbers at every start, so that two pictures can be compared. */
export function seededRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
}

const amount = (total: number): Amount => ({ total, onDemand: total, subscription: 0, overridden: false });

export function money(payment: number, previous = payment, estimate = 0): BillMoney {
  const amounts = (factor: number) => ({
    curr: amount(payment * factor),
    prev: amount(previous * factor),
    est: amount(estimate * factor),
  });
  return {
    price: amount(payment * 1.25),
    coupon: amount(0),
    arrears: amount(0),
    invoice: amounts(1.02),
    payment: amounts(1),
    discount: { curr: amount(payment * 0.23), prev: amount(previous * 0.23) },
  };
}

const SERVICES = [
  'Elastic Compute',
  'Relational Database',
  'Object Storage',
  'Content Delivery',
  'Log Service',
  LONG_NAME,
];

/** Days around today: posted ones behind it, expected ones ahead. */
export function sampleDays(before: number, ahead: number, scale = 1): ABill[] {
  const random = seededRandom(before + ahead);
  return Array.from({ length: before + ahead + 1 }, (_, index) => {
    const timestamp = addDays(today(), index - before);
    const expected = index > before;
    const total = (900 + 400 * random() + (index % 9 === 4 ? 2600 : 0)) * scale;
    const bill = (share: number) => (expected ? money(0, 0, total * share) : money(total * share));
    return {
      ...bill(1),
      id: 'account',
      name: 'Shop EU',
      type: 'AlibabaCloud',
      groupBy: 'service',
      granularity: 'daily',
      timestamp,
      currency: 'USD',
      noData: expected,
      groups: SERVICES.map((key, place) => ({
        ...bill([0.4, 0.22, 0.15, 0.12, 0.08, 0.03][place]!),
        groupKey: { key, desc: '' },
      })),
    };
  });
}
