/*
 * Turns job and step times into short texts and counts how long a step has taken. Input that is
 * missing or can't be read gives a placeholder, zero or the text itself, never an exception.
 */
import { pad } from '#common/period.ts';
import type { JobStep } from '#page/api/JobService.ts';

/** Seconds as "2m 5s"; there is no unit above minutes. */
export function formatElapsed(seconds?: number | null): string {
  if (!seconds || seconds <= 0) return '0s';
  if (seconds < 60) return `${seconds}s`;
  // 125 gives 2 minutes and a rest of 5, so "2m 5s"; a rest of 0 is left out.
  const rest = seconds % 60;
  return `${Math.floor(seconds / 60)}m${rest > 0 ? ` ${rest}s` : ''}`;
}

/** The engine's "1h2m3s" as "1:02:03". */
export function formatElapsedClock(elapsed?: string | null): string {
  if (!elapsed) return '—';
  // Each part is optional, so 'abc' matches too, but with no group filled; the next line then
  // returns it unchanged.
  const [, hours, minutes, seconds] = /^(?:(\d+)h)?\s*(?:(\d+)m)?\s*(?:(\d+)s)?/.exec(elapsed) ?? [];
  if (!hours && !minutes && !seconds) return elapsed;
  // Summing first carries over large parts: '90s' is 90 seconds and reads 01:30.
  const total = Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0);
  const clock = `${pad(Math.floor((total % 3600) / 60))}:${pad(total % 60)}`;
  return total >= 3600 ? `${Math.floor(total / 3600)}:${clock}` : clock;
}

export const isStepRunning = ({ state }: JobStep) => state?.toLowerCase() === 'running';

/** The whole seconds that a step has taken: up to `now` while it runs. */
export function stepSec(step: JobStep, now: number): number {
  // NaN makes an invalid date, where null would become 1970. A running step without a usable start
  // falls back to its reported time.
  const started = new Date(step.startedAt || Number.NaN).getTime();
  if (isStepRunning(step) && !Number.isNaN(started)) return Math.max(0, Math.round((now - started) / 1000));
  return Math.round(step.elapsedSec ?? 0);
}

/** "03/07 09:05", in local time. */
export function formatShortDateTime(time?: string | null): string {
  const date = new Date(time || Number.NaN);
  if (Number.isNaN(date.getTime())) return '—';
  const day = `${pad(date.getMonth() + 1)}/${pad(date.getDate())}`;
  return `${day} ${pad(date.getHours())}:${pad(date.getMinutes())}`;
}
