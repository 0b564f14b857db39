import type { z } from 'zod';
import type { Engine } from './engine.ts';
import type { User } from './users.ts';

/** A refusal that the client shows to its user. */
export class EngineError extends Error {
  readonly status: number;
  readonly code: number;
  readonly details: Record<string, unknown> | undefined;

  constructor(
    message: string,
    answer: { status?: number; code?: number; details?: Record<string, unknown>; cause?: unknown } = {},
  ) {
    super(message, { cause: answer.cause });
    this.name = 'EngineError';
    this.status = answer.status ?? 200;
    this.code = answer.code ?? this.status;
    this.details = answer.details;
  }
}

export const invalid = (message: string, cause?: unknown) => new EngineError(message, { status: 400, cause });
export const forbidden = (message = 'You have no access to this') => new EngineError(message, { status: 403 });
export const notFound = (what: string) => new EngineError(`${what} not found`, { status: 404 });
export const conflict = (message: string) => new EngineError(message, { status: 409 });

/** An answer that isn't an envelope: a file, a page, a redirect. */
export class RawAnswer {
  readonly status: number;
  readonly headers: Record<string, string>;
  readonly body: Uint8Array | string;

  constructor(status: number, headers: Record<string, string>, body: Uint8Array | string = '') {
    this.status = status;
    this.headers = headers;
    this.body = body;
  }
}

export function fileAnswer(name: string, type: string, body: Uint8Array | string): RawAnswer {
  const plain = name.replace(/[^\w.-]+/g, '_');
  return new RawAnswer(
    200,
    {
      'content-type': type,
      'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(name)}; filename="${plain}"`,
    },
    body,
  );
}

/** The names in ":name" and ":name?" (which may be empty) of a path. */
type Parameters<Path extends string> = Path extends `${infer Segment}/${infer Rest}`
  ? Parameters<Segment> | Parameters<Rest>
  : Path extends `:${infer Name}?`
    ? Name
    : Path extends `:${infer Name}`
      ? Name
      : never;

export type Call<Name extends string = never, Body = unknown, Query = unknown> = {
  engine: Engine;
  params: Record<Name, string>;
  body: Body;
  query: Query;
  /** Who calls. An open call has nobody. */
  user: User;
  /** The grant through which another user's data is read, if any. */
  accessId: string | undefined;
};

type Options<Body extends z.ZodType, Query extends z.ZodType> = {
  /** Answers without a session. */
  open?: boolean;
  /** Takes the body as it comes, for files. */
  upload?: boolean;
  body?: Body;
  query?: Query;
};

export type Route = {
  method: string;
  path: string;
  open: boolean;
  upload: boolean;
  body: z.ZodType | undefined;
  query: z.ZodType | undefined;
  answer: (call: Call<string>) => unknown;
};

/** Declares a call: what it takes is checked before `answer` sees it, what it returns becomes the envelope's data. */
export function route<Path extends string, Body extends z.ZodType, Query extends z.ZodType>(
  method: 'GET' | 'POST' | 'PUT' | 'DELETE',
  path: Path,
  { open = false, upload = false, body, query }: Options<Body, Query>,
  answer: (call: Call<Parameters<Path>, z.infer<Body>, z.infer<Query>>) => unknown,
): Route {
  return { method, path, open, upload, body, query, answer: answer as Route['answer'] };
}

export type Match = { route: Route; params: Record<string, string> };

/** Finds a path's route; a word in a route wins over a parameter at the same place. */
export function createRouter(routes: readonly Route[]): (method: string, path: string) => Match | undefined {
  const byLength = Map.groupBy(
    routes.map(entry => ({ route: entry, segments: entry.path.split('/') })),
    ({ segments }) => segments.length,
  );
  for (const entries of byLength.values()) {
    entries.sort((one, other) => (shape(one.segments) < shape(other.segments) ? -1 : 1));
  }

  return (method, path) => {
    const segments = path.split('/');
    for (const candidate of byLength.get(segments.length) ?? []) {
      if (candidate.route.method !== method) continue;
      const params = matchSegments(candidate.segments, segments);
      if (params) return { route: candidate.route, params };
    }
    return undefined;
  };
}

const shape = (segments: string[]) => segments.map(segment => (segment.startsWith(':') ? '1' : '0')).join('');

function matchSegments(pattern: string[], segments: string[]): Record<string, string> | undefined {
  const params: Record<string, string> = {};
  for (const [index, expected] of pattern.entries()) {
    const segment = segments[index]!;
    if (!expected.startsWith(':')) {
      if (expected !== segment) return undefined;
      continue;
    }
    if (segment === '' && !expected.endsWith('?')) return undefined;
    try {
      params[expected.slice(1).replace('?', '')] = decodeURIComponent(segment);
    } catch {
      return undefined;
    }
  }
  return params;
}
