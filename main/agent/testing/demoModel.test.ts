import { expect, test } from 'vitest';
import { currentMonth, shiftMonth } from '#common/period.ts';
import { demoReply } from './demoModel.ts';

const month = currentMonth();
const before = shiftMonth(`${month}-01`, -1).slice(0, 7);
const amounts = (payment: number, previousPayment: number, expectedPayment = payment) => ({
  payment,
  previousPayment,
  expectedPayment,
});
const small = Array.from({ length: 6 }, (_, index) => ({ key: `small ${index}`, ...amounts(10, 9) }));
const latest = {
  period: month,
  currency: 'USD',
  ...amounts(1000, 900),
  groups: [{ key: 'steady', ...amounts(700, 990, 991) }, ...small, { key: 'fallen', ...amounts(5, 400) }],
  accounts: [
    { name: 'Large', ...amounts(900, 900) },
    { name: 'Grown', ...amounts(100, 0) },
  ],
};

test.each([
  { question: 'Which services changed most this month?', first: 'fallen', last: '3 others' },
  { question: 'Which account grew most this month?', first: 'Grown', last: 'Large' },
])('$question', async ({ question, first, last }) => {
  const bills = JSON.stringify({ bills: [{ ...latest, period: before }, latest] });
  let said = '';
  const turns = [
    { role: 'user' as const, text: question },
    ...['planned', bills, 'planned'].map(text => ({ role: 'tool' as const, text })),
  ];
  for await (const part of demoReply({ model: '', system: '', tools: ['qan_bills'], turns, streams: true })) {
    if ('text' in part) said += part.text;
  }
  const rows = [...said.matchAll(/^\| ([^|]+) \|/gm)].map(([, name]) => name);
  expect([rows[2], rows.at(-1)]).toEqual([first, last]);
});
