// A secret belongs to whom it was typed for. Whoever differs in kind, host, port, user or in the route that leads there
// gets none of it, not even for a test: it must be typed again. Owners are texts that can only be compared.
import { isProxyActive, ROUTE_PORTS } from './workspaceRules.ts';

interface Route {
  kind: keyof typeof ROUTE_PORTS;
  enabled?: boolean | undefined;
  host?: string | undefined;
  port?: number | undefined;
  username?: string | undefined;
}

const same = (name = '') => name.trim().toLowerCase();

/** Of the secrets that a route needs. */
export function routeOwner(route: Route | null | undefined): string {
  if (!route || !isProxyActive(route)) return '';
  const { kind, host, port, username = '' } = route;
  return JSON.stringify([kind, same(host), port || ROUTE_PORTS[kind], username.trim()]);
}

/** Of a database's password. The same address is another machine where another route ends. */
export const databaseOwner = (
  { host, port, user }: { host: string; port: number; user: string },
  route: Route | null | undefined,
): string => JSON.stringify([same(host), port, user.trim(), routeOwner(route)]);

/** Of a key or a token that is sent to a web address, whatever the path. A text that is no address stands for itself. */
export function addressOwner(address = ''): string {
  const { origin = 'null' } = URL.parse(address.trim()) ?? {};
  return origin === 'null' ? same(address) : origin;
}

/** Of an engine's session. */
export const sessionOwner = ({ baseUrl, proxy }: { baseUrl?: string; proxy?: Route | undefined }): string =>
  JSON.stringify([baseUrl?.trim().replace(/\/+$/, ''), routeOwner(proxy)]);

interface ProviderPlace {
  channel: string;
  /** Where it is reached: the user's own address, or the vendor's. */
  address: string | undefined;
  extra?: Readonly<Record<string, string>> | undefined;
}

/** Of a model provider's key. Some vendors have a host for each region or resource. */
export const providerOwner = ({ channel, address, extra = {} }: ProviderPlace): string =>
  channel === 'bedrock' || channel === 'azure'
    ? JSON.stringify([channel, same(extra[channel === 'azure' ? 'resourceName' : 'region'])])
    : addressOwner(address);
