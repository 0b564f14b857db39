// Everything the engine is told comes from its environment. RK_* and QAN_* are the engine's own contract with the
// client; TESVO_DEMO_* exist for trials and tests only.
import { z } from 'zod';
import { isPort } from '#common/isPort.ts';

export type DatabaseSettings = {
  host: string;
  port: number;
  user: string;
  password: string;
  database: string;
  createDatabase: boolean;
  /** As PostgreSQL's own setting: "prefer" takes TLS where the server offers it. */
  sslMode: string;
  /** Settings of every session: search_path, TimeZone. */
  session: Record<string, string>;
  maxConnections: number;
};

export type Settings = {
  port: number;
  database: DatabaseSettings;
  enterprise: boolean;
  /** The last day of the sample data; absent: the real today. */
  today: string | undefined;
  /** A workspace without cloud accounts, as a new customer finds it. */
  empty: boolean;
  /**
   * Makes people of who signs in, with things of their own that they share; the sample company's colleagues have this
   * password. Absent: one workspace for everyone, and nobody to share with.
   */
  teamPassword: string | undefined;
  /** Answers leave out what is empty, as some engines do. */
  sparse: boolean;
  /** Some of the figures in answers are 0. */
  zeroed: boolean;
  /** How a start fails on purpose. */
  startFault: 'hang' | 'crash' | undefined;
  failingCalls: FailingCall[];
  controlPort: number | undefined;
};

/** A call that fails on purpose: `path` is the beginning of the paths it concerns. */
const failingCall = z.object({ path: z.string(), method: z.string().optional(), status: z.number() });
type FailingCall = z.infer<typeof failingCall>;

type Environment = Record<string, string | undefined>;

export function readSettings(environment: Environment): Settings {
  const today = environment['TESVO_DEMO_TODAY'] || undefined;
  if (today !== undefined && !z.iso.date().safeParse(today).success) {
    throw new Error(`TESVO_DEMO_TODAY is not a date: ${today}`);
  }
  return {
    port: portOf(environment, 'RK_GIN_0_PORT') ?? 8080,
    database: readDatabase(environment),
    enterprise: environment['RK_CONFIG_0_CONTENT_ENTERPRISE_ENABLED'] === 'true',
    today,
    empty: environment['TESVO_DEMO_WORKSPACE'] === 'empty',
    teamPassword: environment['TESVO_DEMO_TEAM'] || undefined,
    sparse: environment['TESVO_DEMO_SPARSE'] === '1',
    zeroed: environment['TESVO_DEMO_ZEROED'] === '1',
    startFault: z
      .enum(['hang', 'crash'])
      .optional()
      .parse(environment['TESVO_DEMO_START'] || undefined),
    failingCalls: z.array(failingCall).parse(JSON.parse(environment['TESVO_DEMO_FAULTS'] || '[]')),
    controlPort: portOf(environment, 'TESVO_DEMO_CONTROL_PORT'),
  };
}

function readDatabase(environment: Environment): DatabaseSettings {
  const address = environment['RK_POSTGRES_0_ADDR'] || '127.0.0.1:5432';
  const colon = address.lastIndexOf(':');
  const parameters: Record<string, string> = {};
  for (let index = 0; index < 16; index++) {
    const parameter = environment[`RK_POSTGRES_0_DATABASE_0_PARAMS_${index}`];
    const equals = parameter?.indexOf('=') ?? -1;
    if (parameter && equals > 0) parameters[parameter.slice(0, equals)] = parameter.slice(equals + 1);
  }
  const user = environment['RK_POSTGRES_0_USER'] || 'postgres';
  const { dbname, sslmode, search_path: searchPath = 'qan', TimeZone: timeZone } = parameters;
  return {
    // An IPv6 address stands in brackets before its port.
    host: address.slice(0, colon).replace(/^\[(.*)\]$/, '$1'),
    port: Number(address.slice(colon + 1)),
    user,
    password: environment['RK_POSTGRES_0_PASS'] ?? '',
    // Without a name PostgreSQL takes the user's, so an empty `dbname` does too.
    database: dbname === undefined ? 'qan_demo' : dbname || user,
    createDatabase: environment['RK_POSTGRES_0_DATABASE_0_AUTOCREATE'] !== 'false',
    sslMode: sslmode ?? 'disable',
    session: { search_path: searchPath, ...(timeZone ? { TimeZone: timeZone } : {}) },
    maxConnections: Number(environment['RK_POSTGRES_0_DATABASE_0_MAXOPENCONN'] || 10),
  };
}

function portOf(environment: Environment, name: string): number | undefined {
  const text = environment[name];
  if (!text) return undefined;
  const port = Number(text);
  if (!isPort(port)) throw new Error(`${name} is not a port: ${text}`);
  return port;
}
