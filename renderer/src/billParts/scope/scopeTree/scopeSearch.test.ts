/*
 * Tests the matching rules of the tree search and the colours of the dots as plain functions,
 * without rendering. The small `unit` builder makes trees whose last argument holds the mounts, so
 * that children and mounts can be checked apart.
 */
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import type { Unit } from '#page/api/organisationCalls.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { accountMatchesSearch, sharedAccountMatchesSearch, unitTreeMatchesSearch } from './scopeSearch.ts';
import { unitDotColor, unitDotColorMap } from './unitColors.ts';

const unit = (id: string, shortName: string, children: Unit[] = [], mounts: Unit[] = []): Unit => ({
  id,
  shortName,
  fullName: `/all/${shortName}`,
  children,
  mounts,
});

// `prod` is in Production below `down`, so `up` and `down` show. `lost` is only in the id of a
// mount, which is enough for `mount` and `up`. An account's provider finds no cost centre.
test.each([
  { typed: '  ProD ', found: 'up down' },
  { typed: 'lost', found: 'up mount' },
  { typed: 'aws', found: '' },
])('"$typed" shows the way to what it finds and nothing else', ({ typed, found }) => {
  const query = normalizeSearchQuery(typed);
  const down = unit('down', 'Web', [unit('u7', 'Production')]);
  const mount = unit('mount', 'Shared', [], [unit('lost+found', 'Other')]);
  const up = unit('up', 'Commerce', [down, mount, unit('beside', 'Finance')]);
  const visible = [up, ...up.children!].filter(each => unitTreeMatchesSearch(each, query));
  expect(visible.map(({ id }) => id).join(' ')).toBe(found);
});

test('accounts are found by their provider, shared ones by who shared them', async () => {
  await i18n.changeLanguage('en');
  expect(accountMatchesSearch({ id: '1', name: 'Shop', type: 'AWS' }, 'aws')).toBe(true);
  expect(accountMatchesSearch({ id: '1', name: 'Shop', type: 'GCP' }, 'google')).toBe(true);
  const shared = {
    accountId: '7',
    accountName: 'Shop',
    accountType: 'AWS',
    rbacAccessId: 'g',
    adminEmail: 'mara@x.test',
  };
  // Name and id are joined with a space, so the query may run across both.
  expect(sharedAccountMatchesSearch(shared, 'shop 7')).toBe(true);
  expect(sharedAccountMatchesSearch(shared, 'aws')).toBe(false);
  // The account has no `adminName`; it must be joined as an empty text and not as the word.
  expect(sharedAccountMatchesSearch(shared, 'undefined')).toBe(false);
});

test('colours tell siblings apart, mounts last, and begin again under each parent', () => {
  const children = ['a', 'b', 'c', 'd', 'e', 'f'].map(id => unit(id, id));
  // The six children of `x` have indexes 0 to 5 and its mount 6. The colour of index 5 is that of
  // index 0 again, so `f` looks like `a`. `x` starts at 0 as the first child of the root, which
  // has no dot itself.
  const colors = unitDotColorMap(unit('root', '', [unit('x', 'x', children, [unit('m', 'm')])]));
  expect(colors.get('f')).toBe(colors.get('a'));
  expect(colors.get('m')).toBe(unitDotColor(6));
  expect(colors.get('x')).toBe(unitDotColor(0));
  expect(colors.has('root')).toBe(false);
});
