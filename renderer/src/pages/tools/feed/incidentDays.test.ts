/*
 * Checks how incidents become day bars and which of them count as recent, against a fixed clock.
 * Incidents are given in days before `now`, and `bars` turns the resulting states into a string
 * with the oldest day on the left, so that an expectation reads like the drawn row.
 */
import { expect, test } from 'vitest';
import type { StatusCloud, StatusIncident } from '#page/api/ToolsService.ts';
import { DAY, dayBars, recent } from './incidentDays.ts';

/**
 * Twelve days put 7 March at index 0 and 18 March at index 11. At 10:00, whole days back fall
 * inside a UTC day rather than on its edge.
 */
const now = Date.parse('2026-03-18T10:00:00Z');
const ago = (days: number) => new Date(now - days * DAY).toISOString();
/**
 * Without `to` there is no `end` at all, which means that the incident still goes on.
 */
const incident = (severity: string, from: number, to?: number): StatusIncident => ({
  id: severity,
  title: '',
  severity,
  start: ago(from),
  ...(to !== undefined && { end: ago(to) }),
});

/** One letter a day: outage, degraded, info, none (.), unknown (?). */
function bars(cloud: Partial<StatusCloud>, days = 12): string {
  const full = { id: 'aws', name: 'AWS', group: 'global', ok: true, history: true, ...cloud };
  return dayBars(full, days, now)
    .map(state => ({ outage: 'o', degraded: 'd', info: 'i', none: '.', unknown: '?' })[state])
    .join('');
}

// The outage from 6 to 3 days ago runs from 12 to 15 March, indices 5 to 8. The one begun 10 days
// ago exceeds 7 days, so it marks 8 March alone, index 1.
test.each([
  {
    case: 'the worst of a day counts',
    incidents: [incident('degraded', 0.1, 0), incident('info', 0.2)],
    is: '...........d',
  },
  { case: 'every day that it touches', incidents: [incident('outage', 6, 3)], is: '.....oooo...' },
  { case: 'what lasts over a week marks its first day', incidents: [incident('outage', 10)], is: '.o..........' },
  { case: 'before the first day', incidents: [incident('outage', 13, 12)], is: '............' },
  { case: 'unknown kinds', incidents: [incident('rumour', 1)], is: '............' },
  { case: 'no incidents listed', incidents: null, is: '............' },
])('$case', ({ incidents, is }) => expect(bars({ incidents })).toBe(is));

test('without a history, or an answer, nothing is known of any day', () => {
  const incidents = [incident('outage', 1)];
  expect(bars({ incidents, history: false }, 3)).toBe('???');
  expect(bars({ incidents, ok: false }, 3)).toBe('???');
});

// The limit is 11 March, 10:00: an end 5 days ago lies after it, one 8 days ago before it.
test.each([
  { case: 'ended within the week', one: incident('info', 9, 5), is: true },
  { case: 'ended before', one: incident('info', 9, 8), is: false },
  { case: 'goes on for longer', one: incident('info', 10), is: false },
  { case: 'goes on since yesterday', one: incident('info', 1), is: true },
])('recent: $case', ({ one, is }) => expect(recent(one, now)).toBe(is));
