/*
 * Builds whole bill records for tests, most of them with `fields` spread last so that a test can
 * replace any part. An account's bill adds up the current payments of its groups, and a bill of
 * all accounts those of its account bills. Cost centres, their accounts and usage rows take their
 * payment as given.
 */
import type { ABill, Amount, BillGroup, BillMoney, PBill, UBill, UBillAccount, UsageGroup } from './billRecords.ts';

// Bills for tests: every amount follows from one number, so that a field that was forgotten shows.

export const amount = (total: number): Amount => ({
  total,
  onDemand: total * 0.75,
  subscription: total * 0.25,
  overridden: false,
});

/**
 * The number given is the current payment. For 100, the price is 200, the coupon 50, the current
 * invoice 150 and the previous payment 50.
 */
export const money = (payment: number): BillMoney => ({
  price: amount(payment * 2),
  coupon: amount(payment / 2),
  arrears: amount(payment / 4),
  invoice: { curr: amount(payment * 1.5), prev: amount(payment), est: amount(payment * 3) },
  payment: { curr: amount(payment), prev: amount(payment / 2) },
  discount: { curr: amount(payment / 8), prev: amount(payment / 8) },
});

export const group = (key: string, payment: number, fields: Partial<BillGroup> = {}): BillGroup => ({
  ...money(payment),
  groupKey: { key, desc: '' },
  resourceCount: 1,
  ...fields,
});

/**
 * The length tells the two apart: "2024-05" has 7 characters and is monthly, "2024-05-01" has 10
 * and is daily.
 */
const period = (timestamp: string) =>
  ({ timestamp, granularity: timestamp.length > 7 ? 'daily' : 'monthly', currency: 'CNY' }) as const;

/**
 * The sum is taken from `groups` alone, 0 for an empty list; groups replaced through `fields`
 * don't change it.
 */
export const abill = (timestamp: string, groups: BillGroup[], fields: Partial<ABill> = {}): ABill => ({
  ...money(groups.reduce((sum, { payment }) => sum + payment.curr.total, 0)),
  ...period(timestamp),
  id: 'a1',
  name: 'Shop',
  type: 'AWS',
  groupBy: 'service',
  groups,
  ...fields,
});

export const pbill = (timestamp: string, vIzoze: ABill[], fields: Partial<PBill> = {}): PBill => ({
  ...money(vIzoze.reduce((sum, { payment }) => sum + payment.curr.total, 0)),
  ...period(timestamp),
  vIzoze,
  ...fields,
});

export const uaccount = (accountId: string, payment: number, fields: Partial<UBillAccount> = {}): UBillAccount => ({
  ...money(payment),
  accountId,
  accountName: accountId,
  accountType: 'AWS',
  ...fields,
});

/**
 * The full name puts the unit right below the root "/".
 */
export const ubill = (timestamp: string, id: string, payment: number, fields: Partial<UBill> = {}): UBill => ({
  ...money(payment),
  ...period(timestamp),
  id,
  shortName: id,
  fullName: `/${id}`,
  ...fields,
});

/**
 * The bill is monthly, for 2024-01, unless `fields` brings another.
 */
export const usage = (uniqKey: string, payment: number, fields: Partial<UsageGroup> = {}): UsageGroup => ({
  uniqKey,
  bill: { ...money(payment), ...period('2024-01') },
  usageByUnit: [{ unit: 'GB', curr: payment, prev: 0, est: 0 }],
  priceByUnit: [{ unit: 'GB', curr: 0.5, prev: 0, est: 0 }],
  runningPeriodByUnit: null,
  orderList: [{ type: 'PayAsYouGoBill', payment, invoice: payment, count: 1 }],
  ...fields,
});
