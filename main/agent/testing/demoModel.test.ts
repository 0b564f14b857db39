/*
 * Puts questions to the demonstration model together with invented tool answers, and checks either
 * the tool call that follows or the final words. The number of answers handed over picks the
 * stage: two lead to the query for bills, four to the text. The clock stands at 10 December 2026,
 * so November is the latest complete month and December is still running.
 */
import { globSync, readFileSync } from 'node:fs';
import { expect, test, vi, beforeEach, afterEach } from 'vitest';
import { demoReply } from './demoModel.ts';

// Only `Date` is replaced; the short sleeps between pieces of text go on in real time.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-10T12:00:00'), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

/** What the model says, or calls, after these answers of its tools. */
async function reply(question: string, answers: string[] = []) {
  // A tool call ends the reading at once and gives its input; otherwise the pieces are joined to
  // the whole text.
  let said = '';
  // The answers must follow the user's turn, as only those behind it are counted.
  const turns = [{ role: 'user' as const, text: question }, ...answers.map(text => ({ role: 'tool' as const, text }))];
  // A tool missing from this list would be answered with words instead of a call.
  const tools = ['qan_accounts', 'qan_bills', 'update_plan'];
  for await (const part of demoReply({ model: '', system: '', tools, turns, streams: true })) {
    if ('tool' in part) return { input: part.input };
    said += part.text;
  }
  return { said };
}

/**
 * The page's form for a chosen scope: accounts and period stand before the [Question] heading.
 */
const chosen = (accounts: string, period: string, question: string) =>
  `[Scope] Default\n- Accounts: ${accounts}\n- Period: ${period}\n\n[Question]\n${question}`;
/**
 * A French view beside a bill: ABILL marks an account and the brackets hold its id. The last
 * paragraph, on the language, must not count as part of the question.
 */
const beside = (question: string) =>
  `[Vue actuelle]\n- Navigateur : Compte (ABILL)\n- Périmètre : Office (office)\n- Période : 2026-09 · Mois\n\n[Ma question]\n${question}\n\nRépondez en français.`;
/**
 * The same for DBILL, which stands for a cost center and so for the type `domain`.
 */
const besideWorks = (question: string) =>
  `[Current view]\n- Browser: Cost allocation (DBILL)\n- Scope: Works (org-1)\n- Period: 2026-09 · Monthly bill\n\n[My question]\n${question}\n\nAnswer in English.`;
/**
 * One name contains the other, so that the longer one has to win when both match.
 */
const accounts = JSON.stringify({
  accounts: [
    { id: 'shop', name: 'Larkfield Shop' },
    { id: 'staging', name: 'Larkfield Shop staging' },
  ],
});
const SHOP = 'cloud account "Shop" (id shop, AWS) — query it with type=account and this id';
const inMonth = (month: string) => ({ start: month, end: month });

test.each([
  { question: 'What did we pay?', asks: { type: 'all', ...inMonth('2026-11') } },
  { question: 'Why was November dearer than October?', asks: { type: 'all', start: '2026-10', end: '2026-11' } },
  { question: 'Which team costs most?', asks: { type: 'all', groupBy: 'tag::team', ...inMonth('2026-11') } },
  {
    question: 'What did Larkfield Shop cost in November, by service?',
    asks: { type: 'account', id: 'shop', ...inMonth('2026-11') },
  },
  {
    question: 'What did Larkfield Shop staging cost?',
    asks: { type: 'account', id: 'staging', ...inMonth('2026-11') },
  },
  { question: '9月花了多少？', asks: { type: 'all', ...inMonth('2026-09') } },
  { question: 'And in December 2025?', asks: { type: 'all', ...inMonth('2025-12') } },
  { question: beside('What did we pay here?'), asks: { type: 'account', id: 'office', ...inMonth('2026-09') } },
  { question: besideWorks('Which team costs most?'), asks: { type: 'domain', id: 'org-1', ...inMonth('2026-09') } },
  {
    question: chosen(SHOP, '2026-07-01 ~ 2026-09-30', 'Why?'),
    asks: { type: 'account', id: 'shop', start: '2026-07', end: '2026-09' },
  },
])('the demonstration model keeps to the accounts and the time of "$question"', async ({ question, asks }) => {
  // `toEqual` also fails on a key too many, such as a `groupBy` in the question about Works.
  expect((await reply(question, ['planned', accounts])).input).toEqual({ ...asks, top: 100 });
});

// A prompt whose wording for "this month" is not recognised would fall back to November and fail
// here.
test.each(globSync('renderer/src/locales/*/agent.json'))('the first question of %s is about this month', async file => {
  const { chat } = JSON.parse(readFileSync(file, 'utf8')) as { chat: { start: { cost: { prompt: string } } } };
  expect((await reply(chat.start.cost.prompt, ['planned', accounts])).input).toMatchObject({ end: '2026-12' });
});

/**
 * Each order has its own winner from the first to the second column: EC2 costs most with 700 but
 * changes by 1, while "ended" falls by 295. The third value serves as the expected month or is
 * left unread.
 */
const bills = (columns: string[], more: object = {}) =>
  JSON.stringify({
    currency: 'USD',
    columns,
    payment: [900, 1000, 1900],
    accounts: { 'Large (a1)': [900, 900, 1800], 'Grown (a2)': [0, 100, 100] },
    groups: { 'Amazon EC2': [699, 700, 1399], steady: [200, 295, 495], ended: [300, 5, 305] },
    ...more,
  });
const november = ['2026-10', '2026-11'];

test.each([
  {
    question: 'What did November cost?',
    says: '2026-11 cost $1,000.00**, $100.00 more than 2026-10',
    first: 'Amazon EC2',
  },
  { question: 'Which services changed most?', says: '$100.00 more than 2026-10', first: 'ended' },
  { question: 'Which account grew most?', says: '$100.00 more than 2026-10', first: 'Grown (a2)' },
  { question: 'What did EC2 cost?', says: '2026-11 cost', first: 'Amazon EC2', rows: 1 },
  {
    question: 'What did this month cost?',
    columns: ['2026-11', '2026-12', '2026-12 expected'],
    says: '2026-12 cost $1,000.00 so far**, the whole month is expected to be $1,000.00 more than 2026-11',
    first: 'Amazon EC2',
  },
])('$question', async ({ question, columns = november, says, first, rows = 0 }) => {
  const { said = '' } = await reply(question, ['planned', accounts, bills(columns), 'planned']);
  expect(said).toContain(says);
  // The first two matches are the table's head and the rule below it.
  const names = Array.from(said.matchAll(/^\| ([^|]+) \|/gm), ([, name]) => name).slice(2);
  expect(names[0]).toBe(first);
  // 0 leaves the number of rows unchecked.
  if (rows) expect(names).toHaveLength(rows);
});

test('two months are compared, and several others are told by their sum', async () => {
  // The leading 1 belongs to 2026-09. Were it taken for the comparison, the text would say $999.00
  // more instead of $100.00.
  const answer = bills(['2026-09', '2026-10', '2026-11', '2026-10 to 2026-11'], { payment: [1, 900, 1000, 1900] });
  const told = async (question: string) => (await reply(question, ['planned', accounts, answer, 'planned'])).said;
  expect(await told('Why was November dearer than October?')).toContain(
    '2026-11 cost $1,000.00**, $100.00 more than 2026-10',
  );
  expect(await told('What did October and November cost?')).toContain('2026-10 to 2026-11 cost $1,900.00**.');
});
