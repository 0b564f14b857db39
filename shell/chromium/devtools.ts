import type { Readable, Writable } from 'node:stream';
import type { Off } from '../index.ts';

type Params = Record<string, unknown>;
type Listener = (params: never) => void;

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: Params;
  result?: unknown;
  error?: { message: string };
}

/** The browser's debugging protocol over a pair of pipes: texts of JSON, each ended by a zero byte. */
export class DevTools {
  /** The browser itself, as opposed to one of its pages. */
  readonly root: DevToolsSession = new DevToolsSession(this, undefined);
  readonly #output: Writable;
  readonly #calls = new Map<number, { method: string; resolve(result: unknown): void; reject(error: Error): void }>();
  readonly #sessions = new Map<string | undefined, DevToolsSession>([[undefined, this.root]]);
  #lastId = 0;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    let parts: Buffer[] = [];
    input.on('data', (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        parts.push(chunk.subarray(start, end));
        this.#receive(JSON.parse(Buffer.concat(parts).toString()) as Message);
        parts = [];
        start = end + 1;
      }
      if (start < chunk.length) parts.push(chunk.subarray(start));
    });
    // Either end breaks when the browser is gone; what that means is decided where its process ends.
    output.on('error', () => this.close());
    input.on('error', () => this.close());
    input.on('close', () => this.close());
  }

  session(id: string): DevToolsSession {
    let session = this.#sessions.get(id);
    if (!session) this.#sessions.set(id, (session = new DevToolsSession(this, id)));
    return session;
  }

  send(method: string, params: Params, sessionId?: string): Promise<unknown> {
    if (this.#closed) return Promise.reject(new BrowserGone(method));
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#calls.set(id, { method, resolve, reject });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  close(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const call of this.#calls.values()) call.reject(new BrowserGone(call.method));
    this.#calls.clear();
    this.#output.destroy();
  }

  #receive(message: Message): void {
    if (message.id === undefined) {
      if (message.method === 'Target.detachedFromTarget') this.#forget(message.params!['sessionId'] as string);
      this.#sessions.get(message.sessionId)?.emit(message.method!, message.params!);
      return;
    }
    const call = this.#calls.get(message.id);
    this.#calls.delete(message.id);
    if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
    else call?.resolve(message.result);
  }

  #forget(sessionId: string): void {
    const session = this.#sessions.get(sessionId);
    this.#sessions.delete(sessionId);
    session?.emit('detached', {});
  }
}

/** What that means is decided where the browser's process ends. */
export class BrowserGone extends Error {
  constructor(method: string) {
    super(`${method}: the browser is gone`);
  }
}

/** The conversation with one target. `detached` is told when it has ended. */
export class DevToolsSession {
  readonly #devtools: DevTools;
  readonly #id: string | undefined;
  readonly #listeners = new Map<string, Set<Listener>>();

  constructor(devtools: DevTools, id: string | undefined) {
    this.#devtools = devtools;
    this.#id = id;
  }

  send<Result = void>(method: string, params: Params = {}): Promise<Result> {
    return this.#devtools.send(method, params, this.#id) as Promise<Result>;
  }

  /** Sends what may come too late: a target that is going away needs it no more. */
  tell(method: string, params: Params = {}): void {
    this.send(method, params).catch(() => {});
  }

  on<EventParams>(method: string, listener: (params: EventParams) => void): Off {
    let listeners = this.#listeners.get(method);
    if (!listeners) this.#listeners.set(method, (listeners = new Set()));
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  emit(method: string, params: Params): void {
    for (const listener of this.#listeners.get(method) ?? []) listener(params as never);
  }

  /** Runs an expression in the target's page and answers its value, awaited. Fails with what the page threw. */
  async evaluate<Value = unknown>(
    expression: string,
    options: { contextId?: number; userGesture?: boolean } = {},
  ): Promise<Value> {
    const { result, exceptionDetails } = await this.send<{
      result: { value: Value };
      exceptionDetails?: { text: string; exception?: { description?: string; value?: unknown } };
    }>('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true, ...options });
    if (exceptionDetails) {
      const { text, exception } = exceptionDetails;
      throw new Error(exception?.description ?? (exception ? String(exception.value) : text));
    }
    return result.value;
  }
}
