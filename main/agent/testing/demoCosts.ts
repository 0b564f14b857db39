/*
 * Leads a cost question through a fixed row of tool calls and then words the result. Nothing is
 * remembered between calls: how many answers have come in decides the next step, so their order is
 * fixed as plan, accounts, bills, plan. Once the bills are in, the columns to tell of are picked
 * one time, and the headline and the table both read their rows through that choice, which keeps
 * their figures in step.
 */
import { currentMonth, isWholeMonths, monthBefore, parsePeriod } from '#common/period.ts';
import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import { type Account, type Asked, CHANGES, money, read, type Step, table } from './demoParts.ts';

/**
 * One value per entry of `columns`, at the same index; null where a period has no bill.
 */
type Row = (number | null)[];
type Rows = Record<string, Row>;

/** The table of qan_bills. */
interface Bills {
  currency: string;
  columns: string[];
  payment: Row;
  accounts?: Rows;
  /**
   * When absent, a question about teams is answered from `groups`.
   */
  units?: Rows;
  groups?: Rows;
}

const SHOWN = 5;
const TEAM = /\bteams?\b|团队/i;

/** Any other question is answered with what a period cost, and how: what is asked for, else the latest complete month. */
export function costs(asked: Asked): Step {
  // The plan's own answer takes index 0, so the accounts are read from 1 and the bills from 2.
  const { answers, isChinese, text } = asked;
  if (answers.length === 0) return costPlan(isChinese, 'running', 'pending');
  if (answers.length === 1) return { tool: 'qan_accounts', input: {} };
  // What the page names goes before an account named in the question.
  const around = asked.around ?? namedAccount(text, read<{ accounts: Account[] }>(answers[1]!).accounts);
  const { start, end } = asked.period ?? parsePeriod(monthBefore(currentMonth()));
  switch (answers.length) {
    case 2: {
      // Whole months are sent as "2026-07", anything else as full days such as "2026-07-15".
      const length = isWholeMonths(start, end) ? 7 : 10;
      const period = { start: start.slice(0, length), end: end.slice(0, length) };
      // A cost center is not grouped by the tag: its table for teams comes from `units`.
      const groupBy = around?.type !== 'domain' && TEAM.test(text) ? { groupBy: 'tag::team' } : {};
      return { tool: 'qan_bills', input: { type: 'all', ...around, ...period, ...groupBy, top: 100 } };
    }
    case 3:
      return costPlan(isChinese, 'completed', 'completed');
  }
  return { text: summary({ ...asked, around }, read<Bills>(answers[2]!)) };
}

/** The one account that a question is about. "Shop staging" also names "Shop". */
function namedAccount(text: string, accounts: Account[]): Asked['around'] {
  // With the longest name first, the others need only be looked for within it. Two names of which
  // neither holds the other leave the account open, and all are asked for.
  const [longest, ...others] = accounts
    .filter(({ name }) => text.toLowerCase().includes(name.toLowerCase()))
    .sort((one, other) => other.name.length - one.name.length);
  const isOne = longest && others.every(({ name }) => longest.name.includes(name));
  return isOne ? { type: 'account', id: longest.id } : undefined;
}

function costPlan(isChinese: boolean, first: string, second: string): Step {
  const titles = isChinese ? ['读取账单', '汇总费用'] : ['Read the bills', 'Sum up the costs'];
  return {
    tool: 'update_plan',
    input: {
      title: isChinese ? '费用概览' : 'Cost overview',
      steps: [
        { title: titles[0], status: first },
        { title: titles[1], status: second },
      ],
    },
  };
}

/** What is told of the table. */
interface Told {
  period: string;
  /** With which it is compared; absent: it is the sum of several. */
  before: string | undefined;
  /**
   * True while the table has an "expected" column for the period told of.
   */
  isRunning: boolean;
  hasBill: boolean;
  costOf: (row: Row) => number;
  /** Part of a month is no less than a whole one. */
  changeOf: (row: Row) => number;
}

