import { expect, test, vi, beforeEach, afterEach } from 'vitest';
import { demoReply } from './demoModel.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-10T12:00:00'), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

const amounts = (payment: number, previousPayment: number) => ({ payment, previousPayment });
const ACCOUNTS = JSON.stringify({
  accounts: [
    { id: 'shop', name: 'Shop', provider: 'AWS' },
    { id: 'europe', name: 'Shop Europe', provider: 'AWS' },
    { id: 'office', name: 'Office', provider: 'Azure' },
  ],
});

/** What the model says, or calls, after these answers of its tools. */
async function reply(question: string, answers: string[] = []) {
  let said = '';
  const turns = [{ role: 'user' as const, text: question }, ...answers.map(text => ({ role: 'tool' as const, text }))];
  for await (const part of demoReply({
    model: '',
    system: '',
    tools: ['qan_bills', 'update_plan'],
    turns,
    streams: true,
  })) {
    if ('tool' in part) return { input: part.input };
    said += part.text;
  }
  return { said };
}

const chosen = (accounts: string, period: string, question: string) =>
  `[Scope] Default\n- Accounts: ${accounts}\n- Period: ${period}\n\n[Question]\n${question}`;
const beside = (question: string) =>
  `[Vue actuelle]\n- Navigateur : Compte (ABILL)\n- Périmètre : Office (office)\n- Période : 2026-09 · Mois\n\n[Ma question]\n${question}\n\nRépondez en français.`;
const ofUnit = (question: string) =>
  `[Current view]\n- Browser: Cost allocation (DBILL)\n- Scope: Games (unit-1)\n- Period: 2026-09 · Monthly bill\n- Organization: Works (domainId: org-1)\n- Shared by a colleague, accessId for the tools: share-1\n\n[My question]\n${question}\n\nAnswer in English.`;
const SHOP = 'cloud account "Shop" (id shop, AWS) — query it with type=account and this id';

test.each([
  { question: 'What did we pay?', asks: { type: 'all', start: '2026-10', end: '2026-11' } },
  {
    question: beside('What did we pay here?'),
    asks: { type: 'account', id: 'office', start: '2026-08', end: '2026-09' },
  },
  {
    question: ofUnit('What did we pay here?'),
    asks: { type: 'unit', id: 'unit-1', domainId: 'org-1', accessId: 'share-1', end: '2026-09' },
  },
  { question: chosen(SHOP, '2026-07-01 ~ 2026-09-30', 'Why?'), asks: { id: 'shop', start: '2026-07', end: '2026-09' } },
  { question: chosen(SHOP, 'not fixed', 'And all accounts in May 2025?'), asks: { type: 'all', end: '2025-05' } },
  { question: beside('What did Shop Europe cost in March?'), asks: { id: 'europe', start: '2026-02', end: '2026-03' } },
  { question: '12月1日 3月的费用', asks: undefined },
  { question: '9月花了多少？', asks: { type: 'all', start: '2026-08', end: '2026-09' } },
  { question: 'Costs from July to September', asks: { start: '2026-07', end: '2026-09' } },
  { question: 'Costs of the last 7 days', asks: { start: '2026-12-04', end: '2026-12-10' } },
  { question: 'What did we pay two weeks ago?', asks: undefined },
])('the demonstration model keeps to the accounts and the time of "$question"', async ({ question, asks }) => {
  const { input, said } = await reply(question, ['planned', ACCOUNTS]);
  if (asks) expect(input).toMatchObject(asks);
  else expect(said).toContain("doesn't understand that time");
});

const small = Array.from({ length: 6 }, (_, index) => ({ key: `small ${index}`, ...amounts(10, 9) }));
const latest = {
  period: '2026-11',
  currency: 'USD',
  ...amounts(1000, 900),
  groups: [
    {
      key: 'Amazon EC2',
      ...amounts(700, 699),
      accounts: [
        { name: 'Shop', payment: 600 },
        { name: 'Office', payment: 100 },
      ],
    },
    ...small,
    { key: 'fallen', ...amounts(5, 400) },
  ],
  accounts: [
    { name: 'Large', ...amounts(900, 900) },
    { name: 'Grown', ...amounts(100, 0) },
  ],
};

test.each([
  { question: 'Which services changed most in November?', first: 'fallen', last: '3 others' },
  { question: 'Which account grew most in November?', first: 'Grown', last: 'Large' },
  { question: 'What did EC2 cost in November?', first: 'Shop', last: 'Office' },
])('$question', async ({ question, first, last }) => {
  const bills = JSON.stringify({ bills: [{ ...latest, period: '2026-10' }, latest] });
  const { said = '' } = await reply(question, ['planned', ACCOUNTS, bills, 'planned']);
  const rows = [...said.matchAll(/^\| ([^|]+) \|/gm)].map(([, name]) => name);
  expect([rows[2], rows.at(-1)]).toEqual([first, last]);
});
