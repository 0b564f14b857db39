import { createPath, type Location, parsePath, type To } from 'react-router';

export const pathOf = ({ pathname, search }: { pathname: string; search: string }) => pathname + search;

let lastKey = 0;

/** Where a pane has been. All its tabs share it, so that going back can lead to a page that another tab showed. */
export class PaneHistory {
  #entries: Location[] = [];
  #index = -1;

  push(to: To, state: unknown = null): Location {
    return this.#put(this.#index + 1, to, state);
  }

  replace(to: To, state: unknown = null): Location {
    return this.#put(Math.max(0, this.#index), to, state);
  }

  /** A new entry, unless the pane is at the path already. */
  visit(path: string): Location {
    const here = this.#entries[this.#index];
    return here && pathOf(here) === path ? this.replace(path) : this.push(path);
  }

  /** The entry that many steps away, or the nearest there is. */
  go(delta: number): Location | undefined {
    this.#index = Math.min(Math.max(0, this.#index + delta), this.#entries.length - 1);
    return this.#entries[this.#index];
  }

  #put(index: number, to: To, state: unknown): Location {
    const { pathname = '/', search = '', hash = '' } = parsePath(typeof to === 'string' ? to : createPath(to));
    lastKey += 1;
    const entry: Location = { pathname, search, hash, state, key: String(lastKey), mask: undefined };
    // A step to somewhere new ends the way forward.
    this.#entries = index > this.#index ? [...this.#entries.slice(0, index), entry] : this.#entries.with(index, entry);
    this.#index = index;
    return entry;
  }
}
