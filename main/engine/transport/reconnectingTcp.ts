import type { Duplex } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { SshSession } from './connectSsh.ts';
import { RouteRefusedError } from './routeErrors.ts';

const CLOSED = 'database tunnel closed';
// The SSH server's own words for "no, and asking again won't help".
const ADMINISTRATIVELY_PROHIBITED = 1;
const UNKNOWN_CHANNEL_TYPE = 3;

export const redialDelay = (failures: number): number => Math.min(10_000, 250 * 2 ** Math.min(failures, 6));

/** Carries any number of connections over one SSH session, and logs in anew when that is lost, until it is refused. */
export class ReconnectingTcp {
  readonly #dial: () => Promise<SshSession>;
  #session: SshSession | undefined;
  #dialling: Promise<SshSession> | undefined;
  #failures = 0;
  #nextDial = 0;
  readonly #closed = new AbortController();
  readonly #onRefused: (error: RouteRefusedError) => void;
  #refusal: RouteRefusedError | undefined;

  constructor(dial: () => Promise<SshSession>, onRefused: (error: RouteRefusedError) => void = () => {}) {
    this.#dial = dial;
    this.#onRefused = onRefused;
  }

  async connect(host: string, port: number): Promise<Duplex> {
    const session = await this.#getSession();
    try {
      return this.#unlessClosed(await session.open(host, port));
    } catch (error) {
      const { reason } = error as { reason?: number };
      const isRefused = reason === ADMINISTRATIVELY_PROHIBITED || reason === UNKNOWN_CHANNEL_TYPE;
      if (isRefused || this.#closed.signal.aborted) throw error;
    }
    this.#drop(session);
    const another = await this.#getSession();
    try {
      return this.#unlessClosed(await another.open(host, port));
    } catch (error) {
      this.#drop(another);
      throw error;
    }
  }

  close(): void {
    this.#closed.abort();
    if (this.#session) this.#drop(this.#session);
  }

  #unlessClosed(stream: Duplex): Duplex {
    if (!this.#closed.signal.aborted) return stream;
    stream.destroy();
    throw new Error(CLOSED);
  }

  #getSession(): Promise<SshSession> {
    if (this.#closed.signal.aborted) return Promise.reject(new Error(CLOSED));
    if (this.#refusal) return Promise.reject(this.#refusal);
    if (this.#session) return Promise.resolve(this.#session);
    this.#dialling ??= this.#login().finally(() => (this.#dialling = undefined));
    return this.#dialling;
  }

  async #login(): Promise<SshSession> {
    const { signal } = this.#closed;
    const pause = this.#nextDial - performance.now();
    if (pause > 0) await sleep(pause, undefined, { signal }).catch(() => {});
    if (signal.aborted) throw new Error(CLOSED);
    let session: SshSession;
    try {
      session = await this.#dial();
    } catch (error) {
      this.#failures++;
      this.#nextDial = performance.now() + redialDelay(this.#failures);
      if (error instanceof RouteRefusedError) {
        this.#refusal = error;
        this.#onRefused(error);
      }
      throw error;
    }
    if (signal.aborted) {
      session.close();
      throw new Error(CLOSED);
    }
    this.#failures = 0;
    this.#nextDial = 0;
    this.#session = session;
    session.onLost(() => this.#drop(session));
    return session;
  }

  #drop(session: SshSession): void {
    if (this.#session !== session) return;
    this.#session = undefined;
    session.close();
  }
}
