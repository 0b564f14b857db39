import { oneAfterAnother } from '#common/oneAfterAnother.ts';

interface Programs {
  /** Does nothing while they run or aren't wanted. It tells of a failure by itself. */
  start: (signal: AbortSignal) => Promise<void>;
  stop: () => Promise<void>;
}

/**
 * Starts and stops an engine's programs, one step after another. What was asked for last holds: a stop calls off what was
 * asked for before it.
 */
export class OnOff {
  readonly #programs: Programs;
  readonly #inOrder = oneAfterAnother();
  #calledOff = new AbortController();
  #starting: Promise<void> | undefined;

  constructor(programs: Programs) {
    this.#programs = programs;
  }

  /** Another step, during which nothing is started or stopped. */
  next(step: (calledOff: AbortSignal) => Promise<void>): Promise<void> {
    const { signal } = this.#calledOff;
    return this.#inOrder(async () => {
      if (!signal.aborted) await step(signal);
    });
  }

  /** Joins a start that is under way. */
  start(): Promise<void> {
    if (this.#starting) return this.#starting;
    const starting = this.next(this.#programs.start).finally(() => {
      if (this.#starting === starting) this.#starting = undefined;
    });
    this.#starting = starting;
    return starting;
  }

  /** `change` is made before anything can start again. */
  stop(change = () => {}): Promise<void> {
    this.#calledOff.abort();
    this.#calledOff = new AbortController();
    this.#starting = undefined;
    return this.#inOrder(async () => {
      await this.#programs.stop();
      change();
    });
  }
}
