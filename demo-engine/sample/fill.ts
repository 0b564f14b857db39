import { correctCharges } from '../bills/corrections.ts';
import type { Database, Queries } from '../database.ts';
import { addDays, addMonths } from '../days.ts';
import { providerOf } from '../providers.ts';
import { addRecord, workspace } from '../records.ts';
import { sql } from '../sql.ts';
import { sampleAccounts, sampleSecret, type SampleAccount } from './accounts.ts';
import { addItems, postCharges, startPosting } from './charges.ts';
import { billedItems } from './items.ts';
import { addSampleAlerts } from './alerts.ts';
import { addSampleBuckets } from './buckets.ts';
import { addSampleDashboards } from './dashboards.ts';
import { addSampleJobs } from './jobs.ts';
import { addChannels } from './channels.ts';
import { addOrganisation } from './organisation.ts';
import { addResellerPeriods } from './resellers.ts';

/** Raise it when the sample company changes: what is stored is then made anew. */
const version = '21';

const months = 14;
const firstDayOf = (today: string) => `${addMonths(today.slice(0, 7), 1 - months)}-01`;

/**
 * Makes the sample company, all but its charges, when the database has none yet or one of another time or version.
 * Runs while no other engine prepares the database.
 */
export async function addSampleCompany(
  queries: Queries,
  {
    today,
    empty,
    fixedToday,
    teamPassword,
  }: { today: string; empty: boolean; fixedToday: boolean; teamPassword: string | undefined },
): Promise<void> {
  const [stored] = await queries.rows<{ value: string }>(sql`select value from demo_engine where name = 'sample'`);
  const [made] = await queries.rows<{ day: string }>(sql`select max(made) as day from postings`);
  const wanted = `${version}${empty ? ' empty' : ''}${teamPassword ? ' team' : ''}`;
  // Engines in other time zones may be a day ahead or behind; only a day that was asked for turns time back.
  const fromTheFuture = fixedToday && made?.day && made.day > today;
  if (stored?.value === wanted && !fromTheFuture) return;
  await queries.rows(sql`delete from demo_engine where name = 'budgets'`);

  await queries.rows(sql`
    truncate charges, items, postings, tagged_items, bound_accounts, shares, ruleset_months, locked_charges, records cascade`);
  if (!empty) {
    for (const account of sampleAccounts) {
      if (teamPassword || !account.owner) await addSampleAccount(queries, account, today);
    }
    await addOrganisation(queries, today, teamPassword);
    await addResellerPeriods(queries, today);
    await addChannels(queries);
    await addSampleJobs(queries);
    await addSampleAlerts(queries, today);
    await addSampleBuckets(queries);
    await addSampleDashboards(queries, today);
  }
  await queries.rows(sql`
    insert into demo_engine (name, value) values ('sample', ${wanted})
    on conflict (name) do update set value = excluded.value`);
}

const secretsOf = (type: string): Record<string, string> =>
  Object.fromEntries(
    providerOf(type).credFields.flatMap(field =>
      field.type === 'password' && field.required ? [[field.name, sampleSecret]] : [],
    ),
  );

async function addSampleAccount(queries: Queries, account: SampleAccount, today: string): Promise<void> {
  const {
    id,
    name,
    type,
    desc,
    currency,
    location = '',
    owner = workspace,
    lag = 0,
    missing = [],
    ext = {},
    credentials = {},
    settings,
  } = account;
  const record = await addRecord(
    queries,
    'account',
    {
      name,
      type,
      desc,
      location,
      currency,
      defaultGroupBy: 'service',
      groups: providerOf(type).groups,
      cronSpec: { enabled: true, spec: '20 6 * * *', scheduled: true },
      resourceCronSpec: { enabled: false, spec: '0 7 * * *', scheduled: false },
      credentials: { ...secretsOf(type), ...credentials },
      ext,
      locked: false,
      billApi: providerOf(type).billApi?.[0]?.id ?? '',
      hasResourceBill: true,
      isFilterSupported: true,
      lag,
      missingDays: missing.map(days => addDays(today, -days)),
      ...settings,
    },
    { id, owner, createdAt: `${addMonths(today.slice(0, 7), -months)}-11T09:24:00Z` },
  );
  await addAccountItems(queries, record.number, account, today);
}

/** Gives an account everything that it is charged for, from 14 months ago on. */
export async function addAccountItems(
  queries: Queries,
  number: number,
  account: SampleAccount,
  today: string,
): Promise<void> {
  const since = firstDayOf(today);
  await addItems(queries, number, billedItems(account, since, today));
  await startPosting(queries, number, since, today);
}

/**
 * Posts what the providers have charged up to today: everything at the first start, later the days since. Resolves to the
 * accounts that had something to post.
 */
export async function postUntilToday(database: Database, today: string): Promise<{ id: string; owner: string }[]> {
  const due = await database.rows<{ account: number; id: string; owner: string; until: string }>(sql`
    select account, records.id, owner, (${today}::date - coalesce((data ->> 'lag')::int, 0)) as until
    from postings join records on number = account
    where until < ${today}::date - coalesce((data ->> 'lag')::int, 0)
    order by (select count(*) from items where items.account = postings.account) desc`);
  const posted: typeof due = [];
  const waiting = due.values();
  const post = async () => {
    for (const entry of waiting) {
      if (!(await postCharges(database, entry.account, entry.until))) continue;
      await database.transaction(queries => correctCharges(queries, entry.account));
      posted.push(entry);
    }
  };
  // Two at a time: the other connections are for those who sign in meanwhile.
  await Promise.all([post(), post()]);
  // Fresh statistics: without them PostgreSQL takes the table for a small one.
  if (due.length > 0) await database.rows(sql`analyze charges`);
  return posted;
}
