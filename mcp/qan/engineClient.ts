import { readAmounts } from '#common/readAmounts.ts';
import { grantsFor } from './sharedTargets.ts';

interface Envelope {
  code?: number;
  data?: unknown;
  error?: { message?: string } | null;
}

/** Reads the engine's data through the host, which knows the workspace and the user's session. */
export class EngineClient {
  readonly #baseUrl: string;
  readonly #secret: string;

  constructor(baseUrl: string, secret: string) {
    this.#baseUrl = baseUrl;
    this.#secret = secret;
  }

  /** `accessId` reads what another user shared under that grant. */
  read<Data>(path: string, accessId?: string): Promise<Data> {
    return this.#ask<Data>('GET', path, undefined, accessId);
  }

  /** A read whose question travels in the body. */
  query<Data>(path: string, body: object, accessId?: string): Promise<Data> {
    return this.#ask<Data>('POST', path, body, accessId);
  }

  async file(path: string, body: object): Promise<Buffer> {
    const response = await this.#send('POST', path, body);
    if (!response.ok) throw new Error(messageOf(response, await response.text()));
    return Buffer.from(await response.arrayBuffer());
  }

  /** A read that fails is repeated with the grants by which others share what it is about: a model leaves them out. */
  async #ask<Data>(method: string, path: string, body?: object, accessId?: string): Promise<Data> {
    try {
      return await this.#answer<Data>(method, path, body, accessId);
    } catch (error) {
      const grants = accessId ? [] : await grantsFor(this, path).catch(() => []);
      for (const grant of grants) {
        // Another one may cover it.
        const answer = await this.#answer<Data>(method, path, body, grant).catch(() => undefined);
        if (answer) return answer;
      }
      throw error;
    }
  }

  async #answer<Data>(method: string, path: string, body?: object, accessId?: string): Promise<Data> {
    const response = await this.#send(method, path, body, accessId);
    const text = await response.text();
    const envelope = response.ok ? (JSON.parse(text) as Envelope) : undefined;
    if (!envelope || envelope.code) throw new Error(messageOf(response, text));
    readAmounts(envelope.data);
    return (envelope.data ?? {}) as Data;
  }

  #send(method: string, path: string, body?: object, accessId?: string): Promise<Response> {
    return fetch(`${this.#baseUrl}/v1/qan/${path}`, {
      method,
      headers: {
        authorization: `Bearer ${this.#secret}`,
        'content-type': 'application/json',
        ...(accessId ? { 'x-rbac-access-id': accessId } : {}),
      },
      body: body && JSON.stringify(body),
    });
  }
}

function messageOf(response: Response, text: string): string {
  try {
    const { error } = JSON.parse(text) as Envelope;
    if (error?.message) return error.message;
  } catch {
    // No answer of the engine's own.
  }
  return `The engine answered with status ${response.status}`;
}
