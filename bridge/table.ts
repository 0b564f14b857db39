// The three kinds of channel between page and host, and the types that both sides derive from a table of them.
import { z } from 'zod';

/** The page asks, the host answers or fails with a text. */
export interface Request<Args extends unknown[] = unknown[], Result = unknown> {
  kind: 'request';
  channel: string;
  args: readonly z.ZodType[];
  /** Never set: they carry the types. */
  $args?: Args;
  $result?: Result;
}

/** A JSON text. One piece alone may end within a word. */
export interface JsonPieces {
  json: string[];
}

/** As a request, but a large answer reaches the page as JSON text, which the page reads itself, a piece at a time. */
export interface LargeRequest<Args extends unknown[] = unknown[], Result = unknown> extends Request<Args, Result> {
  isLarge: true;
}

/** The page tells, nobody answers. */
export interface Message<Args extends unknown[] = unknown[]> {
  kind: 'message';
  channel: string;
  args: readonly z.ZodType[];
  $args?: Args;
}

/** The host tells, every listener of the page hears it. */
export interface Push<Payload = unknown> {
  kind: 'push';
  channel: string;
  $payload?: Payload;
}

export type Channel = Request | Message | Push;
/** A group may hold groups (`agent.sessions.list`). */
export interface Group {
  [method: string]: Channel | Group;
}

type Schemas = readonly [] | readonly [z.ZodType, ...z.ZodType[]];
type ArgsOf<S extends Schemas> = z.infer<z.ZodTuple<S, null>>;

export function request<const S extends Schemas, Result>(
  channel: string,
  args: S,
  _returns: () => Result,
): Request<ArgsOf<S>, Result> {
  return { kind: 'request', channel, args };
}

export function largeRequest<const S extends Schemas, Result extends object>(
  channel: string,
  args: S,
  returns: () => Result,
): LargeRequest<ArgsOf<S>, Result> {
  return { ...request(channel, args, returns), isLarge: true };
}

export function message<const S extends Schemas>(channel: string, args: S): Message<ArgsOf<S>> {
  return { kind: 'message', channel, args };
}

export function push<Payload = void>(channel: string): Push<Payload> {
  return { kind: 'push', channel };
}

/** Names a request's result type: `request('workspace:list', [], returns<Workspace[]>())`. */
export function returns<Result = void>(): () => Result {
  return () => {
    throw new Error('Carries a type only');
  };
}

/** What the page sees of a group: methods that ask or tell, and methods that subscribe and return the way to stop. */
export type BridgeOf<G> = {
  [Method in keyof G]: G[Method] extends LargeRequest<infer Args, infer Result>
    ? (...args: Args) => Promise<Result | JsonPieces>
    : G[Method] extends Request<infer Args, infer Result>
      ? (...args: Args) => Promise<Result>
      : G[Method] extends Message<infer Args>
        ? (...args: Args) => void
        : G[Method] extends Push<infer Payload>
          ? (listener: (payload: Payload) => void) => () => void
          : BridgeOf<G[Method]>;
};

/** What the host owes for a group. A handler that needs the page that asked is a method: its `this` is that page. */
export type HandlersOf<G, Page = unknown> = {
  [Method in keyof G as G[Method] extends Push ? never : Method]: G[Method] extends Request<infer Args, infer Result>
    ? (this: Page, ...args: Args) => Result | Promise<Result>
    : G[Method] extends Message<infer Args>
      ? (this: Page, ...args: Args) => void
      : HandlersOf<G[Method], Page>;
};

export const isChannel = (entry: Channel | Group): entry is Channel => typeof entry.kind === 'string';

/** Every channel of a group and of the groups in it. */
export function channelsOf(group: Group): Channel[] {
  return Object.values(group).flatMap(entry => (isChannel(entry) ? [entry] : channelsOf(entry)));
}

const NO_TEXT = '\0';

/** Checks a call's arguments. A schema with a text of its own refuses with that text alone. */
export function checkArgs(channel: Request | Message, values: readonly unknown[]): unknown[] {
  // An argument left out in the middle arrives as null where calls travel as JSON.
  const given = channel.args.map((schema, index) => {
    const value = values[index];
    return value === null && schema.safeParse(null).data !== null ? undefined : value;
  });
  return channel.args.map((schema, index) => {
    const result = schema.safeParse(given[index], { error: () => NO_TEXT });
    if (result.success) return result.data;
    const issue = result.error.issues[0];
    if (issue && issue.message !== NO_TEXT) throw new Error(issue.message);
    const place = [`argument ${index + 1}`, ...(issue?.path.map(String) ?? [])].join('.');
    throw new Error(`${channel.channel}: ${place} is not valid`);
  });
}
