import type { CronSpec } from './accountRecords.ts';

/** The engine's schedules: minute, hour, day of month, month, day of week. The page reads and writes, never runs them. */

/** The schedule of an account without one: every day at midnight. */
export const DEFAULT_CRON_SPEC = '0 0 * * *';

/** A schedule with all that the engine wants to have back. */
export const storedSchedule = (stored: CronSpec | null | undefined): Required<CronSpec> => ({
  enabled: stored?.enabled ?? false,
  spec: stored?.spec || DEFAULT_CRON_SPEC,
  scheduled: stored?.scheduled ?? false,
});

/** A sync schedule: numbers as texts, "*" for every hour or day. */
export interface CronParts {
  minute: string;
  hour: string;
  day: string;
}

export type ReportFrequency = 'daily' | 'weekly' | 'monthly' | 'custom';

/** A report's schedule. A part is null where the cron text says more than the form can. */
export interface ReportSchedule {
  frequency: ReportFrequency;
  /** HH:MM. */
  time: string | null;
  /** 0 is Sunday. */
  weekday: number | null;
  monthday: number | null;
}

const fieldsOf = (text: string | null | undefined) => text?.trim().split(/\s+/).filter(Boolean) ?? [];

/** The integer at the start of a text, kept within bounds. */
export function normalizeNumber(text: string | undefined, min: number, max: number, fallback: string): string {
  const number = Number.parseInt(text ?? '', 10);
  return Number.isNaN(number) ? fallback : String(Math.min(Math.max(number, min), max));
}

export function parseCronSpec(spec?: string | null): CronParts {
  const [minute, hour, day = '*'] = fieldsOf(spec?.trim() || DEFAULT_CRON_SPEC);
  return {
    minute: normalizeNumber(minute, 0, 59, '0'),
    hour: hour === '*' ? '*' : normalizeNumber(hour, 0, 23, '0'),
    day: day === '*' ? '*' : normalizeNumber(day, 1, 31, '*'),
  };
}

export function buildCronSpec({ minute, hour, day }: CronParts): string {
  return `${minute} ${hour} ${day} * *`;
}

export function cronPeriodOf({ day }: CronParts): 'day' | 'month' {
  return day === '*' ? 'day' : 'month';
}

const isNumber = (field: string | undefined): field is string => /^\d+$/.test(field ?? '');

export function parseCron(text?: string | null): ReportSchedule {
  const all = fieldsOf(text);
  const fields = all.length === 6 ? all.slice(1) : all;
  const [minute, hour, monthday, month, weekday] = fields;
  const schedule: ReportSchedule = { frequency: 'custom', time: null, weekday: null, monthday: null };
  if (fields.length !== 5) return schedule;
  if (isNumber(minute) && isNumber(hour)) schedule.time = `${hour.padStart(2, '0')}:${minute.padStart(2, '0')}`;
  if (month !== '*' || (monthday !== '*' && weekday !== '*')) return schedule;
  if (weekday !== '*') {
    return { ...schedule, frequency: 'weekly', weekday: isNumber(weekday) ? Number(weekday) % 7 : null };
  }
  if (monthday === '*') return { ...schedule, frequency: 'daily' };
  return { ...schedule, frequency: 'monthly', monthday: isNumber(monthday) ? Number(monthday) : null };
}

/** A custom schedule keeps its own text instead. */
export function buildCron({ frequency, time, weekday, monthday }: Partial<ReportSchedule>): string {
  const [hour, minute] = (time ?? '09:00').split(':').map(part => Number(part) || 0);
  const at = `${minute ?? 0} ${hour ?? 0}`;
  if (frequency === 'weekly') return `${at} * * ${weekday ?? 1}`;
  if (frequency === 'monthly') return `${at} ${monthday ?? 1} * *`;
  return `${at} * * *`;
}
