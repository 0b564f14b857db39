import { expect, test } from 'vitest';
import type { UBill } from '#common/billRecords.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildDbillAnalysisPrompt } from './buildDbillAnalysisPrompt.ts';

const payment = (total: number) => ({ curr: { total, onDemand: total, subscription: 0 } });

test('an account that comes on two ways is one, the root is no cost centre, and no range is compared', () => {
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
  const evidence = (range: boolean) => {
    const prompt = buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-03' } as ViewContext, bill, range);
    return JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!);
  };
  expect(evidence(false)).toMatchObject({
    totals: { current: 9, previous: 8 },
    topCostCenters: [{ name: 'Team', amount: 4 }],
    topAccounts: [
      { name: 'Shop', amount: 7 },
      { name: 'b', amount: 5 },
    ],
    topServices: [{ name: '—', amount: 4 }],
  });
  expect(evidence(true).totals.previous).toBeNull();
});
