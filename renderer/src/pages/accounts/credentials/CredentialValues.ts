/** Texts by the names under which the engine takes them. */
export type CredentialValues = Record<string, string>;
