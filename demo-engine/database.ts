import pg from 'pg';
import type { DatabaseSettings } from './settings.ts';
import { statement, type Sql } from './sql.ts';

/** What runs statements: the pool, or one transaction. */
export type Queries = {
  rows<Row extends object>(query: Sql): Promise<Row[]>;
  /** The first row, if there is one. */
  row<Row extends object>(query: Sql): Promise<Row | undefined>;
};

export type Database = Queries & {
  transaction<Result>(work: (queries: Queries) => Promise<Result>): Promise<Result>;
  close(): Promise<void>;
};

// Days stay the texts they are, since a Date would move them with the time zone; sums and counts fit a double.
const types: pg.CustomTypesConfig = {
  getTypeParser: ((oid: number, format?: 'text' | 'binary') => {
    if (oid === pg.types.builtins.DATE) return (text: string) => text;
    if (oid === pg.types.builtins.INT8 || oid === pg.types.builtins.NUMERIC) return Number;
    return pg.types.getTypeParser(oid, format);
  }) as pg.CustomTypesConfig['getTypeParser'],
};

const LOOPBACK = /^(?:127\.|localhost$|::1$)/;
/**
 * After a change of the network a distant server is gone without a word. An idle connection is probed; a question would be
 * repeated by the system for a quarter of an hour.
 */
const WHEN_LOST: pg.ClientConfig = { keepAlive: true, keepAliveInitialDelayMillis: 10_000, query_timeout: 30_000 };

export async function openDatabase(settings: DatabaseSettings): Promise<Database> {
  const config = await connectionConfig(settings);
  const pool = new pg.Pool({
    ...config,
    ...(LOOPBACK.test(settings.host) ? {} : WHEN_LOST),
    max: settings.maxConnections,
    idleTimeoutMillis: 30_000,
  });
  // A connection that breaks, idle or in a transaction, is replaced by the next query; without listeners it would end
  // the process.
  pool.on('error', () => {});
  pool.on('connect', client => client.on('error', () => {}));

  return {
    ...queriesOn(pool),
    async transaction(work) {
      const client = await pool.connect();
      let isLost = false;
      try {
        await client.query('begin');
        const result = await work(queriesOn(oneByOne(client)));
        await client.query('commit');
        return result;
      } catch (error) {
        // Whoever can't go back is lost, and of no use to the next.
        isLost = await client.query('rollback').then(
          () => false,
          () => true,
        );
        throw error;
      } finally {
        client.release(isLost);
      }
    },
    close: () => pool.end(),
  };
}

type Runner = { query: (query: ReturnType<typeof statement>) => Promise<pg.QueryResult> };

/** A connection runs one statement at a time; whoever asks meanwhile waits. */
function oneByOne(client: pg.PoolClient): Runner {
  let last: Promise<unknown> = Promise.resolve();
  return {
    query(query) {
      const result = last.then(() => client.query(query));
      last = result.catch(() => {});
      return result;
    },
  };
}

function queriesOn(runner: Runner): Queries {
  const rows = async <Row extends object>(query: Sql) => (await runner.query(statement(query))).rows as Row[];
  return {
    rows,
    row: async <Row extends object>(query: Sql) => (await rows<Row>(query))[0],
  };
}

/** Connects once, so that a missing database is created and TLS is settled before the pool opens. */
async function connectionConfig(settings: DatabaseSettings): Promise<pg.ClientConfig> {
  const base: pg.ClientConfig = {
    host: settings.host,
    port: settings.port,
    user: settings.user,
    password: settings.password,
    database: settings.database,
    application_name: 'tesvo-demo-engine',
    connectionTimeoutMillis: 15_000,
    // Compiling a query takes longer than running it here, and a year of charges is grouped in memory.
    options: Object.entries({ jit: 'off', work_mem: '64MB', ...settings.session })
      .map(([name, value]) => `-c ${name}=${value.replace(/([\\ ])/g, '\\$1')}`)
      .join(' '),
    types,
  };
  const config: pg.ClientConfig =
    settings.sslMode === 'disable' ? base : { ...base, ssl: { rejectUnauthorized: false } };
  try {
    await tryConnection(config);
    return config;
  } catch (error) {
    if (settings.sslMode === 'prefer' && /does not support SSL/.test(String(error))) {
      return connectionConfig({ ...settings, sslMode: 'disable' });
    }
    if (sqlStateOf(error) !== '3D000' || !settings.createDatabase) throw error;
  }
  await createDatabase({ ...config, database: 'postgres' }, settings.database);
  return config;
}

async function tryConnection(config: pg.ClientConfig, work?: (client: pg.Client) => Promise<unknown>): Promise<void> {
  const client = new pg.Client(config);
  client.on('error', () => {});
  try {
    await client.connect();
    await work?.(client);
  } finally {
    await client.end().catch(() => {});
  }
}

async function createDatabase(config: pg.ClientConfig, name: string): Promise<void> {
  await tryConnection(config, client =>
    client.query(`create database ${pg.escapeIdentifier(name)}`).catch(error => {
      // Another engine was faster.
      if (!['42P04', '23505'].includes(sqlStateOf(error) ?? '')) throw error;
    }),
  );
}

/** The connection was lost, can't be made, or takes too long. */
export function isDatabaseGone(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const { code = '', message } = error as NodeJS.ErrnoException;
  // Class 57: the server stops or starts.
  if (error instanceof pg.DatabaseError) return code.startsWith('57P');
  return /^E[A-Z]+$/.test(code) || /^Connection terminated|timeout/i.test(message);
}

export function sqlStateOf(error: unknown): string | undefined {
  return error instanceof pg.DatabaseError ? error.code : undefined;
}
