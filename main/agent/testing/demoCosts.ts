import { currentMonth, isWholeMonths, monthBefore, parsePeriod } from '#common/period.ts';
import { CHANGES, money, read, table, type Account, type Asked, type Step } from './demoParts.ts';

interface Amounts {
  payment: number;
  /** Both of a single month alone. */
  previousPayment?: number;
  expectedPayment?: number;
}
interface Entry extends Amounts {
  key?: string;
  /** Of a service, its code. */
  alsoCalled?: string;
  name?: string;
  others?: number;
  /** Whose costs a service's are. */
  accounts?: Entry[];
}
interface Bill extends Entry {
  period?: string;
  /** It will get more bills. */
  partial?: boolean;
  currency: string;
  groups?: Entry[];
}

/** What a period cost. */
interface Summary {
  period: string;
  whose: string;
  bill: Bill;
  isRunning: boolean;
  /** The month before has a whole bill, too. */
  hasBefore: boolean;
  isChinese: boolean;
}

/** Part of a month is no less than a whole one. */
const changeOf = ({ payment, previousPayment = 0, expectedPayment = payment }: Amounts) =>
  expectedPayment - previousPayment;

const SHOWN = 5;

/** The largest by this measure, and the others in one. */
function largestBy(measure: (entry: Entry) => number, entries: readonly Entry[]): Entry[] {
  const sorted = entries.toSorted((one, other) => Math.abs(measure(other)) - Math.abs(measure(one)));
  const rest = sorted.slice(SHOWN);
  const sum = (pick: (entry: Entry) => number) => rest.reduce((total, entry) => total + pick(entry), 0);
  const others = {
    others: sum(entry => entry.others ?? 1),
    payment: sum(entry => entry.payment),
    previousPayment: sum(({ previousPayment = 0 }) => previousPayment),
    expectedPayment: sum(({ payment, expectedPayment = payment }) => expectedPayment),
  };
  return rest.length > 0 ? [...sorted.slice(0, SHOWN), others] : sorted;
}

/** Whose costs are meant: of the account that the question names, else of what it was asked beside. */
function whoseOf({ text, around, isChinese }: Asked, accounts: readonly Account[]) {
  const said = text.toLowerCase();
  const found = accounts.filter(({ name }) => name.length > 2 && said.includes(name.toLowerCase()));
  // Who says "Shop Europe" doesn't mean "Shop".
  const named = found.filter(({ name }) => !found.some(other => other.name !== name && other.name.includes(name)));
  const account = named.find(({ id }) => id === around?.id) ?? named[0];
  if (named.length > 1 && account?.id !== around?.id) {
    throw new Error(
      isChinese
        ? '演示模型一次只能看一个云账号，请在输入框上方选择。'
        : 'The demonstration model looks at one account at a time. Choose it above the question.',
    );
  }
  const isAll = /\ball (?:\w+ ){0,2}accounts\b|(?:所有|全部)(?:云)?账[号户]/i.test(text);
  const one = account ? ({ type: 'account', id: account.id } as const) : isAll ? undefined : around;
  if (!one) return { input: { type: 'all' }, name: isChinese ? '全部云账号' : 'all cloud accounts' };
  const { name = one.id, accessId } = accounts.find(({ id }) => id === one.id) ?? {};
  // Beside a bill it is the share of that bill, of several.
  const through = one.id === around?.id ? (around.accessId ?? accessId) : accessId;
  return { input: { ...one, ...(through && { accessId: through }) }, name };
}

