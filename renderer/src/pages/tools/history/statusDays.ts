import type { ServiceDay, ServiceStatus, StatusDay } from '#page/api/ToolsService.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';

/** How many days count. */
export const WINDOW = 90;

/** The newest days of a list, in their order in time. */
function lastDays<Day extends { date: string }>(days: readonly Day[] | null | undefined): Day[] {
  return (days ?? []).toSorted((one, other) => (one.date < other.date ? -1 : 1)).slice(-WINDOW);
}

export const isDown = ({ eventMarkdown }: ServiceDay): boolean => !!eventMarkdown?.trim();
export const sortedWindow = ({ byDate }: ServiceStatus): ServiceDay[] => lastDays(byDate);

/** The share of days without an event, in percent. */
export const availability = (eventDays: number, days: number): string =>
  ((1 - eventDays / Math.max(1, days)) * 100).toFixed(2);

export function headline(byDate: readonly StatusDay[] | null | undefined) {
  const days = lastDays(byDate);
  const eventDays = days.filter(({ hasEvent }) => hasEvent).length;
  return { eventDays, uptime: availability(eventDays, days.length) };
}

export interface EventDay {
  date: string;
  events: { serviceName: string; eventMarkdown: string }[];
}

const MOST_EVENT_DAYS = 4;

/** The last days on which any service had an event, newest first. */
export function recentEventDays(services: readonly ServiceStatus[]): EventDay[] {
  const byDate = new Map<string, EventDay['events']>();
  for (const service of services) {
    for (const day of sortedWindow(service).filter(isDown)) {
      const events = byDate.get(day.date) ?? [];
      byDate.set(day.date, [...events, { serviceName: service.serviceName, eventMarkdown: day.eventMarkdown! }]);
    }
  }
  return [...byDate]
    .map(([date, events]) => ({ date, events }))
    .toSorted((one, other) => (one.date < other.date ? 1 : -1))
    .slice(0, MOST_EVENT_DAYS);
}

/** The services that a search finds; those with events stand first. */
export function listedServices(services: readonly ServiceStatus[], search: string): ServiceStatus[] {
  const wanted = normalizeSearchQuery(search);
  const names = new Intl.Collator('en');
  const rank = (service: ServiceStatus) => (sortedWindow(service).some(isDown) ? 0 : 1);
  return services
    .filter(({ serviceName, serviceCode }) => `${serviceName} ${serviceCode}`.toLowerCase().includes(wanted))
    .map(service => ({ service, rank: rank(service) }))
    .toSorted(
      (one, other) => one.rank - other.rank || names.compare(one.service.serviceName, other.service.serviceName),
    )
    .map(({ service }) => service);
}
