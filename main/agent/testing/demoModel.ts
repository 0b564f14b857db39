// What the demonstration model says: answers from the user's real data by fixed rules, for whoever tries the agent
// without a key.
import { setTimeout as sleep } from 'node:timers/promises';
import { currentMonth, monthBefore } from '#common/period.ts';
import type { Question, ReplyPart } from './protocols/conversation.ts';

interface Asked {
  text: string;
  isChinese: boolean;
  /** The cloud account that the question is about, if it is about one. */
  accountId?: string;
  /** What the tools have answered since, in order. */
  answers: string[];
}
type Step = { tool: string; input: object } | { text: string };

/** A question without what the page puts around it. */
export function withoutScope(text: string): string {
  const question = text.split(/\[(?:Question|My question|我的问题)\]\n/).at(-1)!;
  return question.replace(/\n\n(?:Answer in English\.|用中文回答。)$/, '');
}

/** What a view asks by itself, with all that it shows, is about its costs. */
const VIEW = /^\[(?:Current view|当前视图)\]/;
/** An account as the agent's page names it, or as a view of its bill does. */
const ACCOUNTS = [/cloud account "[^"]*" \(id ([^\s,)]+)/, /[(（]ABILL[)）]\n- [^\n]*\(([^\s()]+)\)\n/];

export async function* demoReply(question: Question): AsyncIterable<ReplyPart> {
  const step = question.tools.length ? chat(question) : { text: completion(question) };
  if ('tool' in step) {
    const tool = question.tools.find(name => name === step.tool || name.endsWith(`__${step.tool}`));
    if (tool) yield { tool, input: step.input };
    else
      yield {
        text: readLanguage(question)
          ? '没有可用的数据：请先选择工作区。'
          : 'There is no data: select a workspace first.',
      };
    return;
  }
  for (const piece of step.text.match(/\s*[^\s\u3000-\u9fff]+|\s*[\u3000-\u9fff]{1,4}|\s+/g) ?? []) {
    yield { text: piece };
    await sleep(8);
  }
}

const readLanguage = ({ system }: Question) => /interface language is \w+ Chinese/.test(system);

/** Titles, follow-up questions and remarks, which are asked for without tools. */
function completion({ turns, system }: Question): string {
  const asked = turns.at(-1)?.text ?? '';
  const isChinese = /Reply in \w+ Chinese/.test(system);
  const [, first] = /^\[First user message\]\n([^]*)\n\n/.exec(asked) ?? [];
  // In whatever language the page says that a question follows.
  const heard = first?.split(/\n\n\[[^\]\n]+\]\n/).at(-1);
  if (heard) return titleOf(withoutScope(heard).trim());
  if (asked.startsWith('Question: ')) {
    return JSON.stringify(
      isChinese
        ? ['哪个云账号增长最多？', '这个月有哪些异常？']
        : ['Which account grew most?', 'Is anything unusual this month?'],
    );
  }
  return isChinese ? '这段文字来自演示模型。' : 'These words come from a demonstration model.';
}

/** The question's beginning, of whole words where it has any. */
const titleOf = (text: string) =>
  (/^.{12,30}(?!\S)/.exec(text)?.[0] ?? text.slice(0, 30)).replace(/[\s,.:;，。：；]+$/, '');

function chat(question: Question): Step {
  const last = question.turns.findLastIndex(({ role }) => role === 'user');
  const text = question.turns[last]?.text ?? '';
  const said = withoutScope(text);
  const asked: Asked = {
    text: VIEW.test(said) ? '' : said,
    isChinese: readLanguage(question),
    accountId: ACCOUNTS.map(pattern => pattern.exec(text)?.[1]).find(Boolean),
    answers: question.turns.slice(last + 1).flatMap(turn => (turn.role === 'tool' ? turn.text : [])),
  };
  const topic = topics.find(({ pattern }) => pattern.test(asked.text)) ?? { next: costs };
  try {
    const step = topic.next(asked);
    if ('tool' in step) return step;
    const note = asked.isChinese
      ? '*演示：文字由演示模型按固定规则写成，数字来自当前工作区的引擎。*'
      : '*Demonstration: a model with fixed rules wrote these words; the figures are those of the open workspace.*';
    return { text: `${step.text}\n\n${note}` };
  } catch (error) {
    return {
      text: `${asked.isChinese ? '没有读到数据：' : 'The data could not be read: '}${(error as Error).message}`,
    };
  }
}

/** A tool's data. One that failed says why in words. */
function read<Data>(answer: string): Data {
  try {
    return JSON.parse(answer) as Data;
  } catch (cause) {
    throw new Error(answer, { cause });
  }
}

