import type { ABill, BillGroup, List, UBill } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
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
