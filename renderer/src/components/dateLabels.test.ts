/*
 * Holds that month and day labels come from formats fixed to UTC, so they stay right when TZ
 * changes after import, while formatDateTime follows the zone of the moment.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { formatDateTime } from '#common/time.ts';
import { dayLabel, monthYearLabel } from './dateLabels.ts';

afterEach(() => vi.unstubAllEnvs());

test('who travels east while the program runs still reads the right month, and times of where he is', () => {
  const read = () => [monthYearLabel(2026, 12, 'en'), dayLabel(2027, 1, 1, 'en'), formatDateTime('2026-12-31T20:00Z')];
  vi.stubEnv('TZ', 'America/New_York');
  expect(read()).toEqual(['Dec 2026', 'Jan 1, 2027', '2026/12/31 15:00:00']);
  vi.stubEnv('TZ', 'Asia/Shanghai');
  expect(read()).toEqual(['Dec 2026', 'Jan 1, 2027', '2027/01/01 04:00:00']);
});
