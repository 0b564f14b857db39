// What the demonstration model says: answers from the user's real data by fixed rules, for whoever tries the agent
// without a key.
import { setTimeout as sleep } from 'node:timers/promises';
import { currentMonth, parsePeriod } from '#common/period.ts';
import { askedPeriod, periodAround } from './askedPeriod.ts';
import { costs } from './demoCosts.ts';
import { CHANGES, read, table, type Account, type Asked, type Step } from './demoParts.ts';
import type { Question, ReplyPart } from './protocols/conversation.ts';

/** What stands before a question beside a bill, in the languages of the interface. */
const MY_QUESTION =
  /\[(?:My question|我的问题|我的問題|質問|내 질문|Meine Frage|Ma question|Mi pregunta|La mia domanda|Pertanyaanku|Minha pergunta|คำถามของฉัน|Câu hỏi của tôi)\]\n/;

/** A question without what the page puts around it. */
export function withoutScope(text: string): string {
  // Without the heading the split leaves the text whole.
  const question = text.split('[Question]\n').at(-1)!;
  // Undefined if no such heading is there, which differs from an empty question behind one.
  const beside = question.split(MY_QUESTION).slice(1).at(-1);
  // Behind it stands in which language to answer.
  return beside === undefined ? question : beside.replace(/\n\n[^\n]+$/, '');
}

/** What a view asks by itself, with all that it shows, is about its costs. */
const VIEW = /^\[[^\]\n]+\]\n- [^\n]*[(（][APD]BILL[)）]\n/;
/** Whose costs the agent's page names, or the bill beside it. */
const AROUND = [
  { pattern: /cloud account "[^\n]*" \(id ([^\s,)]+)/, type: 'account' },
  { pattern: /cost center "[^\n]*" \(id ([^\s;)]+)/, type: 'domain' },
  { pattern: /[(（]ABILL[)）]\n- [^\n]*\(([^\s()]+)\)\n/, type: 'account' },
  { pattern: /[(（]DBILL[)）]\n- [^\n]*\(([^\s()]+)\)\n/, type: 'domain' },
] as const;

/**
 * Yields either a single tool call or the text in small pieces. A question that offers no tools is
 * a request for a title, follow-up questions or a remark, and goes to `completion`.
 */
