import { addDays, parsePeriod, type PeriodKey, stepPeriod, weekKeyOf } from '#common/period.ts';
import { md, mdSpan } from './usePeriodLabel.ts';

/** The rolling windows on offer, in days. */
export const ROLLING_DAYS = [7, 14, 30, 90];

/** The periods that a day belongs to. */
export function currentPeriods(day: string) {
  const month = day.slice(0, 7);
  const year = day.slice(0, 4);
  return { day, week: weekKeyOf(day), month, quarter: `${year}-Q${Math.ceil(Number(month.slice(5)) / 3)}`, year };
}

export interface PeriodPreset {
  /** Below "billOverview.period". */
  text: string;
  key: PeriodKey;
  detail: string;
}

/** The period of today and the one before, for each length. `monthName`: of a day, in short. */
export function periodPresets(
  today: string,
  language: string,
  monthName: (date: string) => string,
): [PeriodPreset, PeriodPreset][] {
  const { day, week, month, quarter, year } = currentPeriods(today);
  const pair = (now: PeriodKey, texts: [string, string], detail: (key: PeriodKey) => string) =>
    [now, stepPeriod(now, -1)!].map((key, index) => ({ text: texts[index]!, key, detail: detail(key) })) as [
      PeriodPreset,
      PeriodPreset,
    ];
  const weekDays = (key: PeriodKey) => {
    const { start, end } = parsePeriod(key);
    return mdSpan(start, end, language, '–');
  };
  return [
    [
      { text: 'yesterday', key: addDays(day, -1), detail: md(addDays(day, -1), language) },
      { text: 'today', key: day, detail: md(day, language) },
    ],
    pair(week, ['thisWeek', 'lastWeek'], weekDays),
    pair(month, ['thisMonth', 'lastMonth'], key => monthName(`${key}-01`)),
    pair(quarter, ['thisQuarter', 'lastQuarter'], key => key.slice(5)),
    pair(year, ['thisYear', 'lastYear'], key => key),
  ];
}
