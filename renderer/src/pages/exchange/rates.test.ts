import { expect, test } from 'vitest';
import type { DatedRates, ExchangeRateEntry } from '#page/api/ExchangeService.ts';
import { changeText, effectiveRate, windowOf } from './rates.ts';

const rate = (value: number, userRate = 0): ExchangeRateEntry => ({
  currencyCode: 'EUR',
  rate: value,
  userRate,
  overridden: userRate > 0,
});
const lists = Array.from({ length: 7 }, (_, index): DatedRates => ({ date: `2026-0${index + 1}`, isOld: index < 6 }));
const dates = (months: DatedRates[]) => months.map(({ date }) => date.slice(-1)).join('');

test('the window moves back only as far as there are months', () => {
  const latest = windowOf(lists, 6, 0);
  expect([dates(latest.shown), latest.previous?.date, latest.maxOffset]).toEqual(['234567', '2026-06', 1]);
  const earlier = windowOf(lists, 6, 6);
  expect([dates(earlier.shown), earlier.previous?.date, earlier.offset]).toEqual(['123456', '2026-05', 1]);
  expect(dates(windowOf(lists, 3, 6).shown)).toBe('123');
  expect(windowOf([], 6, 0)).toMatchObject({ shown: [], previous: undefined, maxOffset: 0 });
  expect(windowOf(lists.slice(0, 1), 6, 0).previous).toBeUndefined();
});

test('changes follow the rates in force', () => {
  expect(effectiveRate(rate(0.9, 0.8))).toBe(0.8);
  expect(changeText(rate(0.9, 0.99), rate(0.9))).toBe('+10.00%');
  expect(changeText(rate(0.9), rate(1))).toBe('-10.00%');
  expect(changeText(rate(0.999_999), rate(1))).toBe('0.00%');
  expect(changeText(rate(1), undefined)).toBe('—');
});
