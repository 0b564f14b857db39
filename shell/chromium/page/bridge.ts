/*
 * Connects the page's `qan` object to the host over a pair of globals: the binding carries JSON
 * out, the receiver takes JSON in. A request waits in `waiting` under its number until an answer
 * with that number settles it, while pushes go to the listeners of their channel. Text too large
 * for a message is only announced there and read through `takeText`. Whatever comes in behind a
 * large push lines up in `pushes`, so that the page sees things in the order they were sent.
 */
import type { BridgeDescription, BridgeWire } from '#bridge/makeBridge.ts';
import type { FromPage, ToPage } from '../messages.ts';
import type { receiveLargeTexts } from './largeTexts.ts';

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
  receiveTexts: typeof receiveLargeTexts,
): void {
  const scope = globalThis as unknown as Record<string, unknown>;
  const tell = scope[options.binding] as (text: string) => void;
  // Taken away before the check below, so a frame or a document at another address loses the
  // binding too.
  delete scope[options.binding];
  if (window.top !== window || location.href.split(/[?#]/)[0] !== options.address) return;

  const send = (message: Omit<FromPage, 'bounds'>) =>
    tell(JSON.stringify({ ...message, bounds: [screenX, screenY, outerWidth, outerHeight] }));
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  // Bound here, so a page that later replaces `window.fetch` doesn't change how large texts are
  // read.
  const takeText = receiveTexts(window.fetch.bind(window));
  let lastId = 0;
  // Undefined while nothing is queued; small messages are then delivered at once.
  let pushes: Promise<void> | undefined;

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
      // Forgotten before it is settled, so a second answer with the same number does nothing.
      waiting.delete(message.id);
      if ('error' in message) call?.reject(new Error(message.error));
      else call?.resolve(message.value);
    }
  };
  const queue = (step: () => void | Promise<void>) => {
    // A failed step is reported and the next still runs. Only the last step in line clears
    // `pushes`; an earlier one finds a newer promise there.
    const done: Promise<void> = (pushes ?? Promise.resolve())
      .then(step)
      .catch(reportError)
      .then(() => {
        if (pushes === done) pushes = undefined;
      });
    pushes = done;
  };
  const answer = (id: number, message: Promise<ToPage>) => {
    const settled = message.catch((error): ToPage => ({ id, error: String(error) }));
    // Waits for the pushes queued up to now, but later pushes don't wait for this answer. A text
    // that fails to arrive rejects its request instead of leaving it open.
    void Promise.all([settled, pushes]).then(([whole]) => deliver(whole));
  };
  const receive = (text: string) => {
    const message = JSON.parse(text) as ToPage;
    if ('text' in message) {
      // Asked for right away, even if its delivery has to queue.
      const text = takeText(message.text, message.path);
      if ('answersWithText' in message) {
        const id = message.answersWithText;
        answer(
          id,
          text.then(json => ({ id, value: { json } })),
        );
      } else {
        const whole = text.then(pieces => JSON.parse(pieces.join('')) as ToPage);
        if (message.answers !== undefined) answer(message.answers, whole);
        else queue(async () => deliver(await whole));
      }
    } else if (pushes) queue(() => deliver(message));
    else deliver(message);
  };

  // The host takes this global away once it has reached the page.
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
      // Makes a new array rather than changing the old one, so a listener that unsubscribes during
      // a delivery doesn't shift the loop in `deliver`.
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
  // Not writable or configurable, so page code can't replace it.
  Object.defineProperty(window, 'qan', { value: freeze({ platform: options.platform, ...bridge }), enumerable: true });

  window.open = address => {
    if (address) send({ open: new URL(address, document.baseURI).href });
    return null;
  };
  send({ ready: true });
  // That may get lost while the browser moves the page to its process, and a page may have nothing else to say.
  addEventListener('load', () => send({}));
}