export async function* demoReply(question: Question): AsyncIterable<ReplyPart> {
  const step = question.tools.length ? chat(question) : { text: completion(question) };
  if ('tool' in step) {
    // The name may carry a prefix that ends in two underscores, so "data__qan_bills" also serves
    // for "qan_bills". The name as offered is what goes back.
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
  // Words go out one by one and Chinese in runs of up to four characters. The three alternatives
  // cover every character, so the pieces joined give the text unchanged.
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
  // The greedy match runs to the last blank line, so a first message with blank lines of its own
  // is kept whole.
  const [, first] = /^\[First user message\]\n([^]*)\n\n/.exec(asked) ?? [];
  if (first) return titleOf(withoutScope(first).trim());
  // Follow-up questions are given as a JSON array of strings.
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
  // Only tool answers behind the latest user turn count. Those of an earlier question would
  // otherwise push this one to a later step.
  const last = question.turns.findLastIndex(({ role }) => role === 'user');
  const sent = question.turns[last]?.text ?? '';
  const said = withoutScope(sent);
  const isChinese = readLanguage(question);
  // A view that asks by itself sends no question, only what it shows. Its words then serve as
  // context alone, lest a name or month in the data be taken for something asked.
  const asksItself = VIEW.test(said);
  const text = asksItself ? '' : said;
  // Otherwise the context is what stands before the question.
  const context = asksItself ? said : sent.slice(0, sent.lastIndexOf(said));
  const asked: Asked = {
    text,
    isChinese,
    around: AROUND.flatMap(({ pattern, type }) => {
      // The first pattern that matches decides; if none does, `around` stays undefined and all
      // accounts are meant.
      const id = pattern.exec(context)?.[1];
      return id ? { type, id } : [];
    })[0],
    period: askedPeriod(text) ?? periodAround(context),
    answers: question.turns.slice(last + 1).flatMap(turn => (turn.role === 'tool' ? turn.text : [])),
  };
  // An empty text fits no topic and so ends at `costs`.
  const topic = topics.find(({ pattern }) => pattern.test(text));
  try {
    // Each call gives one step only. A tool call leaves here without the note, which belongs to
    // the final text.
    const step = (topic?.next ?? costs)(asked);
    if ('tool' in step) return step;
    const note = isChinese
      ? '*演示：文字由演示模型按固定规则写成，数字来自当前工作区的引擎。*'
      : '*Demonstration: a model with fixed rules wrote these words; the figures are those of the open workspace.*';
    return { text: `${step.text}\n\n${note}` };
  } catch (error) {
    // `read` throws the tool's own words when they are not JSON, and they reach the user here.
    return { text: `${isChinese ? '没有读到数据：' : 'No data was read: '}${(error as Error).message}` };
  }
}

/**
 * The first match wins, so the order matters: "Which accounts grew most?" has to meet `CHANGES`
 * before the plain list of accounts.
 */
const topics: { pattern: RegExp; next: (asked: Asked) => Step }[] = [
  {
    pattern: /(?:create|add|new|新建|创建|建|加).*(?:cost cent|unit|domain|organisation|单元|集合|部门|成本中心)/i,
    next: proposal,
  },
  { pattern: /unusual|anomal|spike|异常|突增/i, next: anomalies },
  { pattern: CHANGES, next: costs },
  { pattern: /^(?!.*(?:\bcost|\bpa[yi]|\bspen|费用|花|应付|支付)).*(?:accounts|账号|账户)/is, next: accounts },
];

function accounts({ answers, isChinese }: Asked): Step {
  // Needs a single call: the first answer already holds the list.
  if (!answers.length) return { tool: 'qan_accounts', input: {} };
  const list = read<{ accounts: Account[] }>(answers[0]!).accounts;
  const rows = list.map(({ name, provider, currency = '', sharedBy = '' }) => [name, provider, currency, sharedBy]);
  return {
    text: isChinese
      ? `共有 ${list.length} 个云账号。\n\n${table(['云账号', '云厂商', '币种', '共享者'], rows)}`
      : `There are ${list.length} cloud accounts.\n\n${table(['Account', 'Provider', 'Currency', 'Shared by'], rows)}`,
  };
}

/**
 * Without a period it takes the running month, whereas costs take the latest complete one.
 */
function anomalies({ answers, isChinese, period = parsePeriod(currentMonth()) }: Asked): Step {
  // Of several months only the last is looked at: a period that ends on 2026-11-30 gives
  // "2026-11".
  const month = period.end.slice(0, 7);
  if (!answers.length) return { tool: 'qan_anomalies', input: { month } };
  if (answers.length === 1) return { tool: 'qan_accounts', input: {} };
  // The counts come first and the accounts second, as they were called for above. The accounts
  // serve only to turn ids into names, and an id without one is shown as it is.
  const counts = read<{ accounts: Record<string, number> }>(answers[0]!).accounts;
  const names = new Map(read<{ accounts: Account[] }>(answers[1]!).accounts.map(({ id, name }) => [id, name]));
  const unusual = Object.entries(counts)
    .filter(([, count]) => count > 0)
    .sort(([, one], [, other]) => other - one);
  if (!unusual.length) return { text: isChinese ? `${month} 没有异常。` : `Nothing is unusual in ${month}.` };
  const rows = unusual.map(([id, count]) => [names.get(id) ?? id, count]);
  return {
    text: isChinese
      ? `${month} 有 ${unusual.length} 个云账号出现异常费用。\n\n${table(['云账号', '异常数'], rows)}`
      : `${unusual.length} cloud accounts have unusual costs in ${month}.\n\n${table(['Account', 'Unusual days'], rows)}`,
  };
}

function proposal({ text, answers, isChinese }: Asked): Step {
  // Any answer ends the matter, as the proposal takes just one call.
  if (answers.length)
    return { text: isChinese ? '方案已生成，请在上方确认。' : 'A proposal is ready for you to confirm.' };
  // "Create cost centers: Research, Ops and Sales." gives Research, Ops and Sales: the list starts
  // behind the colon, is cut at the comma and at "and", and loses its full stop.
  const listed = /(?:[:：]|called|named|名为|叫)\s*(.+)$/s.exec(text)?.[1]?.split(/[,，、;；]|\s+and\s+|和/) ?? [];
  const names = listed.map(name => name.trim().replace(/[.。"“”]/g, '')).filter(Boolean);
  // Stands in when the question lists no names, so that the proposal is never empty.
  const fallback = isChinese ? ['研发', '市场'] : ['Research', 'Marketing'];
  return {
    tool: 'propose_create_structure',
    input: { newUnits: (names.length ? names : fallback).map(name => ({ name })) },
  };
}
