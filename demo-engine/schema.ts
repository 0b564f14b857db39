import { escapeIdentifier } from 'pg';
import { allocationTables } from './allocation/tables.ts';
import { correctionTables } from './bills/corrections.ts';
import type { Database, Queries } from './database.ts';
import { recordTable } from './records.ts';
import { chargeTables } from './sample/charges.ts';
import { sql, verbatim } from './sql.ts';
import { taggedItemTable } from './virtualTags/groups.ts';

export class ForeignDatabaseError extends Error {}

/** Lets one engine at a time prepare a database that several share. */
const schemaLock = 7_310_001;

type Steps = {
  /** No other engine is at it any more. */
  locked: () => Promise<void>;
  /** The tables are there. */
  fill: (queries: Queries) => Promise<void>;
};

/** Creates what is missing. */
export async function prepareSchema(database: Database, schema: string, { locked, fill }: Steps): Promise<void> {
  await database.transaction(async queries => {
    await queries.rows(sql`select pg_advisory_xact_lock(${schemaLock})`);
    await locked();
    const existing = await ownTables(queries, schema);
    const present = await queries.row(sql`select 1 from pg_namespace where nspname = ${schema}`);
    if (!present) await queries.rows(verbatim(`create schema ${escapeIdentifier(schema)}`));
    // Even an index that exists waits for all who write, and they for it.
    if (!tableNames.every(name => existing.includes(name))) for (const table of tables) await queries.rows(table);
    await fill(queries);
  });
}

/** The real engine keeps its tables in a schema of the same name, too; sample data must never get among them. */
async function ownTables(queries: Queries, schema: string): Promise<string[]> {
  const found = await queries.rows<{ name: string }>(sql`
    select tablename as name from pg_tables where schemaname = ${schema}`);
  const names = found.map(({ name }) => name);
  if (names.length > 0 && !names.includes('demo_engine')) {
    throw new ForeignDatabaseError(`The schema "${schema}" of this database holds another program's tables`);
  }
  return names;
}

const tables = [
  sql`create table if not exists demo_engine (name text primary key, value text not null)`,
  sql`create table if not exists users (
    id text primary key, email text not null, full_name text not null, avatar text not null default '',
    language text not null, state text not null, password text not null)`,
  sql`create unique index if not exists users_email on users (lower(email))`,
  sql`create table if not exists sessions (
    user_id text not null references users on delete cascade, access_hash text primary key, refresh_hash text not null unique,
    access_until timestamptz not null, refresh_until timestamptz not null)`,
  sql`create table if not exists login_codes (
    code_hash text primary key, challenge text not null, user_id text not null references users on delete cascade,
    valid_until timestamptz not null)`,
  recordTable,
  ...chargeTables,
  ...correctionTables,
  taggedItemTable,
  ...allocationTables,
];

const tableNames = tables.flatMap(({ texts }) => /^\s*create table if not exists (\w+)/.exec(texts[0]!)?.[1] ?? []);
