/*
 * Asks the engine for the bills of one account, of all, of a domain or of a unit, and brings their
 * differing shapes into one: the money of a month or day, with named lists of its parts. The type
 * asked for decides the path, the query and the function that splits a bill. For a domain or unit
 * the ruleset is read first, as its id goes into their query.
 */
import type { z } from 'zod';
import type { ABill, BillMoney, List, PBill, UBill } from '#common/billRecords.ts';
import { childUnits } from '#common/childUnits.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { withVtagActivation } from '#common/virtualTags.ts';
import { type filters, type Frame, readFrames, reportingCurrency, type tagFilter } from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';

type Money = Partial<BillMoney> & { noData?: boolean };
/**
 * A name may recur within a list: nothing here adds up parts of the same name.
 */
type Part = readonly [name: string, money: Money];

/** The bill of one month or day, and what it is made of. */
export interface Bill {
  timestamp: string;
  currency: string;
  money: Money;
  /**
   * The keys depend on the type asked for: an account has only groups, "all" has accounts,
   * providers and groups, a domain or unit has accounts, units and groups.
   */
  parts: Record<string, Part[]>;
}

export interface Asked {
  type: 'all' | 'account' | 'domain' | 'unit';
  id?: string | undefined;
  domainId?: string | undefined;
  groupBy: string;
  filters: z.infer<typeof filters>;
  tag?: z.infer<typeof tagFilter>;
  currency: string;
  accessId?: string | undefined;
}

type Billed = BillMoney & { timestamp: string; currency: string; noData?: boolean };

/**
 * The noData of the bill overrides whatever a group says of itself.
 */
const groupsOf = ({ groups, noData }: Pick<ABill, 'groups' | 'noData'>): Part[] =>
  (groups ?? []).map(group => [groupKeyLabel(group.groupKey), { ...group, noData: !!noData }]);

/**
 * Two accounts of one type give two providers of the same name. A byVTag that isn't empty replaces
 * the accounts' own groups.
 */
const partsOfAll = ({ vIzoze, byVTag }: PBill) => ({
  accounts: (vIzoze ?? []).map((account): Part => [`${account.name} (${account.id})`, account]),
  providers: (vIzoze ?? []).map((account): Part => [account.type, account]),
  groups: byVTag?.length ? byVTag.map((group): Part => [group.value, group]) : (vIzoze ?? []).flatMap(groupsOf),
});

const partsOfUnit = (bill: UBill) => ({
  accounts: (bill.billByAccount ?? []).map((account): Part => [
    `${account.accountName} (${account.accountId})`,
    account,
  ]),
  units: childUnits(bill).map((unit): Part => [`${unit.fullName} (${unit.id})`, unit]),
  // Accounts may be divided by something else than services: then these names say nothing without theirs.
  groups: (bill.billByAccount ?? []).flatMap(account =>
    groupsOf(account).map(([name, money]): Part => {
      const isByService = (account.groupBy ?? 'service') === 'service';
      return [isByService ? name : `${account.accountName}: ${name}`, money];
    }),
  ),
});

/** An organisation has one set of rules, made with it. */
export async function defaultRuleset(engine: EngineClient, domainId: string, grant?: string): Promise<string> {
  const { list } = await engine.read<{ list?: List<{ id: string }> }>(`domain/${domainId}/ruleset`, grant);
  return list?.[0]?.id ?? '';
}

export async function readBills(engine: EngineClient, frames: readonly Frame[], asked: Asked): Promise<Bill[]> {
  // Without a domainId the id stands in for it, which suits a domain. A unit needs both: with the
  // id u1 alone, its path would be domain/u1/unit/u1.
  const { type, id = '', domainId = id, groupBy, accessId: grant } = asked;
  const read = async <Of extends Billed>(path: string, query: object, parts: (bill: Of) => Bill['parts']) => {
    const bills = await readFrames(frames, async frame => {
      type Answer = { dataPlane?: { bills?: List<Of> } | null };
      return (await engine.query<Answer>(`${path}/bills`, { ...frame, ...query }, grant)).dataPlane?.bills;
    });
    return bills.map(bill => {
      const { timestamp, currency } = bill;
      return { timestamp, currency, money: bill, parts: parts(bill) };
    });
  };
  if (type === 'account') {
    // Filters and tag go into the query of an account alone; for the other types they change
    // nothing here.
    const includes = { dimensions: asked.filters, tag: asked.tag ?? null };
    const query = withVtagActivation({ groupBy, includes, toCurrency: asked.currency, skipRows: true });
    return read<ABill>(`prov/account/${id}`, query, bill => ({ groups: groupsOf(bill) }));
  }
  const toCurrency = reportingCurrency(asked.currency);
  if (type === 'all') {
    const ownOnly = { userShareOnly: false, teamShareOnly: { enabled: false, teamId: '' } };
    return read<PBill>('prov', { groupBy, toCurrency, ...ownOnly }, partsOfAll);
  }
  const rulesetId = await defaultRuleset(engine, domainId, grant);
  const path = type === 'domain' ? `domain/${id}` : `domain/${domainId}/unit/${id}`;
  return read<UBill>(path, { rulesetId, toCurrency }, partsOfUnit);
}
