/*
 * Checks the two forms of an amount and the room that calendarRoom derives from them.
 */
import { expect, test } from 'vitest';
import { briefText, calendarRoom, exactText } from './calendarRoom.ts';

// Only cents that are all zeros are cut: 902.12 becomes 902 at three figures, while -9.5 keeps its
// .50.
test.each([
  { amount: 902.12, exact: '$902.12', brief: '$902' },
  { amount: 37_812, exact: '$37.81K', brief: '$37.8K' },
  { amount: -9.5, exact: '-$9.50', brief: '-$9.50' },
  { amount: 5, exact: '$5.00', brief: '$5' },
  { amount: 902.12, forecast: true, exact: '$902', brief: '$902' },
])('$amount reads $exact, or $brief', ({ amount, forecast = false, exact, brief }) => {
  expect([exactText(amount, 'USD', forecast), briefText(amount, 'USD')]).toEqual([exact, brief]);
});

// The smaller amount needs more room because of its cents and its mark.
test('the widest day says how much room there must be', () => {
  const first = { date: '2026-07-01', amount: 6400, forecast: false };
  const marked = { date: '2026-07-14', amount: 902.12, forecast: false, marked: true };
  const [one, both] = [calendarRoom([first], 'USD'), calendarRoom([first, marked], 'USD')];
  expect(both.exact).toBeGreaterThan(one.exact);
  expect(both.brief).toBeLessThan(both.exact);
});
