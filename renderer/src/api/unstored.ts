/** What the user has changed and the engine doesn't hold yet. */
export interface Unstored {
  /** As the user knows it; empty if it has no name. */
  readonly name: string;
  /** Stores it now. Never rejects: what couldn't be stored is in the list still. */
  store: () => Promise<unknown>;
}

class FollowedSet<Value> extends Set<Value> {
  readonly #listeners = new Set<() => void>();

  /** Calls back after every change, until stopped. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  override add(value: Value): this {
    super.add(value);
    this.#tell();
    return this;
  }

  override delete(value: Value): boolean {
    const had = super.delete(value);
    this.#tell();
    return had;
  }

  override clear(): void {
    super.clear();
    this.#tell();
  }

  #tell(): void {
    for (const listener of this.#listeners) listener();
  }
}

/** Who leaves the page, or the program, asks here what is left to store. */
export const unstored = new FollowedSet<Unstored>();

/** Counts a write among them until it has ended. */
export function untilStored(writing: Promise<unknown>, { name = '' } = {}): void {
  const ended = writing.then(
    () => undefined,
    () => undefined,
  );
  const entry = { name, store: () => ended };
  unstored.add(entry);
  void ended.then(() => unstored.delete(entry));
}
