/*
 * Collects what an account or an organisation cost and writes it as a short text. accountCosts and
 * organisationCosts each fetch bills, add up their parts by name across all of them and return the
 * same Costs shape, which costsMessage sorts, shortens and formats through moneyText. Amounts are
 * added as the bills give them, and the first bill's currency labels the sum.
 */
import type { ABill, BillIncludes, Granularity, TimePeriod } from '#common/billRecords.ts';
import type { Caller, ReadableAccount } from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { readableScope } from '../allocation/domains.ts';
import { accountBills } from '../bills/accountBills.ts';
import { unassigned } from '../bills/items.ts';
import type { Engine } from '../engine.ts';
import type { Message } from './sendToChannel.ts';

export type BillQuery = {
  granularity: Granularity;
  timePeriod: TimePeriod;
  toCurrency: string;
  includes?: Partial<BillIncludes>;
};

/** What something cost, and of what parts. */
export type Costs = {
  name: string;
  currency: string;
  total: number;
  parts: { name: string; total: number }[];
};

const words = {
  en: { total: 'Total', more: 'Other', none: 'Unassigned' },
  zh: { total: '合计', more: '其他', none: '未分配' },
};
/**
 * Seven parts give five lines of their own and one more for the sum of the other two.
 */
const shownParts = 5;

/** One account by what it is grouped by; with a group's key that group alone. */
export async function accountCosts(
  engine: Engine,
  { narrowing, ...account }: ReadableAccount,
  { groupBy, groupKey = '', ...query }: BillQuery & { groupBy: string; groupKey?: string },
): Promise<Costs> {
  const { database, today } = await engine.ready();
  const by = groupBy || 'total';
  const bills = await accountBills(database, account, today, { ...query, groupBy: by, narrowing, skipRows: true });
  const currency = bills[0]?.currency || query.toCurrency || account.data.currency;
  const parts = new Map<string, number>();
  for (const group of bills.flatMap((bill: ABill) => bill.groups ?? [])) {
    // Without a groupKey every group counts; with one, the comparison is by key, not by the
    // description that is shown.
    if (groupKey && group.groupKey.key !== groupKey) continue;
    const name = group.groupKey.desc || group.groupKey.key;
    // Keyed by the shown name, so a group adds up over several bills, and groups with the same
    // description become one part.
    parts.set(name, (parts.get(name) ?? 0) + group.payment.curr.total);
  }
  const total = [...parts.values()].reduce((sum, part) => sum + part, 0);
  // Grouped by total, or narrowed to one group, the parts serve only for the sum: listing them
  // would repeat it.
  const named = by === 'total' || groupKey ? [] : [...parts].map(([name, part]) => ({ name, total: part }));
  // Only groups with this key are in the map by now, so its first name is the group's. If no bill
  // has the group, the key itself is shown.
  const group = groupKey && ([...parts.keys()][0] ?? groupKey);
  return { name: [account.data.name, group].filter(Boolean).join(' · '), currency, total, parts: named };
}

/** An organisation or one of its cost centres by what is below it. */
export async function organisationCosts(
  call: Caller,
  place: { domainId: string; rulesetId: string; unitId: string },
  query: BillQuery,
): Promise<Costs> {
  // The scope is resolved before any bills are requested, so a rejection there ends the call
  // without reading them.
  const bills = await organisationBills(await call.engine.ready(), await readableScope(call, place), query);
  const parts = new Map<string, number>();
  for (const { shortName, payment } of bills.flatMap(bill => bill.children ?? [])) {
    parts.set(shortName, (parts.get(shortName) ?? 0) + payment.curr.total);
  }
  // The total comes from the bills themselves, not from the parts, so it doesn't depend on the
  // children being complete. Without bills the name is empty and the total 0.
  return {
    name: bills[0]?.shortName ?? '',
    currency: bills[0]?.currency || query.toCurrency || 'USD',
    total: bills.reduce((sum, { payment }) => sum + payment.curr.total, 0),
    parts: [...parts].map(([name, total]) => ({ name, total })),
  };
}

/** Outside the program nobody can tell yen from yuan by "¥". */
export const moneyText = (amount: number, currency: string, language = 'en'): string =>
  new Intl.NumberFormat(language, { style: 'currency', currency }).format(amount);

/** The costs as a text that a chat and a mailbox can show. */
export function costsMessage(
  title: string,
  period: TimePeriod,
  costs: readonly Costs[],
  language: string | undefined,
): Message {
  // Variants such as zh-TW get the Chinese words too; any other language gets the English ones,
  // while its amounts still follow its own format.
  const { total: totalWord, more, none } = language?.startsWith('zh') ? words.zh : words.en;
  // An empty language must become undefined for the default of moneyText to apply, since
  // Intl.NumberFormat throws on an empty tag.
  const money = (amount: number, currency: string) => moneyText(amount, currency, language || undefined);
  // Bills mark with a code what has no value of a tag.
  const said = (name: string) =>
    name
      .split(' · ')
      .map(part => (part === unassigned ? none : part))
      .join(' · ');
  const lines = costs.flatMap(({ name, currency, total, parts }) => {
    // toSorted returns a copy, so the caller's parts keep their order.
    const sorted = parts.toSorted((one, other) => other.total - one.total);
    const rest = sorted.slice(shownParts).reduce((sum, part) => sum + part.total, 0);
    const shown = [
      ...sorted.slice(0, shownParts),
      ...(sorted.length > shownParts ? [{ name: more, total: rest }] : []),
    ];
    return [
      `${said(name)}: ${money(total, currency)}`,
      ...shown.map(part => `- ${said(part.name)}: ${money(part.total, currency)}`),
    ];
  });
  const [first] = costs;
  // Amounts in different currencies can't be added: USD 2 and USD 3 get a first line with $5.00,
  // USD and CNY get none. For a single cost the sum would only repeat its line.
  if (first && costs.length > 1 && costs.every(({ currency }) => currency === first.currency)) {
    const sum = costs.reduce((all, { total }) => all + total, 0);
    lines.unshift(`${totalWord}: ${money(sum, first.currency)}`);
  }
  const span = period.start === period.end ? period.start : `${period.start} – ${period.end}`;
  return { title: `${title} (${span})`, text: lines.join('\n') };
}
