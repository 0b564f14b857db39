import type { ChildProcessWithoutNullStreams } from 'node:child_process';

export type JsonRecord = Record<string, unknown>;

interface Answer {
  id?: unknown;
  result?: unknown;
  error?: { code?: unknown; message?: unknown };
}
interface ServerHandlers {
  onNotification: (method: string, params: JsonRecord) => void;
  onRequest: (id: unknown, method: string, params: JsonRecord) => void;
}

const parse = (line: string): (Answer & { method?: unknown; params?: JsonRecord }) | null => {
  try {
    const message: unknown = JSON.parse(line);
    return typeof message === 'object' ? message : null;
  } catch {
    return null;
  }
};

/** Talks with Codex: a line of JSON for each message, both sides asking and telling. */
export class AppServerClient {
  readonly #child: ChildProcessWithoutNullStreams;
  readonly #handlers: ServerHandlers;
  readonly #pending = new Map<unknown, (answer: Answer) => void>();
  #nextId = 0;
  #rest = '';

  constructor(child: ChildProcessWithoutNullStreams, handlers: ServerHandlers) {
    this.#child = child;
    this.#handlers = handlers;
    // A late message to a process that is gone disturbs nobody.
    child.stdin.on('error', () => {});
    child.stdout.setEncoding('utf8').on('data', (text: string) => this.#read(text));
  }

  /** Answers the whole message. It fails with what Codex says, or when the process is gone. */
  request(method: string, params: JsonRecord): Promise<Answer> {
    const id = this.#nextId++;
    return new Promise((resolve, reject) => {
      this.#pending.set(id, answer => {
        if (!answer.error) return resolve(answer);
        const { code, message } = answer.error;
        const said = typeof message === 'string' && message;
        reject(new Error(said || `codex ${method} failed (code ${typeof code === 'number' ? code : '?'})`));
      });
      this.#send({ id, method, params });
    });
  }

  notify(method: string, params: JsonRecord): void {
    this.#send({ method, params });
  }

  respond(id: unknown, result: JsonRecord): void {
    this.#send({ id, result });
  }

  respondError(id: unknown, message: string): void {
    this.#send({ id, error: { code: -32601, message } });
  }

  rejectAllPending(reason: string): void {
    const waiting = [...this.#pending.values()];
    this.#pending.clear();
    for (const settle of waiting) settle({ error: { code: -1, message: reason } });
  }

  #send(message: JsonRecord): void {
    if (this.#child.stdin.writable) this.#child.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
  }

  #read(text: string): void {
    const lines = (this.#rest + text).split('\n');
    this.#rest = lines.pop()!;
    for (const message of lines.map(parse)) {
      if (!message) continue;
      const { id, method, params = {} } = message;
      const hasId = id !== undefined && id !== null;
      if (typeof method === 'string') {
        if (hasId) this.#handlers.onRequest(id, method, params);
        else this.#handlers.onNotification(method, params);
      } else if (hasId) {
        const settle = this.#pending.get(id);
        this.#pending.delete(id);
        settle?.(message);
      }
    }
  }
}
