import type { Database } from './database.ts';
import type { Settings } from './settings.ts';

/** What every call may use. */
export type Engine = {
  settings: Settings;
  database: Database;
  /** The day that the data ends on, YYYY-MM-DD. */
  today: () => string;
  /** The database once all charges up to today are there. Whatever reads charges waits for it. */
  ready: () => Promise<{ database: Database; today: string }>;
};
