import { type AccountRule, general, isSame, monthRules, type RuledAccount, type Share } from '../allocation/rules.ts';
import { everyNode, nodeIn, treeOf } from '../allocation/tree.ts';
import type { Queries } from '../database.ts';
import { changeRecord, listRecords, type Stored } from '../records.ts';

/** Without a ruleset, all of the organisation's are meant. */
type Place = { domain: Stored<'domain'>; rulesetId?: string; today: string };

/**
 * What cost centres get by the general rule from now on they get for months that are over, too, which nobody had planned. The
 * alerts of their budgets begin anew with today's month. `isUnplanned`: by the ids of all that a budget covers.
 */
export async function passOverEndedMonths(
  queries: Queries,
  { domain, rulesetId, today }: Place,
  isUnplanned: (covered: ReadonlySet<string>) => boolean,
): Promise<void> {
  const tree = await treeOf(queries, domain);
  for (const { id: budgetId, data } of await listRecords(queries, 'budget', { having: { targetType: 'unit' } })) {
    const { domainId, rulesetId: of } = data.attributes;
    const isMeant = domainId === domain.id && (rulesetId === undefined || of === rulesetId);
    const target = isMeant ? nodeIn(tree, data.targetId || domain.id) : undefined;
    if (!target || !isUnplanned(new Set(everyNode(target).map(({ id }) => id)))) continue;
    for (const { id } of await listRecords(queries, 'budgetRule', { having: { budgetId } })) {
      await changeRecord(queries, 'budgetRule', id, { since: today });
    }
  }
}

type Given = { month: string; account: RuledAccount; rowIds: readonly string[]; units: readonly Share[] };

/** The same before rows are given to others than have borne them. What nobody bore was to be planned with. */
export async function passOverMoved(
  queries: Queries,
  place: Required<Place>,
  { month, account, rowIds, units }: Given,
): Promise<void> {
  if (month !== general) return;
  const shares = await sharesOf(queries, place, account);
  const borne = rowIds.flatMap(id => (shares.has(id) ? [shares.get(id)!] : []));
  if (borne.length === 0) return;
  await passOverEndedMonths(queries, place, covered => {
    const bears = (list: readonly Share[]) => list.some(({ unitId }) => covered.has(unitId));
    return bears(units) && !borne.every(bears);
  });
}

/** The same before an account is divided by something else: any cost centre may get more of it, but for the whole organisation. */
export async function passOverRedivided(
  queries: Queries,
  place: Required<Place>,
  account: RuledAccount,
): Promise<void> {
  if ((await sharesOf(queries, place, account)).size === 0) return;
  await passOverEndedMonths(queries, place, covered => !covered.has(place.domain.id));
}

async function sharesOf(
  queries: Queries,
  { rulesetId }: Required<Place>,
  account: RuledAccount,
): Promise<AccountRule['shares']> {
  const rules = await monthRules(queries, rulesetId, general, account.accountId);
  return rules.find(rule => isSame(rule, account))?.shares ?? new Map();
}
