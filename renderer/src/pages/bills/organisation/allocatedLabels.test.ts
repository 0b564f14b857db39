import { expect, test } from 'vitest';
import { uaccount } from '#common/billFixtures.ts';
import { accountLabels } from './allocatedLabels.ts';

test('an account that two mounted cost centres of one organisation bring is called after each', () => {
  const through = (unitNameRemote: string) => {
    return uaccount('shop', 1, { mountPoint: { id: unitNameRemote, domainNameRemote: 'Group', unitNameRemote } });
  };
  const labels = accountLabels([uaccount('shop', 1), through('/Web'), through('/Shop/Data')], 'Mounted');
  expect([...labels.keys()]).toEqual(['shop', 'shop · Group (Web · shop)', 'shop · Group (Shop/Data · shop)']);
});
