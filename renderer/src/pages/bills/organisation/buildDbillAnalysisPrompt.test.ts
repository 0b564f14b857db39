import { expect, test } from 'vitest';
import type { UBill } from '#common/billRecords.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildDbillAnalysisPrompt } from './buildDbillAnalysisPrompt.ts';

const payment = (total: number) => ({ curr: { total, onDemand: total, subscription: 0 } });

test('an account that comes on two ways is one, and the root is no cost centre; a quarter is compared, too', () => {
  const group = { groupKey: { key: '', desc: '' }, payment: payment(2) };
  const bill = {
    id: 'org',
    payment: { ...payment(9), prev: { total: 8 } },
    children: [
      { id: 'org', shortName: 'Whole', payment: payment(9) },
      { id: 'root', fullName: '/', payment: payment(9) },
      { id: 'team', shortName: 'Team', payment: payment(4) },
    ],
    billByAccount: [
      { accountId: 'a', accountName: 'Shop', payment: payment(3), groups: [group] },
      { accountId: 'b', payment: payment(5) },
      { accountId: 'a', accountName: 'Shop (mounted)', payment: payment(4), groups: [group] },
    ],
  } as unknown as UBill;
  const prompt = buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-Q1' } as ViewContext, bill);
  const evidence = JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!);
  expect(evidence).toMatchObject({
    totals: { current: 9, previous: 8 },
    topCostCenters: [{ name: 'Team', amount: 4 }],
    topAccounts: [
      { name: 'Shop', amount: 7 },
      { name: 'b', amount: 5 },
    ],
    topServices: [{ name: '—', amount: 4 }],
  });
});
