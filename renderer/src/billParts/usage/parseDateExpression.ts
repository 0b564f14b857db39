import { fmt, parse } from '#common/period.ts';

/** Back in local calendar time. A day that the month lacks rolls into the next one. */
const back: Readonly<Record<string, (date: Date, count: number) => unknown>> = {
  d: (date, count) => date.setDate(date.getDate() - count),
  w: (date, count) => date.setDate(date.getDate() - 7 * count),
  M: (date, count) => date.setMonth(date.getMonth() - count),
  q: (date, count) => date.setMonth(date.getMonth() - 3 * count),
  y: (date, count) => date.setMonth(date.getMonth() - 12 * count),
};

/** The moment that "now", "now-30d", a day or an ISO 8601 time means. A day is its local midnight. */
export function parseDateExpression(text: string): Date {
  const date = read(text);
  if (!date || Number.isNaN(date.getTime())) throw new Error(`Invalid date expression: ${text}`);
  return date;
}

function read(text: string): Date | undefined {
  if (text === 'now') return new Date();
  const [, count, unit] = /^now-(\d+)([dwMqy])$/.exec(text) ?? [];
  if (count && unit) {
    const date = new Date();
    back[unit]!(date, Number(count));
    return date;
  }
  const [, day, time] = /^(\d{4}-\d{2}-\d{2})(T\d{2}:\d{2}.*)?$/.exec(text) ?? [];
  // The engine's own reading would take 31 February for a day in March.
  if (!day || fmt(parse(day)) !== day) return undefined;
  return time ? new Date(text) : parse(day);
}
