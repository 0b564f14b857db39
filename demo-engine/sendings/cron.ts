import { invalid } from '../router.ts';

const names = {
  month: ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'],
  weekday: ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'],
};

type Field = { from: number; to: number; names?: readonly string[] };

const fields: Field[] = [
  { from: 0, to: 59 },
  { from: 0, to: 23 },
  { from: 1, to: 31 },
  { from: 1, to: 12, names: names.month },
  // 7 is Sunday, too.
  { from: 0, to: 7, names: names.weekday },
];

/** Tells whether a moment, by the clock of this machine, is one of a schedule's. */
export type Schedule = (moment: Date) => boolean;

/** Reads a cron text: minute, hour, day of month, month, day of week. Older texts begin with seconds. */
export function readSchedule(spec: string): Schedule {
  const all = spec.trim().split(/\s+/).filter(Boolean);
  const texts = all.length === 6 ? all.slice(1) : all;
  if (texts.length === 0) throw invalid('The schedule is missing');
  const sets = texts.length === 5 ? texts.map((text, index) => readField(text, fields[index]!)) : [];
  const [minutes, hours, days, months, weekdays] = sets;
  if (!minutes || !hours || !days || !months || !weekdays) throw invalid(`"${spec}" is not a schedule`);
  // Where both days are given, either will do.
  const either = texts[2] !== '*' && texts[4] !== '*';
  return moment => {
    const onDay = days.has(moment.getDate());
    const weekday = moment.getDay();
    const onWeekday = weekdays.has(weekday) || (weekday === 0 && weekdays.has(7));
    return (
      minutes.has(moment.getMinutes()) &&
      hours.has(moment.getHours()) &&
      months.has(moment.getMonth() + 1) &&
      (either ? onDay || onWeekday : onDay && onWeekday)
    );
  };
}

function readField(text: string, field: Field): Set<number> | undefined {
  const values = new Set<number>();
  for (const part of text.toLowerCase().split(',')) {
    const [, first, last, step] = /^(\*|\w+)(?:-(\w+))?(?:\/(\d+))?$/.exec(part) ?? [];
    if (first === undefined) return undefined;
    const every = step === undefined ? 1 : Number(step);
    const from = first === '*' ? field.from : numberOf(first, field);
    const open = first === '*' || (step !== undefined && last === undefined);
    const to = open ? field.to : last === undefined ? from : numberOf(last, field);
    // Also where one of them isn't a number.
    if (!(every > 0 && from >= field.from && to <= field.to && from <= to)) return undefined;
    for (let value = from; value <= to; value += every) values.add(value);
  }
  return values;
}

function numberOf(text: string, { from, names: named = [] }: Field): number {
  const index = named.indexOf(text);
  return index >= 0 ? from + index : /^\d+$/.test(text) ? Number(text) : Number.NaN;
}
