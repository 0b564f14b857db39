/*
 * Brings the tables of a chat file to the current form, one numbered step after another. The
 * number is kept in the file as SQLite's user_version, which decides where the list is entered.
 * The steps are functions built when the module loads and run only when migrate gives them a
 * database.
 */
import type { DatabaseSync } from 'node:sqlite';

type Step = (database: DatabaseSync) => void;

/** Earlier versions could add a column and end before they had noted it. */
function addColumn(database: DatabaseSync, table: string, name: string, definition: string): void {
  const columns = database.prepare('SELECT name FROM pragma_table_info(?)').all(table);
  if (columns.some(column => column.name === name)) return;
  // Rows that exist already take the default, which is why a NOT NULL column needs one here.
  database.exec(`ALTER TABLE ${table} ADD COLUMN ${name} ${definition}`);
}
const column =
  (table: string, name: string, definition: string): Step =>
  database =>
    addColumn(database, table, name, definition);
const statements =
  (sql: string): Step =>
  database =>
    database.exec(sql);

/** The file's version is the number of steps that it has seen. Steps are only ever added at the end. */
const STEPS: Step[][] = [
  [
    statements(`
      CREATE TABLE IF NOT EXISTS sessions (
        id TEXT PRIMARY KEY, title TEXT NOT NULL, created_at INTEGER NOT NULL, updated_at INTEGER NOT NULL
      );
      CREATE TABLE IF NOT EXISTS messages (
        id TEXT PRIMARY KEY, session_id TEXT NOT NULL REFERENCES sessions(id) ON DELETE CASCADE, role TEXT NOT NULL,
        content TEXT NOT NULL, tools TEXT NOT NULL DEFAULT '[]', error INTEGER NOT NULL DEFAULT 0,
        created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_messages_session ON messages(session_id, created_at);`),
  ],
  [
    column('sessions', 'workspace_id', "TEXT NOT NULL DEFAULT ''"),
    column('sessions', 'group_id', 'TEXT'),
    column('sessions', 'title_custom', 'INTEGER NOT NULL DEFAULT 0'),
    statements(`
      CREATE TABLE IF NOT EXISTS groups (
        id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL, name TEXT NOT NULL, created_at INTEGER NOT NULL
      );
      CREATE INDEX IF NOT EXISTS idx_sessions_workspace ON sessions(workspace_id, updated_at);`),
  ],
  [column('sessions', 'sdk_session_id', 'TEXT')],
  [column('messages', 'blocks', "TEXT NOT NULL DEFAULT '[]'")],
  [
    column('sessions', 'engine', "TEXT NOT NULL DEFAULT 'claude'"),
    column('sessions', 'model', "TEXT NOT NULL DEFAULT ''"),
  ],
  [column('messages', 'elapsed_ms', 'INTEGER'), column('messages', 'total_tokens', 'INTEGER')],
  [column('messages', 'cost_usd', 'REAL')],
  [column('sessions', 'ephemeral', 'INTEGER NOT NULL DEFAULT 0')],
  [column('messages', 'relogin', 'TEXT')],
  [column('messages', 'thinking', 'TEXT')],
  [column('messages', 'tool_steps', "TEXT NOT NULL DEFAULT '[]'")],
  [column('messages', 'sources', "TEXT NOT NULL DEFAULT '[]'")],
  [column('messages', 'plan', 'TEXT')],
];

/** Brings an older file up to date. A newer one is left as it is: versions only add to it. */
export function migrate(database: DatabaseSync, transaction: (work: () => void) => void): void {
  // A new file says 0 and goes through all steps. At version 9 the indexes 0 to 8 are skipped and
  // 9 to 12 run, which ends at 13.
  const version = Number(database.prepare('PRAGMA user_version').get()!.user_version);
  for (const [index, step] of STEPS.entries()) {
    if (index < version) continue;
    // A step and its number are committed together. If a change fails, that step is undone, the
    // earlier ones stay, and the next start resumes at the failed one.
    transaction(() => {
      for (const change of step) change(database);
      database.exec(`PRAGMA user_version = ${index + 1}`);
    });
  }
}
