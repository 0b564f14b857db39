import { closeSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import { DatabaseSync, type SQLInputValue, type SQLOutputValue } from 'node:sqlite';
import { isThere, keepAside, makeFolder } from '../../files.ts';
import { migrate } from './migrate.ts';

export type Row = Record<string, SQLOutputValue>;

/** Pages of the write-ahead log, of 4 KB each, after which they go into the file itself. */
const MOST_AHEAD = 20;

/** The file that holds the chats, opened by its first use. A failed start is tried again by the next. */
export class ChatDatabase {
  readonly #file: string;
  #opened: DatabaseSync | undefined;
  #isBusy = false;

  constructor(file: string) {
    this.#file = file;
  }

  /** Puts all that was written into the one file. The next use opens it again. */
  close(): void {
    const database = this.#opened;
    this.#opened = undefined;
    database?.close();
  }

  all(sql: string, ...values: SQLInputValue[]): Row[] {
    return this.#use(database => database.prepare(sql).all(...values));
  }

  one(sql: string, ...values: SQLInputValue[]): Row | undefined {
    return this.#use(database => database.prepare(sql).get(...values));
  }

  /** Answers how many rows it changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return this.#use(database => Number(database.prepare(sql).run(...values).changes));
  }

  /** All of it, or nothing. */
  transaction<T>(work: () => T): T {
    return this.#use(database => inTransaction(database, work));
  }

  /** Does a piece of work, in a new file when the old one turns out to be damaged. */
  #use<T>(work: (database: DatabaseSync) => T): T {
    // What belongs to a transaction begins anew with it.
    if (this.#isBusy) return work(this.#opened!);
    this.#isBusy = true;
    try {
      return work((this.#opened ??= this.#open()));
    } catch (error) {
      if (!isDamage(error)) throw error;
      return work(this.#beginAnew());
    } finally {
      this.#isBusy = false;
    }
  }

  #beginAnew(): DatabaseSync {
    try {
      this.close();
    } catch {
      // It is open no more in any case.
    }
    for (const ending of ['', '-wal', '-shm']) {
      if (isThere(this.#file + ending)) keepAside(this.#file + ending);
    }
    return (this.#opened = this.#open());
  }

  #open(): DatabaseSync {
    makeFolder(dirname(this.#file));
    // SQLite would let every user of the machine read it.
    closeSync(openSync(this.#file, 'a', 0o600));
    const database = new DatabaseSync(this.#file);
    try {
      database.exec('PRAGMA journal_mode = WAL');
      database.exec(`PRAGMA wal_autocheckpoint = ${MOST_AHEAD}`);
      database.exec('PRAGMA foreign_keys = ON');
      migrate(database, work => inTransaction(database, work));
    } catch (error) {
      database.close();
      throw error;
    }
    return database;
  }
}

const SQLITE_CORRUPT = 11;
const SQLITE_NOTADB = 26;

function isDamage(error: unknown): boolean {
  const { errcode, code } = error as { errcode?: number; code?: string };
  return errcode === SQLITE_CORRUPT || errcode === SQLITE_NOTADB || code === 'EISDIR';
}

function inTransaction<T>(database: DatabaseSync, work: () => T): T {
  database.exec('BEGIN');
  try {
    const result = work();
    database.exec('COMMIT');
    return result;
  } catch (error) {
    // A full disk may have ended it already.
    if (database.isTransaction) database.exec('ROLLBACK');
    throw error;
  }
}
