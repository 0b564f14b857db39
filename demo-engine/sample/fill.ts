import { askEach } from '#common/askEach.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { correctCharges, holdCharges } from '../bills/corrections.ts';
import { changeMissingDays } from '../bills/missingDays.ts';
import { leftAlone } from '../bills/syncCharges.ts';
import type { Database, Queries } from '../database.ts';
import { addDays, addMonths, lastDayOf, listDays } from '../days.ts';
import { hasExpired } from '../expiredSecret.ts';
import { providerOf } from '../providers.ts';
import { addRecord, type AccountRecord, workspace } from '../records.ts';
import { sql } from '../sql.ts';
import { sampleAccounts, sampleSecret, type SampleAccount } from './accounts.ts';
import { addItems, type LeftAlone, postCharges, restoreCharges, startPosting } from './charges.ts';
import { billedItems } from './items.ts';
import { addSampleAlerts } from './alerts.ts';
import { addBigCompany } from './bigCompany.ts';
import { addSampleBuckets } from './buckets.ts';
import { addSampleDashboards } from './dashboards.ts';
import { addSampleJobs } from './jobs.ts';
import { addChannels } from './channels.ts';
import { addOddCompany } from './oddCompany.ts';
import { addOrganisation } from './organisation.ts';
import { addResellerPeriods } from './resellers.ts';

/** Raise it when the sample company changes: what is stored is then made anew. */
const version = '18';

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
    scale,
    odd,
    begun,
  }: {
    today: string;
    empty: boolean;
    fixedToday: boolean;
    teamPassword: string | undefined;
    scale: number;
    odd: boolean;
    begun: Readonly<Record<string, string>>;
  },
): Promise<void> {
  const [stored] = await queries.rows<{ value: string }>(sql`select value from demo_engine where name = 'sample'`);
  const [made] = await queries.rows<{ day: string }>(sql`select max(made) as day from postings`);
  const wanted = `${version}${empty ? ' empty' : ''}${teamPassword ? ' team' : ''}${scale ? ` x${scale}` : ''}${odd ? ' odd' : ''}${Object.entries(begun).join(' ')}`;
  // Engines in other time zones may be a day ahead or behind; only a day that was asked for turns time back.
  const fromTheFuture = fixedToday && made?.day && made.day > today;
  if (stored?.value === wanted && !fromTheFuture) return;
  await queries.rows(sql`delete from demo_engine where name = 'budgets'`);

  await queries.rows(sql`
    truncate charges, items, postings, tagged_items, bound_accounts, shares, ruleset_months, locked_charges, records,
      sendings, report_turns cascade`);
  if (!empty) {
    for (const account of sampleAccounts) {
      const since = begun[account.id] ?? begun['others'];
      if (teamPassword || !account.owner) await addSampleAccount(queries, account, today, since);
    }
    await addOrganisation(queries, today, teamPassword);
    await addResellerPeriods(queries, today);
    await addChannels(queries);
    await addSampleJobs(queries);
    await addSampleAlerts(queries, today);
    await addSampleBuckets(queries, today);
    await addSampleDashboards(queries, today);
    if (odd) await addOddCompany(queries, today, firstDayOf(today));
    if (scale) await addBigCompany(queries, today, firstDayOf(today), scale);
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

async function addSampleAccount(
  queries: Queries,
  account: SampleAccount,
  today: string,
  since = firstDayOf(today),
): Promise<void> {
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
      cronSpec: { enabled: since <= today, spec: '20 6 * * *', scheduled: true },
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
  await addAccountItems(queries, record.number, account, today, since <= today ? since : undefined);
}

/** Gives an account everything that it is charged for, by default from 14 months ago on. */
export async function addAccountItems(
  queries: Queries,
  number: number,
  account: SampleAccount,
  today: string,
  since = firstDayOf(today),
): Promise<void> {
  await addItems(queries, number, billedItems(account, firstDayOf(today), today));
  await startPosting(queries, number, since, today);
}

type Due = {
  account: number;
  id: string;
  owner: string;
  since: string;
  posted: string;
  until: string;
  data: AccountRecord;
};

/** Whether new charges come without being asked for. Where the provider refuses the credentials, the history alone is there. */
const isSynced = (due: Due) => due.data.cronSpec?.enabled !== false && (due.posted < due.since || !hasExpired(due));

const isLocked = ({ type, billLockMonthly }: AccountRecord, day: string) =>
  !providerHas('unsynced', type) && billLockMonthly?.includes(day.slice(0, 7)) === true;

/**
 * The last day of which a provider may tell: those after a lock aren't free, but unknown until it is taken away. A locked
 * month that others follow stays as it is.
 */
function openUntil({ posted, until, data }: Due): string {
  if (providerHas('unsynced', data.type)) return until;
  if (data.locked) return posted;
  let month = until.slice(0, 7);
  while (data.billLockMonthly?.includes(month)) month = addMonths(month, -1);
  const last = lastDayOf(month);
  return last < until ? last : until;
}

/** A sync reads the latest month whole: what was cleared of it comes back, unless it is to be skipped. */
async function restoreLatestMonth(queries: Queries, { account, since, posted, data }: Due, left: LeftAlone) {
  const month = posted.slice(0, 7);
  if (posted < since || providerHas('unsynced', data.type) || left.locked.includes(month)) return;
  await restoreCharges(queries, account, { start: `${month}-01`, end: posted }, left.skipped);
}

/**
 * Posts what the providers have charged up to today: everything at the first start, later the days since. An account that
 * isn't synced by itself waits until it is asked for. Resolves to the accounts that had something to post.
 */
export async function postUntilToday(
  database: Database,
  today: string,
  asked: readonly string[] = [],
): Promise<Pick<Due, 'id' | 'owner' | 'data'>[]> {
  const due = await database.rows<Due>(sql`
    select account, records.id, owner, data, since, until as posted, (${today}::date - coalesce((data ->> 'lag')::int, 0)) as until
    from postings join records on number = account
    where until < ${today}::date - coalesce((data ->> 'lag')::int, 0)
    order by (select count(*) from items where items.account = postings.account) desc`);
  const posted: Due[] = [];
  const post = async (entry: Due) => {
    const { account } = entry;
    if (!isSynced(entry) && !asked.includes(entry.id)) return;
    // In one step: days without their discounts, or without what is locked, would stay so when the program is closed.
    const isPosted = await database.transaction(async queries => {
      // Its owner may have locked it since it was found due.
      const record = await holdCharges(queries, account);
      if (!record) return false;
      const { data } = record;
      const until = openUntil({ ...entry, data });
      if (until <= entry.posted) return false;
      const left = await leftAlone(queries, { number: account, data });
      if (!(await postCharges(queries, account, until, left))) return false;
      await restoreLatestMonth(queries, { ...entry, data }, left);
      await correctCharges(queries, account);
      const passed = listDays(addDays(entry.posted, 1), until).filter(day => isLocked(data, day));
      await changeMissingDays(queries, entry.id, days => [...days, ...passed]);
      return true;
    });
    if (isPosted) posted.push(entry);
  };
  // The other connections are for those who sign in meanwhile.
  await askEach(due, post, { atOnce: 2 });
  // Fresh statistics: without them PostgreSQL takes the table for a small one.
  if (posted.length > 0) await database.rows(sql`analyze charges`);
  return posted;
}
