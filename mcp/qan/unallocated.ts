import type { ABill, BillGroup, List, TimePeriod, UBill } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { monthBefore, monthEnd, today } from '#common/period.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import { toCent } from './amounts.ts';
import type { EngineClient } from './engineClient.ts';

/** An account of an organisation, and by what it is divided. */
export type Bound = { accountId: string; mode?: string; key?: string };
/** What it cost in a month, and how much of that is allocated. */
export type Measured = { accountId: string; rbacAccessId?: string; total?: number; assigned?: number };

/** By what an account is divided; by resource nothing sums it up. */
const basisOf = ({ mode, key }: Bound) =>
  mode === 'tag' || mode === 'vtag' ? `${mode}::${key}` : mode === 'resource' ? undefined : key || 'service';

const paidIn = ({ payment }: Pick<BillGroup, 'payment'>) => payment?.curr?.total ?? 0;
const MOST_UNALLOCATED = 5;

/**
 * Reads what is left of an account: who asks what isn't allocated would else hear of its largest services, which mostly are.
 */
export async function unallocatedReader(
  engine: EngineClient,
  {
    domainId,
    rulesetId,
    month,
    toCurrency,
  }: { domainId: string; rulesetId: string; month: string; toCurrency: string },
) {
  const frame = { granularity: 'monthly', timePeriod: { start: month, end: month } };
  type Bills<Of> = { dataPlane?: { bills?: List<Of> } | null };
  const whole = await engine.query<Bills<UBill>>(`domain/${domainId}/bills`, { ...frame, rulesetId, toCurrency });
  const parts = whole.dataPlane?.bills?.[0]?.billByAccount ?? [];
  return async (bound: Bound, { rbacAccessId, total = 0, assigned = 0 }: Measured) => {
    const groupBy = basisOf(bound);
    const borne = parts.filter(({ accountId }) => accountId === bound.accountId);
    // What is mounted may be divided by something else. A month with rules of its own tells nothing of the general one.
    const isAlike = borne.every(part => !part.isResourceMapping && (part.groupBy || 'service') === groupBy);
    const isMeasured = Math.abs(borne.reduce((sum, part) => sum + paidIn(part), 0) - assigned) < 1;
    if (!groupBy || !isAlike || !isMeasured || total - assigned < 1) return {};
    const query = withVtagActivation({ ...frame, groupBy, includes: { dimensions: [] }, toCurrency, skipRows: true });
    const path = `prov/account/${bound.accountId}/bills`;
    const { dataPlane } = await engine.query<Bills<ABill>>(path, query, rbacAccessId);
    const left = new Map<string, number>();
    const add = (sign: number) => (group: BillGroup) => {
      const key = groupKeyLabel(group.groupKey);
      left.set(key, (left.get(key) ?? 0) + sign * paidIn(group));
    };
    const groups = dataPlane?.bills?.[0]?.groups ?? [];
    // A locked month doesn't have what was corrected or came since.
    if (Math.abs(groups.reduce((sum, group) => sum + paidIn(group), 0) - total) >= 1) return {};
    groups.forEach(add(1));
    borne.flatMap(({ groups }) => groups ?? []).forEach(add(-1));
    const largest = [...left].filter(([, amount]) => amount >= 1).toSorted(([, one], [, other]) => other - one);
    const named = largest.slice(0, MOST_UNALLOCATED).map(([key, amount]) => ({ key, payment: toCent(amount) }));
    return { mostlyUnallocated: { groupBy, groups: named } };
  };
}

/** So much of an account must have passed from the cost centres to none before that explains a fall. */
const MOVED = 0.1;

/**
 * What is left to no cost centre any more would seem to have ended, as after a tag was renamed by which an account is divided, or a
 * server was replaced by one without a tag.
 */
export async function lessAllocated(
  engine: EngineClient,
  ruleset: string,
  { start, end }: TimePeriod,
  accounts: readonly { accountId: string; accountName: string }[],
): Promise<{ lessAllocated?: string }> {
  const running = today().slice(0, 7);
  const over = monthBefore(running);
  const last = end < over ? end : over;
  const first = monthBefore(start < last ? start : last);
  const passed = Number(today().slice(8)) / Number(monthEnd(running).slice(8));
  // The first half of a month doesn't tell: what is paid on its first day may never be allocated.
  const months = end >= running && passed > 0.5 ? [last, running] : [last];
  const measuredIn = async (month: string) => {
    const { list } = await engine.read<{ list?: List<Measured> }>(`${ruleset}/accounts/progress?month=${month}`);
    return new Map(
      (list ?? []).map(({ accountId, total = 0, assigned = 0 }) => {
        const wholeMonth = month === running ? assigned / passed : assigned;
        return [accountId, { month, total, assigned: wholeMonth, left: total - assigned }];
      }),
    );
  };
  const [before, ...since] = await Promise.all([first, ...months].map(measuredIn));
  const told = ({ month, total, left }: { month: string; total: number; left: number }) =>
    `${Math.round((1 - left / total) * 100)} % in ${month}`;
  const named = [...new Map(accounts.map(({ accountId, accountName }) => [accountId, accountName]))].flatMap(
    ([id, name]) => {
      const then = before?.get(id);
      if (!then) return [];
      const less = since
        .flatMap(measured => measured.get(id) ?? [])
        // What has really ended isn't left over, and a purchase that nobody allocates takes nothing away from the others.
        .find(({ assigned, left }) => Math.min(then.assigned - assigned, left - then.left) > MOVED * then.total);
      return less ? `${name} (${id}): ${told(then)}, ${told(less)}` : [];
    },
  );
  return named.length > 0
    ? {
        lessAllocated: `Of what these accounts cost, so much was allocated: ${named.join('; ')}. What seems to have fallen or ended may go on and be left to no cost centre, as after a tag was renamed: qan_units tells what isn't allocated`,
      }
    : {};
}
