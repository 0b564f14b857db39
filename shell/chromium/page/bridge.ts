import type { BridgeDescription, BridgeWire } from '#bridge/makeBridge.ts';
import type { FromPage, ToPage } from '../messages.ts';

export interface BridgeOptions {
  binding: string;
  receiver: string;
  /** The one document that gets the bridge. */
  address: string;
  platform: string;
  description: BridgeDescription;
}

/**
 * Runs in every document before its own code and gives the page its `qan`. It is brought there as source text, so it
 * uses nothing from outside itself.
 */
export function installBridge(
  options: BridgeOptions,
  makeBridge: (description: BridgeDescription, wire: BridgeWire) => Record<string, unknown>,
  parseInSteps: (text: string) => Promise<unknown>,
): void {
  const scope = globalThis as unknown as Record<string, unknown>;
  const tell = scope[options.binding] as (text: string) => void;
  delete scope[options.binding];
  if (window.top !== window || location.href.split(/[?#]/)[0] !== options.address) return;

  const send = (message: Omit<FromPage, 'bounds'>) =>
    tell(JSON.stringify({ ...message, bounds: [screenX, screenY, outerWidth, outerHeight] }));
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  const fetchOwn = window.fetch.bind(window);
  let lastId = 0;
  let pushes: Promise<void> | undefined;

  const read = (text: string): ToPage => {
    const lineEnd = text.indexOf('\n');
    if (lineEnd < 0) return JSON.parse(text) as ToPage;
    const { id } = JSON.parse(text.slice(0, lineEnd)) as { id: number };
    try {
      return { id, value: JSON.parse(text.slice(lineEnd + 1)) as unknown };
    } catch (error) {
      return { id, error: String(error) };
    }
  };
  const deliver = (message: ToPage) => {
    if ('channel' in message) {
      for (const listener of listeners.get(message.channel) ?? []) {
        try {
          listener(message.payload);
        } catch (error) {
          reportError(error);
        }
      }
    } else if ('id' in message) {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if ('error' in message) call?.reject(new Error(message.error));
      else call?.resolve(message.value);
    }
  };
  const unpack = async (address: string): Promise<ToPage> => {
    const response = await fetchOwn(address);
    const text = await new Response(response.body!.pipeThrough(new DecompressionStream('gzip'))).text();
    const lineEnd = text.indexOf('\n');
    if (lineEnd < 0) return (await parseInSteps(text)) as ToPage;
    const { id } = JSON.parse(text.slice(0, lineEnd)) as { id: number };
    return { id, value: await parseInSteps(text.slice(lineEnd + 1)) };
  };
  const queue = (step: () => void | Promise<void>) => {
    const done: Promise<void> = (pushes ?? Promise.resolve())
      .then(step)
      .catch(reportError)
      .then(() => {
        if (pushes === done) pushes = undefined;
      });
    pushes = done;
  };
  const receive = (text: string) => {
    const message = read(text);
    if ('parcel' in message) {
      const { parcel, answers: id } = message;
      if (id === undefined) queue(async () => deliver(await unpack(parcel)));
      else {
        const answer = unpack(parcel).catch((error): ToPage => ({ id, error: String(error) }));
        void Promise.all([answer, pushes]).then(([unpacked]) => deliver(unpacked));
      }
    } else if (pushes) queue(() => deliver(message));
    else deliver(message);
  };

  // The host takes this global away before it sends anything.
  Object.defineProperty(window, options.receiver, { value: receive, configurable: true });
  const bridge = makeBridge(options.description, {
    request: (channel, args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        waiting.set(id, { resolve, reject });
        send({ id, channel, args });
      }),
    message: (channel, args) => send({ channel, args }),
    subscribe: (channel, listener) => {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return () => {
        listeners.set(
          channel,
          listeners.get(channel)!.filter(other => other !== listener),
        );
      };
    },
  });
  const freeze = (value: object): object => {
    for (const part of Object.values(value)) if (typeof part === 'object') freeze(part as object);
    return Object.freeze(value);
  };
  Object.defineProperty(window, 'qan', { value: freeze({ platform: options.platform, ...bridge }), enumerable: true });

  window.open = address => {
    if (address) send({ open: new URL(address, document.baseURI).href });
    return null;
  };
  send({ ready: true });
}