/** Asks for what has changed, not for what is large. */
const CHANGES = /\b(?:chang|gr[eo]w|rose|fell|increas|decreas)|变化|增长|上涨|下降/i;

const topics: { pattern: RegExp; next: (asked: Asked) => Step }[] = [
  {
    pattern: /(?:create|add|new|新建|创建|建|加).*(?:cost cent|unit|domain|organisation|单元|集合|部门|成本中心)/i,
    next: proposal,
  },
  { pattern: /unusual|anomal|spike|异常|突增/i, next: anomalies },
  { pattern: CHANGES, next: costs },
  { pattern: /accounts|账号|账户/i, next: accounts },
];

/** Such as "-US$1,200.50"; it stands at the right of its column. */
const isFigure = (cell: string | number | undefined) => /^\D{0,4}\d[\d.,]*$/.test(String(cell ?? ''));

const table = (head: string[], rows: (string | number)[][]) =>
  [head, head.map((_, column) => (column > 0 && isFigure(rows[0]?.[column]) ? '--:' : '---')), ...rows]
    .map(cells => `| ${cells.join(' | ')} |`)
    .join('\n');

const money = (amount: number, currency: string, isChinese: boolean) =>
  new Intl.NumberFormat(isChinese ? 'zh-CN' : 'en-US', { style: 'currency', currency }).format(amount);

interface Account {
  id: string;
  name: string;
  provider: string;
  currency?: string;
  sharedBy?: string;
}

function accounts({ answers, isChinese }: Asked): Step {
  if (!answers.length) return { tool: 'qan_accounts', input: {} };
  const list = read<{ accounts: Account[] }>(answers[0]!).accounts;
  const rows = list.map(({ name, provider, currency = '', sharedBy = '' }) => [name, provider, currency, sharedBy]);
  return {
    text: isChinese
      ? `共有 ${list.length} 个云账号。\n\n${table(['云账号', '云厂商', '币种', '共享者'], rows)}`
      : `There are ${list.length} cloud accounts.\n\n${table(['Account', 'Provider', 'Currency', 'Shared by'], rows)}`,
  };
}

function anomalies({ answers, isChinese }: Asked): Step {
  const month = currentMonth();
  if (!answers.length) return { tool: 'qan_anomalies', input: { month } };
  if (answers.length === 1) return { tool: 'qan_accounts', input: {} };
  const counts = read<{ accounts: { accountId: string; count: number }[] }>(answers[0]!).accounts;
  const names = new Map(read<{ accounts: Account[] }>(answers[1]!).accounts.map(({ id, name }) => [id, name]));
  const unusual = counts.filter(({ count }) => count > 0).sort((one, other) => other.count - one.count);
  if (!unusual.length) return { text: isChinese ? `${month} 没有异常。` : `Nothing is unusual in ${month}.` };
  const rows = unusual.map(({ accountId, count }) => [names.get(accountId) ?? accountId, count]);
  return {
    text: isChinese
      ? `${month} 有 ${unusual.length} 个云账号出现异常费用。\n\n${table(['云账号', '异常数'], rows)}`
      : `${unusual.length} cloud accounts have unusual costs in ${month}.\n\n${table(['Account', 'Unusual days'], rows)}`,
  };
}

