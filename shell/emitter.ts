import type { Off } from './index.ts';

/** Keeps listeners and tells them in the order in which they came. */
export class Emitter<Args extends unknown[] = []> {
  /** Replaced at every change, so that a listener may come or go while others are being told. */
  #listeners: readonly { call(...args: Args): void }[] = [];

  readonly on = (listener: (...args: Args) => void): Off => {
    const entry = { call: listener };
    this.#listeners = [...this.#listeners, entry];
    return () => {
      this.#listeners = this.#listeners.filter(one => one !== entry);
    };
  };

  emit(...args: Args): void {
    for (const entry of this.#listeners) entry.call(...args);
  }
}
