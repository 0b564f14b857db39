/*
 * Checks that currentPeriodOf judges the day at the offset written in a period's bounds.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Engine } from '../engine.ts';
import type { BudgetRecord } from '../records.ts';
import { currentPeriodOf } from './budgetAlerts.ts';

afterEach(() => void vi.useRealTimers());

const month = (startDate: string, endDate: string, zone: string) => ({
  startDate: `${startDate}T00:00:00${zone}`,
  endDate: `${endDate}T00:00:00${zone}`,
});

// 16:30 UTC is already 00:30 on 1 January at +08:00, while 03:00 UTC is still 22:00 on 31 December
// at -05:00.
test.each([
  { now: '2026-12-31T16:30:00Z', zone: '+08:00', is: '2027-01' },
  { now: '2027-01-01T03:00:00Z', zone: '-05:00', is: '2026-12' },
  { now: '2026-12-31T23:59:00Z', zone: '+00:00', is: '2026-12' },
  { now: '2027-01-01T00:00:00Z', zone: '', is: '2027-01' },
])('at $now a month that was written at "$zone" is $is, wherever the engine stands', ({ now, zone, is }) => {
  vi.useFakeTimers({ now: new Date(now) });
  const budgetPeriods = [month('2026-12-01', '2026-12-31', zone), month('2027-01-01', '2027-01-31', zone)];
  // today() decides where the bounds have no offset; a settings.today would override the offsets.
  const engine = { settings: {}, today: () => now.slice(0, 10) } as Engine;
  expect(currentPeriodOf({ budgetPeriods } as BudgetRecord, engine)?.startDate).toContain(is);
});
