import { DatabaseSync } from 'node:sqlite';

/** More rows than a chat store ever has, for a table that can't even be counted. */
const MANY = 100_000;

function attempt<Value>(read: () => Value): Value | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

/** Copies row by row what can still be read of a damaged file. */
export function copyReadable(file: string, target: DatabaseSync): void {
  const source = attempt(() => new DatabaseSync(file, { readOnly: true }));
  for (const table of source ? ['groups', 'sessions', 'messages'] : []) {
    const last = attempt(() => source!.prepare(`SELECT max(rowid) AS last FROM ${table}`).get()?.['last']) ?? MANY;
    const row = attempt(() => source!.prepare(`SELECT rowid AS rowid, * FROM ${table} WHERE rowid = ?`));
    for (let id = 1; row && id <= Number(last); id++) {
      attempt(() => {
        const found = row.get(id) ?? {};
        const columns = Object.keys(found);
        if (!columns.length) return;
        const places = columns.map(() => '?').join();
        // A message without its conversation is refused.
        target.prepare(`INSERT INTO ${table} (${columns.join()}) VALUES (${places})`).run(...Object.values(found));
      });
    }
  }
  source?.close();
}
