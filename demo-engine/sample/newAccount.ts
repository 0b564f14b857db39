import type { Fleet } from './accounts.ts';
import { servicesOf } from './services.ts';

const apps = [
  { app: 'storefront', team: 'web-shop', env: 'production' },
  { app: 'analytics', team: 'data', env: 'production' },
  { app: 'storefront', team: 'web-shop', env: 'staging' },
];

/** What runs in an account that a user connects: a little of what its provider sells. */
export function sampleFleets(providerType: string): Fleet[] {
  // Manual entries begin empty.
  if (providerType === 'CustomCloud') return [];
  const services = servicesOf(providerType).filter(({ lines }) => lines.some(({ perDay }) => perDay > 1));
  return services.slice(0, 8).map((service, index) => ({
    service: service.code,
    count: 4 - (index % 3),
    name: `${service.resourceTypeCode.replace(/.*[:_]/, '')}-{n}`,
    ...apps[index % apps.length],
  }));
}
