import { expect, test } from 'vitest';
import type { UBill } from '#common/billRecords.ts';
import type { ViewContext } from '#page/app/context/agent/ViewContext.ts';
import { buildDbillAnalysisPrompt } from './buildDbillAnalysisPrompt.ts';

const payment = (total: number) => ({ curr: { total, onDemand: total, subscription: 0 } });

test('an account that comes on two ways is one, and the root is no cost centre', () => {
  const group = { groupKey: { key: '', desc: '' }, payment: payment(2) };
  const bill = {
    id: 'org',
    payment: payment(9),
    invoice: payment(12),
    children: [
      { id: 'org', shortName: 'Whole', payment: payment(9) },
      { id: 'root', fullName: '/', payment: payment(9) },
      { id: 'team', shortName: 'Team', payment: payment(4) },
    ],
    billByAccount: [
      { accountId: 'a', accountName: 'Shop', payment: payment(3), groups: [group] },
      { accountId: 'b', payment: payment(4.999999999) },
      { accountId: 'a', accountName: 'Shop (mounted)', payment: payment(4), groups: [group] },
    ],
  } as unknown as UBill;
  const prompt = buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-Q1' } as ViewContext, bill, 'payment', {
    compared: true,
    partial: false,
    readAt: new Date(2026, 2, 5, 9, 30).getTime(),
  });
  const evidence = JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!);
  expect(evidence).toMatchObject({
    basis: { snapshotFetchedAt: '2026/03/05 09:30:00' },
    // Credits have paid the rest.
    totals: { current: 9, invoiced: { current: 12 } },
    topCostCenters: [{ name: 'Team', amount: 4 }],
    topAccounts: [
      { name: 'Shop (mounted)', amount: 7 },
      { name: 'b', amount: 5 },
    ],
    topServices: [{ name: '—', amount: 4 }],
  });
  expect(evidence.totals.previous).toBeNull();
});

test('what a cost centre bears itself isn’t told as all that it cost, with those below', () => {
  const bill = {
    id: 'web',
    shortName: 'Web shop',
    payment: payment(9),
    invoice: payment(9),
    children: [{ id: 'checkout', shortName: 'Checkout', payment: payment(4) }],
    billByAccount: [
      {
        accountId: 'a',
        payment: payment(9),
        groups: [{ groupKey: { key: 'ec2' }, unitId: 'web', payment: payment(5), invoice: payment(5) }],
      },
    ],
  } as unknown as UBill;
  const prompt = buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-06' } as ViewContext, bill, 'payment', {
    compared: true,
    partial: false,
  });
  expect(JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!).topCostCenters).toEqual([
    { name: 'Web shop, without the cost centers below it', amount: 5 },
    { name: 'Checkout', amount: 4 },
  ]);
});

test('a total names the accounts whose bills it lacks or of which only a part is shared: few costs would pass for all', () => {
  const bill = { id: 'org', payment: payment(9), invoice: payment(9), partAccounts: ['Robotics'] } as unknown as UBill;
  const evidenceWith = (lacking: string[]) =>
    buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-06' } as ViewContext, bill, 'payment', {
      compared: false,
      partial: true,
      lacking,
    });
  expect(evidenceWith(['Shop', 'Office'])).toMatch(
    /only a part of these accounts[^"]*: Robotics".*"totals":\{[^}]*Shop, Office/,
  );
  expect(evidenceWith([])).not.toContain('billsMissing');
});

test('of single days it is told that accounts billed by the month are in no total', () => {
  const bill = { id: 'org', payment: payment(9), invoice: payment(9) } as unknown as UBill;
  const status = { compared: false, partial: false };
  const promptOf = (period: string) =>
    buildDbillAnalysisPrompt({ browser: 'DBILL', period } as ViewContext, bill, 'payment', status);
  expect(
    ['2026-06', '2026-Q1', '2026-W20', '2026-06-03 ~ 2026-06-05'].filter(period =>
      promptOf(period).includes('notCovered'),
    ),
  ).toEqual(['2026-W20', '2026-06-03 ~ 2026-06-05']);
});

test('on the first of a month, before the first bills, nobody is told that it has cost 0', () => {
  const bill = { id: 'org', payment: payment(0), invoice: payment(0) } as unknown as UBill;
  const totalsOf = (partial: boolean) => {
    const status = { compared: false, partial };
    const prompt = buildDbillAnalysisPrompt(
      { browser: 'DBILL', period: '2027-01' } as ViewContext,
      bill,
      'payment',
      status,
    );
    return JSON.parse(prompt.split('\n').find(line => line.startsWith('{'))!).totals;
  };
  expect(totalsOf(true)).toMatchObject({ current: null, noBills: expect.stringContaining('unknown') });
  expect(totalsOf(false)).toMatchObject({ current: 0 });
});

test('only of a period that will get more bills it is told that what is billed once a month weighs too much', () => {
  const bill = { id: 'org', payment: payment(9), invoice: payment(9) } as unknown as UBill;
  const isTold = (partial: boolean) =>
    buildDbillAnalysisPrompt({ browser: 'DBILL', period: '2026-06' } as ViewContext, bill, 'payment', {
      compared: !partial,
      partial,
    }).includes('billed once a month');
  expect([isTold(true), isTold(false)]).toEqual([true, false]);
});

test('a rise names the accounts that had no bill in the month before or only that of its last days, unless another part had one', () => {
  const was = (total: number, prev: number) => ({ ...payment(total), prev: { total: prev } });
  const part = (accountId: string, total: number, prev: number) => {
    return { accountId, accountName: accountId, payment: was(total, prev), invoice: was(total, prev) };
  };
  const begun = { ...part('Depot', 3, 1), isPreviousBegun: true };
  const billByAccount = [part('Shop', 4, 3), part('Shop', 2, 0), part('Office', 3, 0), begun];
  const bill = { id: 'org', payment: was(9, 3), invoice: was(9, 3), billByAccount } as unknown as UBill;
  const status = { compared: true, partial: false };
  const promptOf = (period: string) =>
    buildDbillAnalysisPrompt({ browser: 'DBILL', period } as ViewContext, bill, 'payment', status);
  expect(promptOf('2026-06')).toMatch(/"previousLacks":"No bill of the whole month[^"]*: Office, Depot"/);
  // A day without costs is nothing special.
  expect(promptOf('2026-06-03')).not.toContain('previousLacks');
});

test('an account without a bill of the running month is named, in place of one that cost nothing', () => {
  const part = (accountName: string, total: number, before: number) => {
    const money = { ...payment(total), prev: { total: before } };
    return {
      accountId: accountName,
      accountName,
      accountType: 'Custom',
      noData: total === 0,
      payment: money,
      invoice: money,
    };
  };
  const billByAccount = [part('Shop', 4, 3), part('Rent', 0, 2), part('Rent', 0, 1), part('Closed', 0, 0)];
  const bill = { id: 'org', payment: payment(4), invoice: payment(4), billByAccount } as unknown as UBill;
  const view = { browser: 'DBILL', period: '2026-06' } as ViewContext;
  const prompt = buildDbillAnalysisPrompt(view, bill, 'payment', { compared: false, partial: true });
  expect(prompt).toMatch(/"billsToCome":"[^"]*: Rent"/);
  expect(prompt).toContain('"topAccounts":[{"name":"Shop","amount":4}]');
});
