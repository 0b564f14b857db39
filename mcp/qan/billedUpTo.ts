import type { ABill, List, TimePeriod } from '#common/billRecords.ts';
import { billedTo, openDays } from '#common/estimates.ts';
import { monthEnd, monthStart, today } from '#common/period.ts';
import type { EngineClient } from './engineClient.ts';

/**
 * To which day an account is billed, of the months that a period touches: one that is over may still lack its last bills,
 * and without them it mustn't pass for a fall in costs.
 */
export async function billedUpTo(
  engine: EngineClient,
  accountId: string,
  { start, end }: TimePeriod,
  grant?: string,
): Promise<string> {
  const months = { start: monthStart(start), end: monthEnd(end) };
  const open = openDays(months, today());
  let days: ABill[] | null = null;
  if (open) {
    const { granularity, ...timePeriod } = open;
    const total = { groupBy: 'total', includes: { dimensions: [] }, toCurrency: '', skipRows: true };
    type Bills = { dataPlane?: { bills?: List<ABill> } | null };
    const query = { granularity, timePeriod, ...total };
    days = (await engine.query<Bills>(`prov/account/${accountId}/bills`, query, grant)).dataPlane?.bills ?? [];
  }
  // Nothing tells of days where an account is billed by the month.
  return billedTo(days, months, today()) ?? months.end;
}
