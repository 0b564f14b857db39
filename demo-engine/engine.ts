import type { Database } from './database.ts';
import type { Settings } from './settings.ts';

/** What every call may use. */
export type Engine = {
  settings: Settings;
  database: Database;
  /** The day that the data ends on, YYYY-MM-DD. */
  today: () => string;
};
