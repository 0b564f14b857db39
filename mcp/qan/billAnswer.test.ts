import { expect, test } from 'vitest';
import { abill, amount, money, pbill } from '#common/billFixtures.ts';
import { partialMark } from './billAnswer.ts';

test('a month that is over is marked as long as the engine expects more bills of it', () => {
  const month = (expected: number) =>
    pbill('2024-02', [], { payment: { ...money(100).payment, est: amount(expected) } });
  expect([month(107), month(100), month(0)].map(bill => partialMark(bill))).toEqual([{ partial: true }, {}, {}]);
});

test('a day is marked while an account has no bill of it but should have one', () => {
  const day = (expected: number) => {
    const payment = { ...money(0).payment, est: amount(expected) };
    return pbill('2024-02-03', [abill('2024-02-03', []), abill('2024-02-03', [], { noData: true, payment })]);
  };
  expect([day(7), day(0)].map(bill => partialMark(bill))).toEqual([{ partial: true }, {}]);
});
