/*
 * Checks sync schedules, which are brought into range on the way through, and report schedules,
 * where a part the form can't show becomes null.
 */
import { expect, test } from 'vitest';
import { buildCron, buildCronSpec, parseCron, parseCronSpec } from './cron.ts';

test.each([
  { spec: '', is: '0 0 * * *' },
  { spec: ' 30 8 15 * *', is: '30 8 15 * *' },
  { spec: '*/15 2 * * *', is: '0 2 * * *' },
  { spec: '30 25 40 * *', is: '30 23 31 * *' },
  { spec: '5-10 3 1,15 * *', is: '5 3 1 * *' },
  { spec: '7 * * * *', is: '7 * * * *' },
])('the sync schedule "$spec" is kept as "$is"', ({ spec, is }) => expect(buildCronSpec(parseCronSpec(spec))).toBe(is));

// Six fields lose their first one, and weekday 7 becomes 0. Only the parts named in a row are
// compared.
test.each([
  { text: '0 30 9 * * 1', is: { frequency: 'weekly', time: '09:30', weekday: 1, monthday: null } },
  { text: '0 9 * * 7', is: { frequency: 'weekly', weekday: 0 } },
  // The dialog keeps texts like these two as custom ones: the part it needs is null.
  { text: '0 9 * * 1-5', is: { frequency: 'weekly', weekday: null } },
  { text: '*/5 * * * *', is: { frequency: 'daily', time: null } },
  { text: '0 9 1 1 *', is: { frequency: 'custom' } },
  { text: '0 9 1 * 1', is: { frequency: 'custom' } },
  { text: '0 9 * *', is: { frequency: 'custom', time: null } },
])('the report schedule "$text"', ({ text, is }) => expect(parseCron(text)).toMatchObject(is));

// The time is padded in between: "5 18" is read as "18:05" and written without the zero again.
test.each(['5 18 * * 0', '0 9 12 * *', '30 7 * * *'])('"%s" survives reading and writing', text => {
  expect(buildCron(parseCron(text))).toBe(text);
});
