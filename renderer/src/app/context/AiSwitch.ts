import type { Bridge } from '#bridge/index.ts';

export interface AiSwitchState {
  /** False until known. */
  enabled: boolean;
  /** The host has answered once, whether it could tell or not. */
  ready: boolean;
  /** Why the latest reading failed. */
  error: unknown;
}

/** The one switch of all AI features, which the host keeps. The whole page shares what is known of it. */
export class AiSwitch {
  readonly #agent: Bridge['agent'];
  readonly #listeners = new Set<() => void>();
  #state: AiSwitchState = { enabled: false, ready: false, error: null };
  #latestReading = 0;
  #unfollow: (() => void) | undefined;

  constructor(agent: Bridge['agent']) {
    this.#agent = agent;
  }

  readonly get = (): AiSwitchState => this.#state;

  /** The host is followed while anybody listens. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    if (!this.#unfollow) {
      this.#unfollow = this.#agent.onEnginesChanged(() => void this.#read());
      void this.#read();
    }
    return () => {
      this.#listeners.delete(listener);
      if (this.#listeners.size > 0) return;
      this.#unfollow?.();
      this.#unfollow = undefined;
    };
  };

  readonly update = async (enabled: boolean): Promise<void> => {
    await this.#agent.engines.setEnabled(enabled);
    this.#change({ ...this.#state, enabled, error: null });
  };

  readonly refresh = async (): Promise<void> => {
    this.#change({ enabled: await this.#agent.engines.getEnabled(), ready: true, error: null });
  };

  async #read(): Promise<void> {
    this.#latestReading += 1;
    const reading = this.#latestReading;
    let next: AiSwitchState;
    try {
      next = { enabled: await this.#agent.engines.getEnabled(), ready: true, error: null };
    } catch (error) {
      next = { ...this.#state, ready: true, error };
    }
    if (reading === this.#latestReading) this.#change(next);
  }

  #change(state: AiSwitchState): void {
    this.#state = state;
    for (const listener of this.#listeners) listener();
  }
}
