const HIDDEN = '[redacted]';
const KEPT = 1500;

// oxlint-disable-next-line no-control-regex -- colour codes begin with the escape character
const COLOURS = /\x1b\[[\d;]*m/g;
const TOKENS = /\b(?:Bearer\s+|sk-)[\w.-]+/gi;
/** A value in quotes may hold blanks; "Basic" and its like belong to what follows them. */
const VALUES =
  /((?:api[_-]?key|access[_-]?token|refresh[_-]?token|password|authorization)["']?\s*[:=]\s*)(?:"[^"\n]*"|'[^'\n]*'|(?:(?:basic|digest|token)\s+)?[^\s,}]+)/gi;

/**
 * Shorter keys aren't hidden: models on the user's own machine take any key, such as "x", and a message without that
 * letter couldn't be read.
 */
const SHORTEST_KEY = 8;

/** What a tool printed or a vendor answered, without colours, keys, tokens and passwords. A known key has any form. */
export const hideSecrets = (text: string, key = ''): string =>
  (key.length >= SHORTEST_KEY ? text.replaceAll(key, HIDDEN) : text)
    .replace(COLOURS, '')
    .replace(TOKENS, HIDDEN)
    .replace(VALUES, `$1${HIDDEN}`);

/** The end of what a tool printed, fit to be shown and stored. */
export const cliDiagnostic = (text: string): string => hideSecrets(text).slice(-KEPT).trim();
