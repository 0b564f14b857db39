import { isChannel, type Channel, type Group } from './table.ts';

/** The table as plain data: what the page's side of the bridge needs to know of it. */
export interface BridgeDescription {
  [method: string]: { kind: Channel['kind']; channel: string } | BridgeDescription;
}

export function describe(group: Group): BridgeDescription {
  return Object.fromEntries(
    Object.entries(group).map(([method, entry]) => [
      method,
      isChannel(entry) ? { kind: entry.kind, channel: entry.channel } : describe(entry),
    ]),
  );
}

/** How a shell carries calls between page and host. */
export interface BridgeWire {
  request(channel: string, args: unknown[]): Promise<unknown>;
  message(channel: string, args: unknown[]): void;
  /** Calls the listener with every push of the channel until the returned function is called. */
  subscribe(channel: string, listener: (payload: unknown) => void): () => void;
}

/**
 * Builds the object that the page sees. It runs in the page's process, where a shell may bring it as source text
 * (`makeBridge.toString()`), so it uses nothing from outside itself.
 */
export function makeBridge(description: BridgeDescription, wire: BridgeWire): Record<string, unknown> {
  const bridge: Record<string, unknown> = {};
  for (const method of Object.keys(description)) {
    const entry = description[method] as BridgeDescription & { kind: unknown; channel: string };
    const channel = entry.channel;
    if (entry.kind === 'request') bridge[method] = (...args: unknown[]) => wire.request(channel, args);
    else if (entry.kind === 'message') bridge[method] = (...args: unknown[]) => wire.message(channel, args);
    else if (entry.kind === 'push') {
      bridge[method] = (listener: (payload: unknown) => void) => {
        // A function of its own for each subscription, so that one listener registered twice is two.
        return wire.subscribe(channel, payload => listener(payload));
      };
    } else bridge[method] = makeBridge(entry, wire);
  }
  return bridge;
}
