import { expect, test } from 'vitest';
import { totalsOf } from './analysisPrompt.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { billedSince } from './usePreviousMoney.ts';

test('of a year within which accounts begin, the analysis hears from when on the totals hold them', () => {
  const amounts = { curr: { total: 5, onDemand: 5, subscription: 0 } } as BriefAccount['payment'];
  const bill = (id: string, timestamp: string) => ({
    id,
    name: id,
    type: 'AWS',
    timestamp,
    payment: amounts,
    invoice: amounts,
  });
  const accounts = [bill('Shop', '2026-10'), bill('Shop', '2026-11'), bill('Maps', '2026-11')];
  const months = ['2026-09', '2026-10', '2026-11'].map(timestamp => ({ timestamp, noData: timestamp === '2026-09' }));
  const totalsSince = (start: string, end = '2026-12-31') => {
    const since = billedSince(months, accounts, { start, end });
    return totalsOf({ payment: amounts, invoice: amounts } as never, 'payment', {
      compared: false,
      partial: true,
      since,
    });
  };
  const ofMaps = expect.stringMatching(/: Maps \(2026-11\)$/);
  expect(totalsSince('2026-01-01')).toMatchObject({
    billsBegin: expect.stringContaining('before 2026-10'),
    billedOnlySince: ofMaps,
  });
  expect(totalsSince('2026-10-01')).toMatchObject({ billedOnlySince: ofMaps });
  expect(totalsSince('2026-10-01')).not.toHaveProperty('billsBegin');
});
