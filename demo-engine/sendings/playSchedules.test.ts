/*
 * Plays one monthly report against a fake clock and a hand-made database, and notes the time
 * whenever its channel is looked up.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Engine } from '../engine.ts';
import { type Sql, statement } from '../sql.ts';
import { playSchedules } from './playSchedules.ts';

afterEach(() => void vi.useRealTimers());

test('a report that its mail server refuses all morning is tried again on the next day, without a restart', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 1, 8, 59, 30) });
  const data = { name: 'Monthly', spec: '0 9 1 * *', enabled: true, channelId: 'mail' };
  const report = { id: 'monthly', data, updatedAt: '2026-11-15T00:00:00Z' };
  const attempts: string[] = [];
  let isTaken = false;
  const answer = (query: Sql) => {
    const { text, values } = statement(query);
    // Like the real insert with its conflict clause, this yields a row only while the turn is
    // free; a delete frees it.
    if (text.includes('insert into report_turns')) return isTaken ? [] : [(isTaken = true)];
    if (text.includes('delete from report_turns')) isTaken = false;
    if (!values.includes('channel')) return values.includes('report') ? [report] : [];
    attempts.push(new Date().toTimeString().slice(0, 5));
    // The refusal comes at the channel lookup, sendReport's first step, so no mail server is
    // needed.
    throw new Error('Invalid login');
  };
  const database = { rows: async (query: Sql) => answer(query), row: async (query: Sql) => answer(query)[0] };
  const engine = { database, settings: {}, ready: async () => ({}) } as unknown as Engine;
  const stop = playSchedules(engine);
  // From 08:59:30 this reaches 00:29:30 of the next day.
  await vi.advanceTimersByTimeAsync(15.5 * 3_600_000);
  stop();
  expect(attempts).toEqual(['09:00', '09:01', '09:05', '09:21', '10:25', '00:00', '00:01', '00:05', '00:21']);
});
