import type { TFunction } from 'i18next';
import { expect, test } from 'vitest';
import { ageText, durationText } from './incidentTimes.ts';

/**
 * Filtering on `undefined` keeps a 0, as in `durMin 0`, yet leaves `justNow` without a trailing
 * space.
 */
const t = ((key: string, values?: { n: number }) =>
  [key.replace('cloudHealthWeb.', ''), values?.n]
    .filter(part => part !== undefined)
    .join(' ')) as unknown as TFunction<'bills'>;

const start = '2026-03-01T00:00:00Z';
const after = (minutes: number) => Date.parse(start) + minutes * 60_000;

// The two differ on purpose: 89 minutes last 1.5 hours but are 1 hour old, and from 2880 minutes
// on the duration counts days while the age stays in hours.
test.each([
  { minutes: -5, duration: 'durMin 0', age: 'justNow' },
  { minutes: 1 / 3, duration: 'durMin 0', age: 'justNow' },
  { minutes: 0.5, duration: 'durMin 1', age: 'minAgo 1' },
  { minutes: 59, duration: 'durMin 59', age: 'minAgo 59' },
  { minutes: 60, duration: 'durHour 1', age: 'hourAgo 1' },
  { minutes: 89, duration: 'durHour 1.5', age: 'hourAgo 1' },
  { minutes: 90, duration: 'durHour 1.5', age: 'hourAgo 2' },
  { minutes: 2879, duration: 'durHour 48', age: 'hourAgo 48' },
  { minutes: 2880, duration: 'durDay 2', age: 'hourAgo 48' },
  { minutes: 3600, duration: 'durDay 3', age: 'hourAgo 60' },
])('$minutes minutes', ({ minutes, duration, age }) => {
  expect(durationText(start, new Date(after(minutes)).toISOString(), t)).toBe(duration);
  expect(ageText(start, after(minutes), t)).toBe(age);
});
