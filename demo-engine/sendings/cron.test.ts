/*
 * Runs the schedule reader on texts paired with moments that are or aren't due, then on texts it
 * must refuse.
 */
import { expect, test } from 'vitest';
import { readSchedule } from './cron.ts';

// 2026-03-16 is a Monday.
test.each([
  { spec: '30 9 * * 1', at: '2026-03-16T09:30', due: true },
  { spec: '30 9 * * 1', at: '2026-03-17T09:30', due: false },
  { spec: '0 30 9 * * mon-fri', at: '2026-03-20T09:30', due: true },
  { spec: '0 9 * * 7', at: '2026-03-15T09:00', due: true },
  { spec: '*/20 8-10 * * *', at: '2026-03-16T10:40', due: true },
  { spec: '*/20 8-10 * * *', at: '2026-03-16T10:50', due: false },
  { spec: '0 9 1,16 1-11 *', at: '2026-12-16T09:00', due: false },
  // Either of the two days will do.
  { spec: '0 9 1 * 1', at: '2026-03-16T09:00', due: true },
])('"$spec" at $at: $due', ({ spec, at, due }) => expect(readSchedule(spec)(new Date(at))).toBe(due));

// Blanks leave no field and "0 9 * *" only four; "mo" is no name, a step of 0 would never advance,
// and "5-1" runs backwards.
test.each(['', ' ', '0 9 * *', '0 25 * * *', '0 9 * * mo', '*/0 * * * *', '5-1 * * * *', '0 9 * * 1-'])(
  'refuses "%s"',
  spec => expect(() => readSchedule(spec)).toThrow(),
);
