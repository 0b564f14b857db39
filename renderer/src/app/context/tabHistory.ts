import { createPath, type Location, parsePath, type To } from 'react-router';

export const pathOf = ({ pathname, search }: { pathname: string; search: string }) => pathname + search;

/** The key of a tab's first page, behind which there is nothing. */
export const FIRST_KEY = 'default';

let lastKey = 0;

/** Where a tab has been. */
export class TabHistory {
  #entries: Location[] = [];
  #index = -1;

  constructor(path: string) {
    this.push(path);
  }

  get current(): Location {
    return this.#entries[this.#index]!;
  }

  push(to: To, state: unknown = null): Location {
    return this.#put(this.#index + 1, to, state);
  }

  replace(to: To, state: unknown = null): Location {
    return this.#put(this.#index, to, state);
  }

  /** The entry that many steps away, if there is one. */
  go(delta: number): Location | undefined {
    if (!this.#entries[this.#index + delta]) return undefined;
    this.#index += delta;
    return this.current;
  }

  #put(index: number, to: To, state: unknown): Location {
    const { pathname = '/', search = '', hash = '' } = parsePath(typeof to === 'string' ? to : createPath(to));
    lastKey += 1;
    const key = index === 0 ? FIRST_KEY : String(lastKey);
    const entry: Location = { pathname, search, hash, state, key, mask: undefined };
    // A step to somewhere new ends the way forward.
    this.#entries = index > this.#index ? [...this.#entries.slice(0, index), entry] : this.#entries.with(index, entry);
    this.#index = index;
    return entry;
  }
}