/** A single period beside the one before, the last of several beside the first if changes are asked for, else their sum. */
function toldOf({ columns, payment }: Bills, asksChanges: boolean): Told {
  // With 2026-09, 2026-10, 2026-11 and "2026-10 to 2026-11", a question about changes sets 2026-11
  // beside 2026-10, at index 1; any other takes the sum at index 3. Without a sum the comparison
  // starts from index 0.
  const sum = columns.findIndex(column => column.includes(' to '));
  const isCompared = sum < 0 || asksChanges;
  const now = isCompared ? columns.findLastIndex(column => !column.includes(' ')) : sum;
  const before = sum < 0 ? 0 : 1;
  // It is -1 where nothing is expected, and `Math.max` below then falls back to `now`.
  const expected = columns.indexOf(`${columns[now]} expected`);
  return {
    period: columns[now]!,
    before: isCompared ? columns[before] : undefined,
    isRunning: expected > 0,
    hasBill: payment[now] !== null,
    // A missing value counts as 0 here, which is why `hasBill` looks at the null itself.
    costOf: row => row[now] ?? 0,
    changeOf: row => (row[Math.max(now, expected)] ?? 0) - (row[before] ?? 0),
  };
}

function summary(asked: Asked, bills: Bills): string {
  const { isChinese, around } = asked;
  const told = toldOf(bills, CHANGES.test(asked.text));
  // Must come before the headline, which would tell a missing bill as a cost of 0.
  if (!told.hasBill) return isChinese ? `${told.period} 没有账单。` : `There is no bill for ${told.period}.`;
  const whose = around?.id ?? (isChinese ? '全部云账号' : 'all cloud accounts');
  const basis = isChinese
    ? `数据依据：${whose}，${told.period}；未核实最近同步时间。`
    : `Data basis: ${whose}, ${told.period}; the last sync was not verified.`;
  return [headline(bills, told, isChinese), costTable(asked, bills, told), basis].join('\n\n');
}

function headline(
  { payment, currency }: Bills,
  { period, before, isRunning, ...told }: Told,
  isChinese: boolean,
): string {
  const cost = money(told.costOf(payment), currency, isChinese);
  // The amount goes without its sign, since "more" or "less" tells the direction; no change at all
  // reads as "more".
  const change = money(Math.abs(told.changeOf(payment)), currency, isChinese);
  const isMore = told.changeOf(payment) >= 0;
  if (isChinese) {
    const changed = `，${isRunning ? '预计全月' : ''}比 ${before} ${isMore ? '增加' : '减少'} ${change}`;
    return `**${period} ${isRunning ? '截至目前' : ''}共应付 ${cost}**${before ? changed : ''}。`;
  }
  const expected = isRunning ? 'the whole month is expected to be ' : '';
  const changed = `, ${expected}${change} ${isMore ? 'more' : 'less'} than ${before}`;
  return `**${period} cost ${cost}${isRunning ? ' so far' : ''}**${before ? changed : ''}.`;
}

/** What the question names, else the largest of what it asks for. */
function costTable({ text, isChinese }: Asked, bills: Bills, { before, isRunning, costOf, changeOf }: Told): string {
  const { accounts = {}, groups = {}, units = groups } = bills;
  const rows = /account|账号|账户/i.test(text) ? accounts : TEAM.test(text) ? units : groups;
  const shortName = (name: string) => name.replace(/^(?:Amazon|AWS|Azure) | \(.*/g, '').toLowerCase();
  // Accounts are looked for even when the rows are services. "Amazon EC2" is found by "ec2", and
  // "Large (a1)" by "large".
  const named = Object.entries({ ...accounts, ...rows }).filter(([name]) =>
    text.toLowerCase().includes(shortName(name)),
  );
  // Ranked by absolute value, so a service that fell from 300 to 5 stands above one that rose from
  // 200 to 295.
  const sizeOf = before && CHANGES.test(text) ? changeOf : costOf;
  const shown = (named.length > 0 ? named : Object.entries(rows))
    .filter(([name]) => name !== VTAG_UNASSIGNED_SENTINEL)
    .sort(([, one], [, other]) => Math.abs(sizeOf(other)) - Math.abs(sizeOf(one)))
    .slice(0, SHOWN)
    .map(([name, row]) => [
      name,
      ...[costOf(row), ...(before ? [changeOf(row)] : [])].map(amount => money(amount, bills.currency, isChinese)),
    ]);
  const head = isChinese
    ? ['名称', '应付', isRunning ? '预计变化' : '变化']
    : ['Name', 'Payment', isRunning ? 'Expected change' : 'Change'];
  return shown.length > 0 ? table(before ? head : head.slice(0, 2), shown) : '';
}
