import type { CronSpec } from '#common/accountRecords.ts';
import { storedSchedule } from '#common/cron.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { Queries } from '../database.ts';
import { localDay } from '../days.ts';
import type { Engine } from '../engine.ts';
import { hasExpired } from '../expiredSecret.ts';
import { startJob } from '../jobs.ts';
import { log } from '../log.ts';
import { findRecord, listRecords, type Stored } from '../records.ts';
import { postUntilToday } from '../sample/fill.ts';
import { sql } from '../sql.ts';
import { readSchedule, type Schedule } from './cron.ts';
import { isMonthly, sendReport } from './reports.ts';
import { tellOfCharges } from './tellOfCharges.ts';
import { mayPass, untilTaken } from './untilTaken.ts';

/** Which report, or sync of bills or resources, was due when: several engines on one database play the same schedules. */
export const dueTable = sql`create table if not exists report_turns (
  report_id text not null, due timestamptz not null, primary key (report_id, due))`;

const minute = 60_000;
/** From one month's report to the next, also where summer time ends between them. */
const longestWait = 32 * 24 * 60 * minute;
const mostMonths = 12;

/**
 * Sends every report, and has all bills and resources synced, whose schedule names this minute. What was due after `played`,
 * while the computer was off or asleep, is done now, once; but each month's report is sent, since the next one doesn't hold it.
 */
export async function playMinute(engine: Engine, moment: Date, played = moment.getTime() - minute): Promise<void> {
  const { database } = engine;
  const dueOf = (spec: string, updatedAt: string, now = moment.getTime()) => {
    const due = lastDue(readSchedule(spec), now, played);
    // What was made or changed later wasn't due then.
    const isOlder = due === undefined || moment.getTime() - due < minute || Date.parse(updatedAt) <= due;
    return isOlder ? due : undefined;
  };
  for (const { id, data, updatedAt } of await listRecords(database, 'report', { having: { enabled: true } })) {
    const turns: number[] = [];
    const before = (due: number) => new Date(due).setHours(0, 0, 0, 0) - minute;
    for (let due = dueOf(data.spec, updatedAt); due !== undefined; due = dueOf(data.spec, updatedAt, before(due))) {
      turns.unshift(due);
      // Resources are counted as they are now.
      if (data.type === 'resource' || !isMonthly(data.spec) || turns.length === mostMonths) break;
    }
    for (const due of turns) await untilTaken(`Report "${data.name}"`, () => sendDue(engine, id, due));
  }
  // One job for all, as a list of jobs shows only the latest.
  const due: Stored<'account'>[] = [];
  for (const account of await listRecords(database, 'account')) {
    const { id, data, updatedAt } = account;
    const syncDue = (schedule: CronSpec | undefined) => {
      const { enabled, spec } = storedSchedule(schedule);
      return enabled ? dueOf(spec, updatedAt) : undefined;
    };
    const resources = providerHas('inventory', data.type) ? syncDue(data.resourceCronSpec) : undefined;
    if (resources !== undefined && (await takeTurn(database, id, onWall(resources)))) {
      await addSync(database, 'SyncResource', [id]);
    }
    const isRead = !providerHas('unsynced', data.type) && !data.locked && !hasExpired(account);
    const bills = isRead ? syncDue(data.cronSpec) : undefined;
    if (bills === undefined) continue;
    // A new day brings its bills by itself, too.
    await engine.ready();
    if (await wasSynced(database, id, bills)) continue;
    if (await takeTurn(database, `${id} bills`, onWall(bills))) due.push(account);
  }
  for (const own of Map.groupBy(due, ({ owner }) => owner).values()) {
    await syncBills(
      engine,
      own.map(({ id }) => id),
    );
  }
}

const wasSynced = async (queries: Queries, accountId: string, since: number): Promise<boolean> =>
  Boolean(
    await queries.row(sql`
      select id from records where kind = 'job' and created_at >= ${new Date(since).toISOString()}
        and data ->> 'type' in ('SyncBills', 'SyncAll') and data -> 'accounts' ? ${accountId} limit 1`),
  );

/** What accounts lack comes now, as after their schedule was switched on again. */
async function syncBills(engine: Engine, accounts: string[]): Promise<void> {
  const { database, today } = await engine.ready();
  const posted = await postUntilToday(database, today, accounts);
  await addSync(database, 'SyncBills', accounts);
  if (posted.length > 0) tellOfCharges(engine);
}

async function addSync(database: Queries, type: string, accounts: string[]): Promise<void> {
  const job = { type, accounts, invokedRole: 'system' };
  await startJob(database, job.type, job.accounts, job);
  // There may be one each hour: within a year they would make the list of jobs slow.
  await database.rows(sql`
    delete from records where kind = 'job' and created_at < now() - interval '7 days'
      and data @> ${JSON.stringify(job)}::jsonb and jsonb_array_length(data -> 'accounts') = ${accounts.length}`);
}

/** By the clock on the wall: engines of one database that stand in several time zones do a thing once. */
const onWall = (due: number) => new Date(due - new Date(due).getTimezoneOffset() * minute).toISOString();

/** False where it was another engine's. */
const takeTurn = async (queries: Queries, id: string, due: string): Promise<boolean> =>
  Boolean(
    await queries.row(sql`
      insert into report_turns (report_id, due) values (${id}, ${due}) on conflict do nothing returning due`),
  );

/** What isn't taken is nobody's turn any more: a later attempt, or another engine, may have it. */
async function sendDue(engine: Engine, id: string, due: number): Promise<void> {
  const { database, settings } = engine;
  const report = await findRecord(database, 'report', id);
  if (!report?.data.enabled) return;
  const turn = onWall(due);
  if (!(await takeTurn(database, id, turn))) return;
  try {
    await sendReport(engine, report, { day: settings.today ?? localDay(new Date(due)) });
  } catch (error) {
    if (mayPass(error)) await database.rows(sql`delete from report_turns where report_id = ${id} and due = ${turn}`);
    throw error;
  }
}

/** The last minute that a schedule names of those that have begun since `played`. */
function lastDue(schedule: Schedule, now: number, played: number): number | undefined {
  let due = now - (now % minute);
  while (due > Math.max(played, now - longestWait)) {
    const moment = new Date(due);
    if (schedule.has(moment)) return due;
    // A day without any is passed over.
    due = (schedule.hasDay(moment) ? due : moment.setHours(0, 0, 0, 0)) - minute;
  }
  return undefined;
}

/** Plays all schedules from now on; returns what ends it. */
export function playSchedules(engine: Engine): () => void {
  let timer: NodeJS.Timeout;
  // As the clock on the wall stood: whoever has flown east since gets the reports of the hours that it was put forward.
  let played = '1970-01-01T00:00';
  const wait = () => {
    timer = setTimeout(play, minute - (Date.now() % minute));
  };
  const play = () => {
    wait();
    const now = new Date();
    // What nobody took yesterday, as a mail server whose password has changed, is tried again each day.
    const since = played.startsWith(localDay(now)) ? Date.parse(played) : 0;
    // A computer that wakes may not reach its team's database yet: the next minute makes up for this one.
    const playing = playMinute(engine, now, since).then(() => {
      played = onWall(now.getTime()).slice(0, -1);
    });
    // A new day's charges come also while nobody looks at them: alerts depend on it.
    Promise.all([playing, engine.ready()]).catch((error: unknown) => log('ERROR', 'reports', String(error)));
  };
  wait();
  return () => clearTimeout(timer);
}
