import type { ABill, BillIncludes, Granularity, TimePeriod, UBill } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { nameAsLast, sharedInPart, withdrawnFrom } from '#common/mergeBills.ts';
import { EPSILON } from '#common/money.ts';
import { providerHas } from '#common/providerFeatures.ts';
import { segments } from '#common/segments.ts';
import type { Caller, ReadableAccount } from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { readableScope } from '../allocation/domains.ts';
import { unallocatedCost } from '../allocation/overview.ts';
import { unitNameOf } from '../allocation/tree.ts';
import { accountBills } from '../bills/accountBills.ts';
import { unassigned } from '../bills/items.ts';
import { begunWithin, billsByAccount, lackingBills, missingBills } from '../bills/missingBills.ts';
import type { Engine } from '../engine.ts';
import { filteredName, groupName } from './filteredName.ts';
import type { Message } from './sendToChannel.ts';
import { wordsOf } from './words.ts';

export type BillQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  toCurrency: string;
  includes?: Partial<BillIncludes>;
};

type Cost = {
  name: string;
  total: number;
  /** Before credits. */
  invoiced: number;
  /** Nothing is known of it, as of parts of months that are billed as a whole. */
  noData?: boolean;
};

/** What something cost, and of what parts. */
export type Costs = Cost & {
  currency: string;
  parts: Cost[];
  /** Accounts with the time whose bills the total lacks. */
  missing: string[];
  /** Accounts whose bills begin only within the time, with their first day. */
  begun?: string[];
  /** Accounts of which an organisation's total has only a part. */
  inPart?: string[];
  /** What none of an organisation's cost centres bears. */
  unallocated?: number;
};

const shownParts = 5;

const sumOf = (costs: readonly Omit<Cost, 'name'>[]): Omit<Cost, 'name'> => ({
  total: costs.reduce((sum, { total }) => sum + total, 0),
  invoiced: costs.reduce((sum, { invoiced }) => sum + invoiced, 0),
});

/** The bills of a span of days: whole months as such, since some accounts have no other bills. */
async function billsOf<Bill>(query: BillQuery, read: (query: BillQuery) => Promise<Bill[]>): Promise<Bill[]> {
  if (query.granularity === 'monthly') return read(query);
  const spans = segments(query.timePeriod.start, query.timePeriod.end);
  const parts = await Promise.all(
    spans.map(({ granularity, ...timePeriod }) => read({ ...query, granularity, timePeriod })),
  );
  return parts.flat();
}

/** One account by what it is grouped by; with a group's key that group alone. */
export async function accountCosts(
  engine: Engine,
  { narrowing, ...account }: ReadableAccount,
  { groupBy, groupKey, ...query }: BillQuery & { groupBy: string; groupKey?: string },
): Promise<Costs> {
  const { database, today } = await engine.ready();
  const by = groupBy || 'total';
  const bills = await billsOf(query, span =>
    accountBills(database, account, today, { ...span, groupBy: by, narrowing, skipRows: true }),
  );
  const currency = bills[0]?.currency || query.toCurrency || account.data.currency;
  const parts = new Map<string, Cost>();
  for (const group of bills.flatMap((bill: ABill) => bill.groups ?? [])) {
    if (groupKey !== undefined && group.groupKey.key !== groupKey) continue;
    const name = groupKeyLabel(group.groupKey);
    const known = parts.get(name) ?? { total: 0, invoiced: 0 };
    parts.set(name, {
      name: groupName(by, name),
      total: known.total + group.payment.curr.total,
      invoiced: known.invoiced + group.invoice.curr.total,
    });
  }
  const named = by === 'total' || groupKey !== undefined ? [] : [...parts.values()];
  const group = groupKey === undefined ? '' : groupName(by, [...parts.keys()][0] ?? groupKey);
  const name = [filteredName(account.data.name, narrowing, query.includes), group].filter(Boolean).join(' · ');
  const noData = bills.every(bill => bill.noData);
  const called = bills.map(bill => ({ ...bill, name: account.data.name }));
  const missing = await lackingBills({ database, today }, query.timePeriod, called);
  const begun = await begunWithin({ database, today }, query.timePeriod, called);
  return { name, currency, ...sumOf([...parts.values()]), noData, parts: named, missing, begun };
}

/** What accounts that bill whole months alone cost in months of which a span has some days: it has nothing of them. */
async function wholeMonthsOnly(
  { granularity, timePeriod: { start, end }, ...query }: BillQuery,
  read: (query: BillQuery) => Promise<UBill[]>,
): Promise<UBill[]> {
  const days = granularity === 'monthly' ? [] : segments(start, end).filter(span => span.granularity === 'daily');
  const months = days.map(span => span.start.slice(0, 7));
  const bills = await Promise.all(
    months.map(month => read({ ...query, granularity: 'monthly', timePeriod: { start: month, end: month } })),
  );
  return bills.flat().map(bill => ({
    ...bill,
    billByAccount: (bill.billByAccount ?? [])
      .filter(({ accountType }) => providerHas('monthlyOnly', accountType))
      .map(account => ({ ...account, noData: true })),
  }));
}

