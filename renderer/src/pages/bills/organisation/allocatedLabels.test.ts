import { expect, test } from 'vitest';
import { uaccount } from '#common/billFixtures.ts';
import { accountLabels, mountNamesIn } from './allocatedLabels.ts';

test('an account that two mounted cost centres of one organisation bring is called after each', () => {
  const through = (unitNameRemote: string) => {
    return uaccount('shop', 1, { mountPoint: { id: unitNameRemote, domainNameRemote: 'Group', unitNameRemote } });
  };
  const labels = accountLabels([uaccount('shop', 1), through('/Web'), through('/Shop/Data')], 'Mounted');
  expect([...labels.keys()]).toEqual(['shop', 'shop · Group (Web · shop)', 'shop · Group (Shop/Data · shop)']);
});

test('a choice among accounts tells several mounts of one organisation apart, and leaves a single one its short name', () => {
  const mount = (domainNameRemote: string, unitNameRemote: string) => ({
    mountPoint: { id: domainNameRemote + unitNameRemote, domainNameRemote, unitNameRemote },
  });
  const mounts = [mount('Brands', '/Burger/North'), mount('Brands', '/Pizza/North'), mount('Shops', '/North')];
  const accounts = [uaccount('shop', 1), ...mounts.map(each => uaccount('shop', 1, each))];
  const names = mounts.map(({ mountPoint }) => mountNamesIn(accounts, 'Mounted')(mountPoint));
  expect(names).toEqual(['Brands/Burger/North', 'Brands/Pizza/North', 'Shops']);
});
