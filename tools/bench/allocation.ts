// A large account must be as quick to divide as a small one.
import pg from 'pg';
import { startDemoEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres } from '#demo-engine/testing/startPostgres.ts';
import type { BenchRow } from '../bench.ts';
import { median } from './support/median.ts';
import { openPage } from './support/openPage.ts';

const org = '/v1/qan/domain/org-larkfield';
const ruleset = `${org}/ruleset/rules-org-larkfield`;
const account = { accountId: 'acc-aws-shop', rbacAccessId: '' };
/**
 * Serves both as the number of items that addCombinations inserts and as the least that the engine
 * must report before the timing starts. Half of them match the search, which gives the 5,000 rows
 * in the result's name.
 */
const combinations = 10_000;

export async function rows(): Promise<BenchRow[]> {
  // The spreads are evaluated in order: the page of editor() is closed again before savedRows()
  // starts Postgres and the engine, so neither measurement slows the other.
  return [...(await editor()), ...(await savedRows())];
}

async function editor(): Promise<BenchRow[]> {
  const opened = await openPage('allocationBenchmarks.tsx');
  try {
    type Measured = Record<'open' | 'filter' | 'sort' | 'missed', number>;
    const { open, filter, sort, missed } = await opened.page.evaluate<Measured>('benchmarks.editor()');
    // Shared by the three timed rows; missed is a count of frames and carries its own bar and
    // unit.
    const painted = { bar: 150, unit: 'ms' };
    return [
      { name: 'Allocation: first of 10,000 rows painted after the answer', measured: open, ...painted },
      { name: 'Allocation: the same filtered', measured: filter, ...painted },
      { name: 'Allocation: the same sorted', measured: sort, ...painted },
      { name: 'Allocation: frames missed while a cut is dragged', measured: missed, bar: 0, unit: '' },
    ];
  } finally {
    await opened.close();
  }
}

async function savedRows(): Promise<BenchRow[]> {
  const postgres = await startPostgres();
  const engine = await startDemoEngine(postgres, { TESVO_DEMO_TODAY: '2026-03-18' });
  // A second way into the engine's database, for adding rows directly. The search path lets the
  // SQL name items, records and charges without their schema.
  const client = new pg.Client({
    host: '127.0.0.1',
    port: postgres.port,
    user: postgres.user,
    database: 'qan_demo',
    options: '-c search_path=qan',
  });
  try {
    await engine.signIn();
    // Throws on any code but 0, so that a refused request ends the run instead of being timed as a
    // quick answer.
    const ask = async (path: string, body: object) => {
      const answer = await engine.call('POST', path, body);
      if (answer.code !== 0) throw new Error(answer.error?.message);
      return answer.data;
    };
    const timePeriod = { start: '2026-02', end: '2026-02' };
    const bill = () => ask(`${org}/bills`, { rulesetId: '', granularity: 'monthly', timePeriod, toCurrency: 'USD' });
    // The first answer waits for the sample data.
    await bill();
    await client.connect();
    // Must follow the first bill: the insert copies an existing item of the account, and without
    // sample data it would find none and add nothing, without an error.
    await addCombinations(client);
    const page = { includes: { dimensions: [] }, scope: { paginator: { page: 1, pageSize: 20 } } };
    const { count } = await ask(`${ruleset}/combos`, { ...account, month: '', ...page });
    // Guards the measurement: with fewer combinations than were inserted, the times would describe
    // a smaller account than the row claims.
    if (count < combinations) throw new Error(`Only ${count} combinations`);

    const times: number[] = [];
    // Neighbouring rounds name different units, so no save merely repeats the one before it. With
    // five rounds the median is the third smallest time.
    for (const unitId of ['unit-finance', 'unit-data', 'unit-web', 'unit-finance', 'unit-data']) {
      const started = performance.now();
      // Matches the sub-accounts that addCombinations names with this prefix, those with even
      // numbers: 10,000 / 2 = 5,000.
      const filter = { search: 'half-', unitId: '', includes: { dimensions: [] } };
      await ask(`${ruleset}/combos/set`, {
        ...account,
        month: '',
        all: true,
        filter,
        units: [{ unitId, coverage: 1 }],
      });
      // Inside the timed span on purpose: the time runs from sending the save until the bill asked
      // for after it has been answered.
      await bill();
      times.push(performance.now() - started);
    }
    return [
      { name: 'Allocation: 5,000 rows saved and in the new bill', measured: median(times), bar: 2000, unit: 'ms' },
    ];
  } finally {
    // Goes from the dependent to what it depends on: the client and the engine both use Postgres,
    // so Postgres stops last.
    await client.end();
    await engine.stop();
    await postgres.stop();
  }
}

/** Projects of the sample account, each charged on every day of a month; every other one can be searched for. */
async function addCombinations(client: pg.Client): Promise<void> {
  // One statement does both inserts: the first copies a single item of the account 10,000 times
  // under new names and returns the ids, the second pairs each id with the 28 days of February,
  // which makes 280,000 charges. The values put into the text are constants of this module, not
  // input.
  await client.query(`
    with added as (
      insert into items (account, service_code, service_name, region_code, region_name, resource_id, resource_name,
        resource_type_code, resource_type_name, mrn, object_kind, charge_code, charge_name, unit, order_type, subscription,
        sub_account, project, tags, leads, cadence, bill_day, first_day, last_day, seed, cents, quantity, growth, noise, discount, coupon)
      select account, service_code, service_name, region_code, region_name, 'r-' || number, 'r-' || number,
        resource_type_code, resource_type_name, 'bench-' || number, object_kind, charge_code, charge_name, unit, order_type, subscription,
        case when number % 2 = 0 then 'half-' else 'other-' end || number, project, tags, true, 'day', 0, '2026-02-01', '2026-02-28', number, 100, 1, 0, 0, 0, 0
      from (select * from items where account = (select number from records where id = '${account.accountId}') limit 1) as item,
        generate_series(1, ${combinations}) as number
      returning id, account
    )
    insert into charges select account, day::date, id, 100, 100, 0, 1
    from added, generate_series(timestamp '2026-02-01', '2026-02-28', '1 day') as day`);
  // Refreshes the planner's statistics after the bulk insert; otherwise the timed queries could be
  // planned for the table as it was before.
  await client.query('analyze charges');
}
