/*
 * Answers how the sample clouds are doing: current incidents, a yes or no for each day, and the
 * events of each service. Nothing is stored; events are drawn per provider, service and day from
 * seeded generators when asked for. The daily summary and the service list both go through
 * `servicesUntil`, so they rest on the same drawn events.
 */
import { z } from 'zod';
import { addDays, listDays } from '../days.ts';
import { route, type Route } from '../router.ts';
import { SAMPLE_CLOUDS, SAMPLE_INCIDENTS, SAMPLE_SERVICES, toldIncident } from '../sample/incidents.ts';
import { randomFrom } from '../sample/random.ts';

const DAYS = 90;
const MINUTE = 60_000;
const COLLECTED_EVERY = 30 * MINUTE;
/** The incident that goes on began before the engine did. */
const started = Date.now();
/**
 * Fixed when the module loads, so the start of the incident doesn't move from one request to the
 * next.
 */
const since = started - 100 * MINUTE;

const service = z.object({ provider: z.string(), date: z.iso.date() });

/** What a provider's status page said of one of its services on a day, in the providers' own mix of markdown and HTML. */
function eventOf(provider: string, code: string, name: string, date: string): string {
  const random = randomFrom(`status ${provider} ${code} ${date}`);
  // Some days are bad ones: then several services suffer together.
  const badDay = randomFrom(`status ${provider} ${date}`)() < 0.03;
  // The bad-day draw leaves the service out of its seed, so all services of a provider share it. A
  // draw of 0.2 gives an event on a bad day, where the limit is 0.3, and none on other days.
  if (random() >= (badDay ? 0.3 : 0.001)) return '';
  const minutes = 12 + Math.floor(random() * 150);
  return [
    `### ${name}: increased error rates`,
    `<p>Between <b>06:10</b> and the end of the event some calls of <code>${code}</code> failed.</p>`,
    `| Event | |\n| --- | --- |\n| Date | ${date} |\n| Duration | ${minutes} min |`,
    'Calls can be repeated safely. All data is complete.',
  ].join('\n\n');
}

/**
 * The provider comes from the query. Without the check for own keys, a name such as `constructor`
 * would find an inherited member; unknown providers get an empty list.
 */
const servicesOf = (provider: string) => (Object.hasOwn(SAMPLE_SERVICES, provider) ? SAMPLE_SERVICES[provider]! : []);

function servicesUntil(provider: string, lastDay: string) {
  // The first day lies 89 days back, which makes 90 with the last one counted in.
  const days = listDays(addDays(lastDay, 1 - DAYS), lastDay);
  return servicesOf(provider).map(([serviceName, serviceCode]) => ({
    serviceName,
    serviceCode,
    byDate: days.map(date => ({ date, eventMarkdown: eventOf(provider, serviceCode, serviceName, date) })),
  }));
}

/** How the public clouds are doing. */
export const cloudStatus: Route[] = [
  route('GET', '/v1/qan/status/web', { query: z.object({ lang: z.string().optional() }) }, ({ engine, query }) => {
    const incidents = SAMPLE_INCIDENTS.map((incident, index) => ({
      cloud: incident.cloud,
      told: toldIncident(incident, index, engine.today(), since, query.lang === 'zh'),
    }));
    // Time since the last full half hour after the start: 70 minutes in, the age is 10 minutes and
    // `updatedAt` stands at minute 60.
    const age = (Date.now() - started) % COLLECTED_EVERY;
    return {
      updatedAt: new Date(Date.now() - age).toISOString(),
      days: DAYS,
      clouds: SAMPLE_CLOUDS.map(cloud => ({
        ...cloud,
        incidents: incidents.filter(({ cloud: id }) => id === cloud.id).map(({ told }) => told),
      })),
    };
  }),

  route('GET', '/v1/qan/status/sum', { query: z.object({ provider: z.string() }) }, ({ engine, query }) => {
    const services = servicesUntil(query.provider, engine.today());
    const days = listDays(addDays(engine.today(), 1 - DAYS), engine.today());
    // Positions can be compared because both lists run over the same days. An unknown provider has
    // no services, so each of its days is without an event.
    const hasEvent = (index: number) => services.some(({ byDate }) => byDate[index]!.eventMarkdown);
    return { summary: { byDate: days.map((date, index) => ({ date, hasEvent: hasEvent(index) })) } };
  }),

  route('GET', '/v1/qan/status/service', { query: service }, ({ query }) => ({
    byService: servicesUntil(query.provider, query.date),
  })),
];
