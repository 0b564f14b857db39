/*
 * Checks the pure helpers behind the report: reading the engine's change texts, counting days,
 * splitting item names and narrowing filters. Nothing is rendered or fetched.
 */
import { expect, test } from 'vitest';
import { changeDirection, cleanAmount, usageChange } from './changeText.ts';
import { chargeItemIdentity, historyDates, scopedUsageIncludes } from './usageHistoryRequest.ts';

// The third case has an invisible variation selector behind its arrow, which must go along with
// the arrow and not stay in the amount.
test.each([
  { text: '🔺 $1,114.21', direction: 'rise', amount: '$1,114.21', usage: '↑ $1,114.21 GB' },
  { text: '▼ 12', direction: 'fall', amount: '12', usage: '↓ 12 GB' },
  { text: '⬇️ 12', direction: 'fall', amount: '12', usage: '↓ 12 GB' },
  { text: '12', direction: 'none', amount: '12', usage: '12 GB' },
])('"$text" is a change ($direction) of $amount', ({ text, direction, amount, usage }) => {
  expect([changeDirection(text), cleanAmount(text), usageChange(text, 'GB')]).toEqual([direction, amount, usage]);
});

test('the days before an anomaly are counted by the calendar', () => {
  // 2024 is a leap year: February 17 to 29 makes 13 days, and March 1 is the fourteenth. The time
  // of day in the input must not matter.
  const days = historyDates('2024-03-01T08:00:00');
  expect([days.length, days[0], days.at(-1)]).toEqual([14, '2024-02-17', '2024-03-01']);
  expect(historyDates('soon')).toEqual([]);
});

// The last arrow of either kind splits the name, so an earlier one stays in the charge item. The
// fallback serves only names without an arrow.
test.each([
  { name: 'Logs ➜ CloudWatch', is: { chargeItem: 'Logs', service: 'CloudWatch' } },
  { name: 'A ➜ B ↠ C', is: { chargeItem: 'A ➜ B', service: 'C' } },
  { name: ' Logs ', is: { chargeItem: 'Logs', service: 'Fallback' } },
])('"$name" names charge item and service', ({ name, is }) => {
  expect(chargeItemIdentity(name, 'Fallback')).toEqual(is);
});

const service = { key: 'service', values: ['S3'] };
const team = { key: 'team', values: ['web'] };

// A group becomes a further dimension, except where it means the whole scope or is the service
// already asked for. A tag group replaces the tag filter, even one that allowed more values.
test.each([
  { groupBy: 'region', groupKey: 'eu', is: { dimensions: [{ key: 'region', values: ['eu'] }, service] } },
  { groupBy: 'region', groupKey: 'All Groups(region)', is: { dimensions: [service] } },
  { groupBy: 'service', groupKey: 'S3', is: { dimensions: [service] } },
  { groupBy: 'tag::team', groupKey: 'web', is: { dimensions: [service], tag: team } },
  {
    groupBy: 'tag::team',
    groupKey: 'web',
    tag: { key: 'team', values: ['a', 'web'] },
    is: { dimensions: [service], tag: team },
  },
])('usage is asked for within "$groupKey" of $groupBy', ({ groupBy, groupKey, tag, is }) => {
  // `tag` is left out altogether where a case has none, as in a view without a tag filter.
  const billIncludes = { dimensions: [], ...(tag && { tag }) };
  expect(scopedUsageIncludes({ billIncludes, groupBy, groupKey }, 'S3')).toEqual(is);
});
