import type { Engine } from '../engine.ts';
import { log } from '../log.ts';
import { listRecords } from '../records.ts';
import { sql } from '../sql.ts';
import { readSchedule } from './cron.ts';
import { sendReport } from './reports.ts';

/** Which report was due when: several engines on one database play the same schedules. */
export const dueTable = sql`create table if not exists report_turns (
  report_id text not null, due timestamptz not null, primary key (report_id, due))`;

const minute = 60_000;

/** Sends every report whose schedule names this minute. */
export async function playMinute(engine: Engine, moment: Date): Promise<void> {
  const due = new Date(Math.floor(moment.getTime() / minute) * minute).toISOString();
  const reports = await listRecords(engine.database, 'report', { having: { enabled: true } });
  for (const report of reports) {
    if (!readSchedule(report.data.spec)(moment)) continue;
    const turn = await engine.database.row(sql`
      insert into report_turns (report_id, due) values (${report.id}, ${due}) on conflict do nothing returning due`);
    if (!turn) continue;
    await sendReport(engine, report).catch((error: unknown) => {
      log('WARN', 'reports', `"${report.data.name}" was not sent: ${String(error)}`);
    });
  }
}

/** Plays all schedules from now on; returns what ends it. */
export function playSchedules(engine: Engine): () => void {
  let timer: NodeJS.Timeout;
  const wait = () => {
    timer = setTimeout(play, minute - (Date.now() % minute));
  };
  const play = () => {
    wait();
    playMinute(engine, new Date()).catch((error: unknown) => log('ERROR', 'reports', String(error)));
  };
  wait();
  return () => clearTimeout(timer);
}
