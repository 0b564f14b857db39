/*
 * Pins what `readAmounts` changes in an answer of the engine. It works in place and returns
 * nothing, so each test builds a plain object, passes it once and then checks that same object.
 * Covered are texts that become numbers, and the defaults for what was left out, which depend on
 * the name a record stands under.
 */
import { expect, test } from 'vitest';
import { readAmounts } from './readAmounts.ts';

test('amounts that come as texts are numbers, and posted ones that are left out are 0', () => {
  const bill = {
    payment: { curr: { total: '12.50', onDemand: 12.5 }, prev: {}, est: {} },
    anomaly: { payment: { subscription: { range: { curr: '3' } } } },
    coupon: null,
    usageByUnit: [{ unit: 'GB', curr: 3 }],
  };
  // `est` stays empty under `payment`, since nothing is known of what to expect, while the `est`
  // of a unit in `usageByUnit` is a quantity and becomes 0.
  readAmounts(bill);
  expect(bill).toEqual({
    payment: {
      curr: { total: 12.5, onDemand: 12.5, subscription: 0 },
      prev: { total: 0, onDemand: 0, subscription: 0 },
      est: {},
    },
    anomaly: {
      payment: {
        subscription: {
          range: { isAnomaly: false, skipped: false, curr: 3, prev: 0, expected: 0, upper: 0, lower: 0 },
        },
      },
    },
    coupon: null,
    usageByUnit: [{ unit: 'GB', curr: 3, prev: 0, est: 0 }],
  });
});

test('what is left out of the records around a bill counts as nothing', () => {
  const answer = {
    clusters: [{ idle: {} }],
    servers: [{ metrics: { cpu: { available: true }, out: { available: true, avg: 4 } } }],
    usageList: [{ orderList: [{ type: 'Refund', payment: -2 }], coverageParts: [{ month: '2024-01', price: 3 }] }],
    tagCoverage: { paymentTotal: 10, resourceCountTotal: 2 },
  };
  readAmounts(answer);
  // A figure is filled just where its average is missing: `cpu` gets all four numbers, while `out`
  // keeps its 4 and gains no `p95`, `max` or `sum`.
  expect(answer).toEqual({
    clusters: [{ idle: { total: 0, onDemand: 0, subscription: 0 } }],
    servers: [
      { metrics: { cpu: { available: true, avg: 0, p95: 0, max: 0, sum: 0 }, out: { available: true, avg: 4 } } },
    ],
    usageList: [
      {
        orderList: [{ type: 'Refund', payment: -2, invoice: 0, count: 0 }],
        coverageParts: [{ month: '2024-01', coverage: 0, payment: 0, invoice: 0, coupon: 0, price: 3 }],
      },
    ],
    tagCoverage: { paymentForTag: 0, paymentTotal: 10, resourceCountCovered: 0, resourceCountTotal: 2 },
  });
});

test('a group whose key is left out has an empty one', () => {
  const flows = { sankey: { data: [{ label: 'Shop' }], links: [{ source: 'Shop', value: 3 }] } };
  // The spread copies the reference to `sankey`, not its content, so filling `bill` shows in
  // `flows` too.
  const bill = { groups: [{ groupKey: {} }, { groupKey: { key: 'eu' } }, { groupKey: null }], ...flows };
  readAmounts(bill);
  expect(flows.sankey).toEqual({
    data: [{ name: '', label: 'Shop' }],
    links: [{ source: 'Shop', target: '', value: 3 }],
  });
  expect(bill.groups.map(({ groupKey }) => groupKey)).toEqual([{ key: '', desc: '' }, { key: 'eu', desc: '' }, null]);
});

test('a filter for any value has an empty list of them', () => {
  // `tags` is a single filter here and `dimensions` a list; both forms must work, and the null
  // must survive.
  const attributes = { dimensions: [{ key: 'region', values: ['eu'] }], tags: { key: 'team' }, tag: null };
  readAmounts({ budget: { attributes } });
  expect(attributes).toEqual({ ...attributes, tags: { key: 'team', values: [] } });
});

test('of what is expected the part that is left out beside the other is 0', () => {
  const bill = { payment: { est: { total: 5, onDemand: 5 } }, invoice: { est: { total: 5 } } };
  readAmounts(bill);
  // With a total of 5 alone, nobody can tell how it splits, so no part is made up.
  expect(bill).toEqual({
    payment: { est: { total: 5, onDemand: 5, subscription: 0 } },
    invoice: { est: { total: 5 } },
  });
});
