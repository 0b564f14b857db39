import { buildCron, parseCron, type ReportFrequency } from '#common/cron.ts';

/** What the schedule's controls hold; switching the rhythm keeps the others'. */
export interface ScheduleForm {
  frequency: ReportFrequency;
  /** HH:MM. */
  time: string;
  weekday: number;
  monthday: number;
  custom: string;
}

export const FREQUENCIES: readonly ReportFrequency[] = ['daily', 'weekly', 'monthly', 'custom'];

/** A stored schedule that says more than the controls can stays the text it is. */
export function scheduleForm(spec = ''): ScheduleForm {
  const form: ScheduleForm = { frequency: 'daily', time: '09:00', weekday: 1, monthday: 1, custom: '0 9 * * *' };
  if (!spec) return form;
  const { frequency, time, weekday, monthday } = parseCron(spec);
  const day = { daily: 0, weekly: weekday, monthly: monthday, custom: null }[frequency];
  if (time === null || day === null) return { ...form, frequency: 'custom', custom: spec };
  return { ...form, frequency, time, weekday: weekday ?? 1, monthday: monthday ?? 1 };
}

export const scheduleText = ({ custom, ...schedule }: ScheduleForm): string =>
  schedule.frequency === 'custom' ? custom.trim() : buildCron(schedule);
