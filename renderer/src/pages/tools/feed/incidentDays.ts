import type { StatusCloud, StatusIncident } from '#page/api/ToolsService.ts';

export const DAY = 86_400_000;
export const RECENT_DAYS = 7;

export type DayState = 'outage' | 'degraded' | 'info' | 'none' | 'unknown';

const RANK: Readonly<Record<DayState, number>> = { outage: 3, degraded: 2, info: 1, none: 0, unknown: -1 };
const SEVERITIES: readonly DayState[] = ['outage', 'degraded', 'info'];

export const severityOf = ({ severity }: StatusIncident): DayState | undefined =>
  SEVERITIES.find(known => known === severity);

/** The worse of a state and an incident; one of an unknown kind changes nothing. */
export function worse(state: DayState, incident: StatusIncident): DayState {
  const severity = severityOf(incident);
  return severity && RANK[severity] > RANK[state] ? severity : state;
}

/** Whether an incident began or ended in the last 7 days. What has gone on for longer is forgotten rather than news. */
export function recent({ start, end }: StatusIncident, now: number): boolean {
  const since = now - RECENT_DAYS * DAY;
  return Date.parse(start) >= since || (!!end && Date.parse(end) >= since);
}

/** The worst of each day, oldest first; days begin at midnight UTC. */
export function dayBars({ ok, history, incidents }: StatusCloud, days: number, now: number): DayState[] {
  if (!ok || !history) return Array.from({ length: days }, () => 'unknown');
  const bars: DayState[] = Array.from({ length: days }, () => 'none');
  const firstDay = now - (now % DAY) - (days - 1) * DAY;
  for (const incident of incidents ?? []) {
    const start = Date.parse(incident.start);
    const end = incident.end ? Date.parse(incident.end) : now;
    // A long one would cover what else happened.
    const markedUntil = end - start > RECENT_DAYS * DAY ? start : end;
    for (const [index, state] of bars.entries()) {
      const begin = firstDay + index * DAY;
      if (begin <= markedUntil && begin + DAY > start) bars[index] = worse(state, incident);
    }
  }
  return bars;
}
