import { tagKeyOf } from '#common/billFilters.ts';
import type { BillIncludes } from '#common/billRecords.ts';
import { wholeScopeKey } from '../days/buildAnomalyExtData.ts';
import type { AnomalyCauseContext } from './AnomalyCauseContext.ts';

const DAY = 86_400_000;

/** The days that end with the given one, oldest first; none when it can't be read. */
export function historyDates(day: string, count = 14): string[] {
  // In UTC no change of the clock moves a day.
  const end = Date.parse(`${day.slice(0, 10)}T00:00:00Z`);
  if (Number.isNaN(end)) return [];
  return Array.from({ length: count }, (_, index) =>
    new Date(end - (count - 1 - index) * DAY).toISOString().slice(0, 10),
  );
}

/** Takes a name of the form "charge item ➜ service" apart. */
export function chargeItemIdentity(name: string, fallbackService: string): { chargeItem: string; service: string } {
  const at = Math.max(name.lastIndexOf('➜'), name.lastIndexOf('↠'));
  if (at < 0) return { chargeItem: name.trim(), service: fallbackService.trim() };
  return { chargeItem: name.slice(0, at).trim(), service: name.slice(at + 1).trim() };
}

/** The view's filters, narrowed to its group and to one service. */
export function scopedUsageIncludes(
  { billIncludes, groupBy, groupKey }: Pick<AnomalyCauseContext, 'billIncludes' | 'groupBy' | 'groupKey'>,
  service: string,
): BillIncludes {
  const dimensions = billIncludes.dimensions.map(({ key, values }) => ({ key, values: [...values] }));
  let { tag } = billIncludes;
  const narrow = (key: string, value: string) => {
    // A filter that lets other values through as well doesn't narrow to this one.
    const held = dimensions.some(({ key: by, values }) => by === key && values.length === 1 && values[0] === value);
    if (!held) dimensions.push({ key, values: [value] });
  };
  if (groupKey && groupBy !== 'total' && groupKey !== wholeScopeKey(groupBy)) {
    const tagKey = tagKeyOf(groupBy);
    if (tagKey === undefined) narrow(groupBy, groupKey);
    else tag = { key: tagKey, values: [groupKey] };
  }
  narrow('service', service);
  return tag ? { dimensions, tag } : { dimensions };
}
