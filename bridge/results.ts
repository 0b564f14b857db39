/** A saved file. `canceled`: the user dismissed the dialog. */
export type FileResult = { ok: true; filePath: string } | { ok: false; canceled?: true; error?: string };

/** A connection test. `fingerprint`: the SSH host key seen, SHA-256 in lower-case hexadecimal. */
export type TestResult = { ok: true; fingerprint?: string } | { ok: false; error: string };

/** An operation that either worked or has a text for the user. */
export type PlainResult = { ok: true } | { ok: false; error: string };
