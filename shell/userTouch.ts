/** As long as browsers take what a page does for the user's will. */
const COUNTS_MS = 5000;

/** Whether the user has touched a foreign page, with a click or a key, before it does something that disturbs them. */
export class UserTouch {
  #at = -Infinity;
  #hasRefused = false;

  mark(): void {
    this.#at = performance.now();
    this.#hasRefused = false;
  }

  /** One touch, one window. */
  take(): boolean {
    const counts = performance.now() - this.#at < COUNTS_MS;
    this.#at = -Infinity;
    return counts;
  }

  /** The user turned a question of the page down: until the next touch there is no other. */
  refuse(): void {
    this.#hasRefused = true;
  }

  get mayAsk(): boolean {
    return !this.#hasRefused;
  }
}