/** Any other question is answered with what a period cost, and how: what is asked for, else the latest complete month. */
export function costs(asked: Asked): Step {
  const { answers, isChinese } = asked;
  const period = asked.period ?? parsePeriod(monthBefore(currentMonth()));
  const month = period.kind === 'month' ? period.start.slice(0, 7) : undefined;
  if (answers.length === 0) return costPlan(isChinese, 'running', 'pending');
  if (answers.length === 1) return { tool: 'qan_accounts', input: {} };
  if (answers.length === 3) return costPlan(isChinese, 'completed', 'completed');
  const whose = whoseOf(asked, read<{ accounts: Account[] }>(answers[1]!).accounts);
  if (answers.length === 2) {
    const length = isWholeMonths(period.start, period.end) ? 7 : 10;
    const start = month ? monthBefore(month) : period.start.slice(0, length);
    return { tool: 'qan_bills', input: { ...whose.input, start, end: period.end.slice(0, length), top: 100 } };
  }
  const { bills, total } = read<{ bills: Bill[]; total?: Bill }>(answers[2]!);
  const bill = month ? bills.find(one => one.period === month) : (total ?? bills[0]);
  const name = month ?? [...new Set([period.start, period.end])].join(' ~ ');
  if (!bill) return { text: isChinese ? `${name} 没有账单。` : `There is no bill for ${name}.` };
  const summary: Summary = {
    period: name,
    whose: whose.name,
    bill,
    isRunning: bill.partial === true,
    hasBefore:
      month !== undefined && bill.previousPayment !== undefined && bills.some(one => one.period === monthBefore(month)),
    isChinese,
  };
  const service = serviceIn(asked.text, bill.groups ?? []);
  const basis = isChinese
    ? `数据依据：${whose.name}，${name}；未核实最近同步时间。`
    : `Data basis: ${whose.name}, ${name}; the last sync was not verified.`;
  const said = service ? [serviceText(service, summary)] : [headline(summary), costTable(asked, summary)];
  return { text: [...said, basis].filter(Boolean).join('\n\n') };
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

/** In capitals, but no service's own. */
const COMMON = /^(?:AWS|AI|\d+)$/;

/** The service that a question names, by its whole name or by a word such as "EC2". */
function serviceIn(text: string, groups: readonly Entry[]): Entry | undefined {
  const said = text.toLowerCase();
  const words = new Set(said.match(/[\p{L}\d]+/gu));
  const shortNames = ({ name, key = '', alsoCalled = '' }: Entry) =>
    `${name ?? key} ${alsoCalled}`.match(/\b[A-Z\d]{2,}\b/g)?.filter(word => !COMMON.test(word)) ?? [];
  return (
    groups.find(({ name, key }) => said.includes((name || key || '\n').toLowerCase())) ??
    groups.find(group => shortNames(group).some(word => words.has(word.toLowerCase())))
  );
}

/** The page of a single account shows another amount for the same service: so the answer says whose costs these are. */
function serviceText(service: Entry, { bill, isChinese, period, whose }: Summary): string {
  const title = service.name ?? service.key;
  const paid = (amount: number) => money(amount, bill.currency, isChinese);
  const cost = isChinese
    ? `**${title} 在 ${period} 共应付 ${paid(service.payment)}**：${whose}。`
    : `**${title} cost ${paid(service.payment)} in ${period}**, for ${whose}.`;
  const rows = (service.accounts ?? []).map(({ name, payment, others }) => [
    name ?? (isChinese ? `其他 ${others} 个` : `${others} others`),
    paid(payment),
  ]);
  return rows.length > 0 ? `${cost}\n\n${table(isChinese ? ['云账号', '应付'] : ['Account', 'Payment'], rows)}` : cost;
}

function headline({ bill, hasBefore, isChinese, isRunning, period }: Summary): string {
  const payment = money(bill.payment, bill.currency, isChinese);
  const change = money(Math.abs(changeOf(bill)), bill.currency, isChinese);
  const isMore = changeOf(bill) >= 0;
  if (isChinese) {
    const changed = `，${isRunning ? '预计全月比上月' : '比上月'}${isMore ? '增加' : '减少'} ${change}`;
    return `**${period} ${isRunning ? '截至目前' : ''}共应付 ${payment}**${hasBefore ? changed : ''}。`;
  }
  const expected = isRunning ? 'the whole month is expected to be ' : '';
  const changed = `, ${expected}${change} ${isMore ? 'more' : 'less'} than the month before`;
  return `**${period} cost ${payment}${isRunning ? ' so far' : ''}**${hasBefore ? changed : ''}.`;
}

function costTable({ text }: Asked, { bill, hasBefore, isChinese, isRunning }: Summary): string {
  const asksChanges = hasBefore && CHANGES.test(text);
  const byAccount = !bill.groups?.length || (asksChanges && /account|账号|账户/i.test(text));
  const entries = (byAccount ? bill.accounts : bill.groups) ?? [];
  if (!entries.length) return '';
  const rows = largestBy(asksChanges ? changeOf : ({ payment }) => payment, entries).map(entry => [
    entry.name ?? entry.key ?? (isChinese ? `其他 ${entry.others} 项` : `${entry.others} others`),
    money(entry.payment, bill.currency, isChinese),
    ...(hasBefore ? [money(changeOf(entry), bill.currency, isChinese)] : []),
  ]);
  const head = isChinese
    ? [byAccount ? '云账号' : '服务', '应付', isRunning ? '预计变化' : '变化']
    : [byAccount ? 'Account' : 'Service', 'Payment', isRunning ? 'Expected change' : 'Change'];
  return table(hasBefore ? head : head.slice(0, 2), rows);
}
