// It takes no arguments: its environment says everything (settings.ts), its output tells the client how far the start has
// come, and SIGTERM ends it.
import { startControl } from './control.ts';
import { openDatabase, sqlStateOf, type Database } from './database.ts';
import { localDay } from './days.ts';
import type { Engine } from './engine.ts';
import { expiredAccount } from './sync/expiredSecret.ts';
import { routes } from './routes.ts';
import { startJob } from './sync/jobs.ts';
import { log } from './log.ts';
import { RequestLog } from './requestLog.ts';
import { lockSampleMonth } from './sample/allocation.ts';
import { addSampleBudgets } from './sample/budgets.ts';
import { addSampleCompany, postUntilToday } from './sample/fill.ts';
import { ForeignDatabaseError, prepareSchema } from './schema.ts';
import { startServer } from './server.ts';
import { readSettings, type Settings } from './settings.ts';

type Stop = () => unknown;

// Wrong password, no such role, database or right: trying again won't mend these.
const permanentStates = ['28P01', '28000', '3D000', '42501'];

const stops: Stop[] = [];

async function start(settings: Settings): Promise<void> {
  say('TESVO_STARTUP waiting-lock');
  const database = await openDatabase(settings.database);
  stops.push(() => database.close());
  const schema = settings.database.session['search_path']!.split(',')[0]!.trim();
  const today = () => settings.today ?? localDay(new Date());
  await prepareSchema(database, schema, {
    async locked() {
      say('TESVO_STARTUP initializing');
      await failOnPurpose(settings.startFault);
    },
    fill: queries =>
      addSampleCompany(queries, {
        today: today(),
        empty: settings.empty,
        fixedToday: settings.today !== undefined,
        teamPassword: settings.teamPassword,
      }),
  });

  const server = await startServer(settings.port);
  stops.push(() => server.close());
  const engine: Engine = { settings, database, today, ready: postingOf(database, today) };
  // Nothing waits for the charges but what reads them.
  engine.ready().catch((error: unknown) => log('ERROR', 'sample', `Charges could not be posted: ${String(error)}`));
  const requestLog = settings.controlPort ? new RequestLog() : undefined;
  if (settings.controlPort && requestLog) {
    stops.push(await startControl(settings.controlPort, { engine, requestLog }));
  }
  server.mount({ engine, routes, requestLog });
  log('INFO', 'engine', `ready on 127.0.0.1:${settings.port}`);
}

/** Posts the charges once for each day that begins; after a failure the next one who needs them tries again. */
function postingOf(database: Database, today: () => string): Engine['ready'] {
  let day = '';
  let posting: ReturnType<Engine['ready']>;
  return () => {
    if (day === today()) return posting;
    const started = performance.now();
    const posted = (day = today());
    posting = postUntilToday(database, posted).then(
      async accounts => {
        await lockSampleMonth(database, posted);
        // New charges come with the day's sync.
        const synced = accounts.filter(({ id }) => id !== expiredAccount);
        for (const own of Map.groupBy(synced, ({ owner }) => owner).values()) {
          const ids = own.map(({ id }) => id);
          await startJob(database, 'SyncBills', ids, { invokedRole: 'system' });
        }
        await addSampleBudgets(database, posted);
        log('INFO', 'sample', `charges posted up to ${posted} in ${Math.round(performance.now() - started)}ms`);
        return { database, today: posted };
      },
      (error: unknown) => {
        day = '';
        throw error;
      },
    );
    return posting;
  };
}

async function failOnPurpose(fault: Settings['startFault']): Promise<void> {
  if (fault === 'hang') await new Promise(() => setInterval(() => {}, 60_000));
  if (fault === 'crash') {
    log('ERROR', 'engine', 'panic: crashed on purpose');
    process.exit(2);
  }
}

const say = (marker: string) => process.stdout.write(`${marker}\n`);

function stop(): void {
  // Whatever hangs, the client must not have to kill us.
  setTimeout(() => process.exit(0), 4000).unref();
  // The server first, so that the calls under way still have their database.
  const closing = stops.splice(0).reverse();
  void closing
    .reduce<Promise<unknown>>((before, close) => before.then(close), Promise.resolve())
    .finally(() => process.exit(0));
}

process.on('SIGTERM', stop);
process.on('SIGINT', stop);

try {
  await start(readSettings(process.env));
} catch (error) {
  const state = sqlStateOf(error);
  const message = error instanceof Error ? error.message : String(error);
  log('ERROR', 'engine', state ? `FATAL: ${message} (SQLSTATE ${state})` : `failed to connect or start: ${message}`);
  if (error instanceof ForeignDatabaseError || (state && permanentStates.includes(state))) {
    say('TESVO_STARTUP_ERROR permanent');
  }
  process.exit(1);
}