function proposal({ text, answers, isChinese }: Asked): Step {
  if (answers.length)
    return { text: isChinese ? '方案已生成，请在上方确认。' : 'A proposal is ready for you to confirm.' };
  const listed = /(?:[:：]|called|named|名为|叫)\s*(.+)$/s.exec(text)?.[1]?.split(/[,，、;；]|\s+and\s+|和/) ?? [];
  const names = listed.map(name => name.trim().replace(/[.。"“”]/g, '')).filter(Boolean);
  const fallback = isChinese ? ['研发', '市场'] : ['Research', 'Marketing'];
  return {
    tool: 'propose_create_structure',
    input: { newUnits: (names.length ? names : fallback).map(name => ({ name })) },
  };
}

interface Amounts {
  payment: number;
  previousPayment: number;
  /** Of a month that is still running. */
  expectedPayment?: number;
}
interface Bill extends Amounts {
  period: string;
  currency: string;
  groups?: Entry[];
  accounts?: Entry[];
}
interface Entry extends Amounts {
  key?: string;
  name?: string;
  others?: number;
}

/** Part of a month is no less than a whole one. */
const changeOf = ({ payment, previousPayment, expectedPayment = payment }: Amounts) =>
  expectedPayment - previousPayment;

const SHOWN = 5;

/** Those that changed most, and the others in one. */
function mostChanged(entries: readonly Entry[]): Entry[] {
  const sorted = entries.toSorted((one, other) => Math.abs(changeOf(other)) - Math.abs(changeOf(one)));
  const rest = sorted.slice(SHOWN);
  const sum = (pick: (entry: Entry) => number) => rest.reduce((total, entry) => total + pick(entry), 0);
  const others = {
    others: sum(entry => entry.others ?? 1),
    payment: sum(entry => entry.payment),
    previousPayment: sum(entry => entry.previousPayment),
    expectedPayment: sum(({ payment, expectedPayment = payment }) => expectedPayment),
  };
  return rest.length > 0 ? [...sorted.slice(0, SHOWN), others] : sorted;
}

/** What a month cost beside the month before. */
interface CostSummary {
  month: string;
  before: string;
  /** The month isn't over: its change is the expected one. */
  isRunning: boolean;
  payment: string;
  /** Without a sign. */
  change: string;
  isMore: boolean;
  /** Absent: of all accounts. */
  accountId: string | undefined;
}

const english = ({ month, before, isRunning, payment, change, isMore, accountId }: CostSummary) => ({
  headline: [
    `**${month} cost ${payment}${isRunning ? ' so far' : ''}**,`,
    isRunning ? 'the whole month is expected to be' : '',
    `${change} ${isMore ? 'more' : 'less'} than the month before.`,
  ]
    .filter(Boolean)
    .join(' '),
  basis: `Data basis: ${accountId ?? 'all cloud accounts'}, ${before} to ${month}; the last sync was not verified.`,
});

const chinese = ({ month, before, isRunning, payment, change, isMore, accountId }: CostSummary) => ({
  headline: [
    `**${month} ${isRunning ? '截至目前' : ''}共应付 ${payment}**，`,
    isRunning ? '预计全月比上月' : '比上月',
    `${isMore ? '增加' : '减少'} ${change}。`,
  ].join(''),
  basis: `数据依据：${accountId ?? '全部云账号'}，${before} 至 ${month}；未核实最近同步时间。`,
});

/** Any other question is answered with what a month cost, and how: the one that is asked for, else the latest complete. */
function costs(asked: Asked): Step {
  const { text, answers, accountId, isChinese } = asked;
  const isRunning = /this month|本月|这个月|這個月/i.test(text);
  const month = isRunning ? currentMonth() : monthBefore(currentMonth());
  const before = monthBefore(month);
  const top = CHANGES.test(text) ? 100 : SHOWN;
  const whose = accountId ? { type: 'account', id: accountId } : { type: 'all' };
  switch (answers.length) {
    case 0:
      return costPlan(isChinese, 'running', 'pending');
    case 1:
      return { tool: 'qan_bills', input: { ...whose, start: before, end: month, top } };
    case 2:
      return costPlan(isChinese, 'completed', 'completed');
  }
  const { bills } = read<{ bills: Bill[] }>(answers[1]!);
  const latest = bills.find(({ period }) => period === month);
  if (!latest || !bills.some(({ period }) => period === before))
    return { text: isChinese ? `${month} 没有账单。` : `There is no bill for ${month}.` };
  const change = changeOf(latest);
  const { headline, basis } = (isChinese ? chinese : english)({
    month,
    before,
    isRunning,
    payment: money(latest.payment, latest.currency, isChinese),
    change: money(Math.abs(change), latest.currency, isChinese),
    isMore: change >= 0,
    accountId,
  });
  return { text: [headline, costTable(asked, latest, isRunning), basis].join('\n\n') };
}

function costPlan(isChinese: boolean, first: string, second: string): Step {
  const titles = isChinese ? ['读取账单', '比较两个月'] : ['Read the bills', 'Compare the two months'];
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

function costTable({ text, accountId, isChinese }: Asked, bill: Bill, isRunning: boolean): string {
  const asksChanges = CHANGES.test(text);
  const byAccount = asksChanges && !accountId && /account|账号|账户/i.test(text);
  const entries = (byAccount ? bill.accounts : bill.groups) ?? [];
  const rows = (asksChanges ? mostChanged(entries) : entries).map(entry => [
    entry.name ?? entry.key ?? (isChinese ? `其他 ${entry.others} 项` : `${entry.others} others`),
    money(entry.payment, bill.currency, isChinese),
    money(changeOf(entry), bill.currency, isChinese),
  ]);
  const head = isChinese
    ? [byAccount ? '云账号' : '服务', '应付', isRunning ? '预计变化' : '变化']
    : [byAccount ? 'Account' : 'Service', 'Payment', isRunning ? 'Expected change' : 'Change'];
  return table(head, rows);
}
