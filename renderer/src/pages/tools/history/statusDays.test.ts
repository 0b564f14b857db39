/*
 * Checks the figures of the headline, the choice of the latest event days and the order of the
 * service list. Days are built from fixed dates, and a blank event text stands for a day without
 * an event.
 */
import { expect, test } from 'vitest';
import { addDays } from '#common/period.ts';
import { headline, listedServices, recentEventDays } from './statusDays.ts';

const dates = (count: number) => Array.from({ length: count }, (_, index) => addDays('2026-01-01', index));
/** A service whose days each carry the given text; the newest stands first. */
const service = (serviceName: string, ...events: string[]) => ({
  serviceName,
  serviceCode: `code-${serviceName.toLowerCase()}`,
  byDate: events.map((eventMarkdown, index) => ({ date: addDays('2026-01-09', -index), eventMarkdown })),
});

test.each([
  {
    case: 'only older days had events',
    days: 120,
    // Exactly the 30 oldest of 120 days, which the window of 90 cuts off.
    down: (index: number) => index < 30,
    eventDays: 0,
    uptime: '100.00',
  },
  { case: 'two of 90', days: 90, down: (index: number) => index < 2, eventDays: 2, uptime: '97.78' },
  { case: 'no days at all', days: 0, down: () => true, eventDays: 0, uptime: '100.00' },
])('headline: $case', ({ days, down, eventDays, uptime }) => {
  const byDate = dates(days).map((date, index) => ({ date, hasEvent: down(index) }));
  // Reversed, so that `headline` has to sort: cutting the list as it comes would keep the oldest
  // 90 days and count 30 with events.
  expect(headline(byDate.toReversed())).toEqual({ eventDays, uptime });
});

test('the four newest event days, each with all services that it touched', () => {
  // Texts run back from 9 January: `b` and `f` meet on the 7th, and `e` on the 4th is a fifth
  // event day and drops out. The lone space of Mail adds nothing to the 9th.
  const days = recentEventDays([service('Disks', 'a', '', 'b', 'c', 'd', 'e'), service('Mail', ' ', '', 'f')]);
  expect(days.map(({ date, events }) => [date, events.map(({ eventMarkdown }) => eventMarkdown).join()])).toEqual([
    ['2026-01-09', 'a'],
    ['2026-01-07', 'b,f'],
    ['2026-01-06', 'c'],
    ['2026-01-05', 'd'],
  ]);
});

test('services with events come first; a search looks at names and codes', () => {
  const services = [service('Zeta', 'x'), service('Beta', ' '), service('Alpha', '', 'x')];
  const names = (search: string) => listedServices(services, search).map(({ serviceName }) => serviceName);
  // Alpha's event lies a day back and still counts; by name alone Beta would stand second.
  expect(names(' ')).toEqual(['Alpha', 'Zeta', 'Beta']);
  // Found by its code, despite the capitals and the spaces around it.
  expect(names(' CODE-z ')).toEqual(['Zeta']);
  expect(names('cdn')).toEqual([]);
});
