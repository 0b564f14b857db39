// The host's end of the bridge: modules hand in what they answer, and push to the page.
import { table } from '#bridge/index.ts';
import {
  channelsOf,
  checkArgs,
  isChannel,
  type Channel,
  type Group,
  type HandlersOf,
  type Message,
  type Push,
  type Request,
} from '#bridge/table.ts';
import type { DesktopShell, ShellPage } from '#shell/index.ts';
import { desktop, mainWindow } from './desktop.ts';
import { failureText } from '#common/failureText.ts';

type PartOf<Handlers> = {
  [Method in keyof Handlers]?: Handlers[Method] extends (...args: never[]) => unknown
    ? Handlers[Method]
    : PartOf<Handlers[Method]>;
};
type Handler = (this: ShellPage, ...args: unknown[]) => unknown;

const handlers = new Map<string, Handler>();

/**
 * Answers a group's channels, or part of them. The arguments have been checked, and the call came from a page of ours.
 * A handler written as a method finds the page that called in `this`.
 */
export function handle<G extends Group>(group: G, answers: PartOf<HandlersOf<G, ShellPage>>): void {
  for (const [method, answer] of Object.entries(answers)) {
    const entry = group[method];
    if (!entry) throw new Error(`The bridge has no method "${method}" here`);
    if (isChannel(entry)) handlers.set(entry.channel, answer as Handler);
    else handle(entry, answer as PartOf<HandlersOf<Group, ShellPage>>);
  }
}

/** Takes every call of the page; from then on `handle` decides who answers. */
export function connectBridge(shell: DesktopShell): void {
  const call = (channel: Request | Message, from: ShellPage, args: unknown[]) => {
    if (!shell.windows().includes(from.window)) throw new Error(`${channel.channel}: refused`);
    const handler = handlers.get(channel.channel);
    if (!handler) throw new Error(`Nothing answers ${channel.channel}`);
    return handler.apply(from, checkArgs(channel, args));
  };
  for (const channel of channelsOf(table)) {
    if (channel.kind === 'request') {
      shell.onRequest(channel.channel, async (from, ...args) => {
        try {
          return await call(channel, from, args);
        } catch (error) {
          throw new Error(failureText(error), { cause: error });
        }
      });
    }
    if (channel.kind !== 'message') continue;
    shell.onMessage(channel.channel, (from, ...args) => {
      try {
        call(channel, from, args);
      } catch (error) {
        // Nobody waits for an answer, so the failure ends here.
        console.warn('[bridge]', error);
      }
    });
  }
}

type Payload<P> = [P] extends [void] ? [] : [payload: P];

/** Pushes to one page; a page that is gone hears nothing. */
export function pushTo<P>(page: ShellPage, channel: Push<P>, ...payload: Payload<P>): void {
  if (page.isDestroyed()) return;
  try {
    page.send(channel.channel, ...payload);
  } catch (error) {
    console.warn(`[bridge] ${channel.channel} did not reach its page:`, error);
  }
}

/** Pushes to the main window's page; without one nobody hears it, then or later. */
export function push<P>(channel: Push<P>, ...payload: Payload<P>): void {
  const window = mainWindow();
  if (window) pushTo(window.page, channel, ...payload);
}

/** Pushes to the page of every window. */
export function pushToAll<P>(channel: Push<P>, ...payload: Payload<P>): void {
  for (const window of desktop().windows()) if (!window.isDestroyed()) pushTo(window.page, channel, ...payload);
}

/** The requests that nothing answers yet. */
export function unanswered(): Channel[] {
  return channelsOf(table).filter(channel => channel.kind !== 'push' && !handlers.has(channel.channel));
}
