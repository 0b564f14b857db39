import { lookup } from 'node:dns';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import type { buildConnector } from 'undici';
import { bareHost } from '../engine/transport/sockets.ts';
import { readAtMost } from '../readAtMost.ts';

const MAX_BYTES = 512 * 1024;

/** This machine and the networks around it. */
const near = new BlockList();
for (const [network, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
] as const)
  near.addSubnet(network, prefix);
for (const [network, prefix] of [
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
] as const)
  near.addSubnet(network, prefix, 'ipv6');

const isNear = (address: string) => near.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

/** Finds only addresses in the wide world, however the name is spelt. */
const lookupFar: LookupFunction = (host, options, answer) =>
  lookup(host, { ...options, all: true }, (error, found) => {
    const far = error ? [] : found.filter(({ address }) => !isNear(address));
    const [first] = far;
    if (!first) answer(error ?? new Error(`${host} is no public address`), '');
    else if (options.all) answer(null, far);
    else answer(null, first.address, first.family);
  });

/**
 * Fetches a site's icon, without the cookies of its page; undefined when there is none of a sensible size. Other machines
 * of the user's network, and other services of this one, are none of the page's business: they aren't asked.
 */
export async function toDataUri(url: string, page: string): Promise<string | undefined> {
  const { Agent, buildConnector, fetch } = await import('undici');
  const connect = buildConnector({});
  const connectFar = buildConnector({ lookup: lookupFar });
  const connector: buildConnector.connector = (options, answer) => {
    const host = bareHost(options.hostname);
    if (host === bareHost(URL.parse(page)?.hostname ?? '')) connect(options, answer);
    else if (isIP(host) && isNear(host)) answer(new Error(`${host} is no public address`), null);
    else connectFar(options, answer);
  };
  // Redirects go this way, too.
  const dispatcher = new Agent({ connect: connector });
  try {
    const response = await fetch(url, { dispatcher, signal: AbortSignal.timeout(30_000) });
    if (!response.ok || !response.body) return undefined;
    const content = await readAtMost(MAX_BYTES, response.body);
    if (!content) return undefined;
    const type = response.headers.get('content-type') || 'image/x-icon';
    return `data:${type};base64,${content.toString('base64')}`;
  } catch {
    return undefined;
  } finally {
    void dispatcher.destroy();
  }
}