/** An organisation or one of its cost centres by what is below it. */
export async function organisationCosts(
  call: Caller,
  place: { domainId: string; rulesetId: string; unitId: string },
  query: BillQuery,
): Promise<Costs> {
  const [data, scope] = [await call.engine.ready(), await readableScope(call, place)];
  const bills = await billsOf(query, span => organisationBills(data, scope, span));
  nameAsLast(bills);
  const name = (await unitNameOf(data.database, scope.domain, scope.unitId)) ?? bills[0]?.shortName ?? '';
  const costOf = (list: readonly UBill[]) =>
    sumOf(list.map(({ payment, invoice }) => ({ total: payment.curr.total, invoiced: invoice.curr.total })));
  const below = Map.groupBy(
    bills.flatMap(bill => bill.children ?? []),
    ({ id }) => id,
  );
  const whole = costOf(bills);
  // One that was deleted and made anew stands in locked months, too.
  const names = distinctNames(Array.from(below, ([id, [first]]) => ({ id, name: first!.shortName })));
  const parts: Cost[] = Array.from(below, ([id, found]) => ({
    name: names.get(id)!,
    ...costOf(found),
    noData: found.every(bill => bill.noData),
  }));
  const borneBelow = sumOf(parts);
  // What it bears itself.
  const own = { total: whole.total - borneBelow.total, invoiced: whole.invoiced - borneBelow.invoiced };
  if (parts.length > 0 && Object.values(own).some(amount => Math.abs(amount) > EPSILON)) parts.push({ name, ...own });
  const currency = bills[0]?.currency || query.toCurrency || 'USD';
  const unlisted = await wholeMonthsOnly(query, span => organisationBills(data, scope, span));
  const missing = await missingBills(data, query.timePeriod, billsByAccount([...bills, ...unlisted]));
  const begun = await begunWithin(data, query.timePeriod, billsByAccount(bills));
  missing.push(...withdrawnFrom(bills));
  const noData = bills.every(bill => bill.noData);
  const unallocated = await unallocatedCost(data, scope, query.timePeriod, currency);
  return { name, currency, ...whole, noData, parts, missing, begun, inPart: sharedInPart(bills), unallocated };
}

/** Outside the program nobody can tell yen from yuan by "¥". What a refund leaves of a sum is no credit of "-$0.00". */
export const moneyText = (amount: number, currency: string, language: string | undefined): string =>
  new Intl.NumberFormat(language || 'en', { style: 'currency', currency, signDisplay: 'negative' }).format(amount);

/** In the program a ratio stands beside an organisation's total; here that would be taken for all that its accounts cost. */
export const unallocatedText = (
  { unallocated = 0, currency }: Pick<Costs, 'unallocated' | 'currency'>,
  language: string | undefined,
): string[] =>
  Math.abs(unallocated) < EPSILON ? [] : [`${wordsOf(language).none} (${moneyText(unallocated, currency, language)})`];

const codes = new RegExp(`(?<=^| · |: )${unassigned}(?=$| · )`, 'g');

/** Bills mark with a code what has no value of a tag. */
export const withoutCodes = (name: string, language: string | undefined): string =>
  name.replaceAll(codes, wordsOf(language).none);

/** The costs as a text that a chat and a mailbox can show. */
export function costsMessage(
  title: string,
  costs: readonly Costs[],
  { period, today, language }: { period: TimePeriod; today: string; language: string | undefined },
): Message {
  const { total: totalWord, more, invoiced: invoicedWord, asOf, ...words } = wordsOf(language);
  const money = (amount: number, currency: string) => moneyText(amount, currency, language);
  const said = (name: string) => withoutCodes(name, language);
  const paid = ({ total, invoiced, noData }: Omit<Cost, 'name'>, currency: string) => {
    if (noData) return '—';
    // Credits that pay for everything would look like no costs at all.
    const isPaid = Math.abs(total) < EPSILON && invoiced >= EPSILON;
    return money(total, currency) + (isPaid ? ` (${invoicedWord}: ${money(invoiced, currency)})` : '');
  };
  const lines = costs.flatMap(each => {
    const { currency, noData, parts } = each;
    const isFree = ({ total }: Cost) => Math.abs(total) < EPSILON;
    const sorted = parts.toSorted((one, other) =>
      isFree(one) && isFree(other) ? other.invoiced - one.invoiced : other.total - one.total,
    );
    const rest = sorted.slice(shownParts);
    const shown = sorted.slice(0, shownParts);
    if (rest.length > 0) {
      // Services, tags and cost centres may be called like that, too.
      const isTaken = shown.some(part => part.name === more);
      const name = isTaken ? `${more} (${rest.length})` : more;
      shown.push({ name, ...sumOf(rest), noData: rest.every(part => part.noData) });
    }
    return [
      `${said(each.name)}: ${paid(each, currency)}`,
      ...(noData ? [] : shown.map(part => `- ${said(part.name)}: ${paid(part, currency)}`)),
    ];
  });
  const [first] = costs;
  const isKnown = costs.some(({ noData }) => !noData);
  if (first && costs.length > 1 && isKnown && costs.every(({ currency }) => currency === first.currency)) {
    lines.unshift(`${totalWord}: ${paid(sumOf(costs), first.currency)}`);
  }
  // Where nothing is known, nothing lacks a part.
  const missing = isKnown ? costs.flatMap(each => [...unallocatedText(each, language), ...each.missing]) : [];
  if (missing.length > 0) lines.push(`${words.missing}: ${missing.join(', ')}`);
  const inPart = isKnown ? costs.flatMap(each => each.inPart ?? []) : [];
  if (inPart.length > 0) lines.push(`${words.inPart}: ${inPart.join(', ')}`);
  const begun = isKnown ? costs.flatMap(each => each.begun ?? []) : [];
  if (begun.length > 0) lines.push(`${words.firstBill}: ${begun.join(', ')}`);
  const span = period.start === period.end ? period.start : `${period.start} – ${period.end}`;
  // A running month would be taken for the whole one by whoever reads of it later.
  const isOver = period.end < today.slice(0, period.end.length);
  const until = isOver || period.start === today ? '' : `, ${asOf.replace('%', today)}`;
  return { title: `${title} (${span}${until})`, text: lines.join('\n') };
}
