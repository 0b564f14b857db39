/** What the user has changed and the engine doesn't hold yet. */
export interface Unstored {
  /** As the user knows it. */
  readonly name: string;
  /** Stores it now. Never rejects: what couldn't be stored is in the list still. */
  store: () => Promise<unknown>;
}

/**
 * Who leaves the page, or the program, asks here what is left to store. Another user begins with nothing: what isn't in
 * here any more must not be stored.
 */
export const unstored = new Set<Unstored>();
