/*
 * Checks, over all sample accounts, that billed items with the same mrn agree on sub-account and
 * tags.
 */
import { expect, test } from 'vitest';
import { sampleAccounts } from './accounts.ts';
import { billedItems } from './items.ts';

test('a resource keeps its account and its tags for as long as it is charged', () => {
  const moved = sampleAccounts.flatMap(account => {
    const resources = Map.groupBy(billedItems(account, '2025-02-01', '2026-03-18'), ({ mrn }) => mrn);
    return [...resources].flatMap(([mrn, items]) => {
      // Compared as JSON, since a Set tells arrays apart by identity.
      const belongings = new Set(items.map(item => JSON.stringify([item.sub_account, item.tags])));
      return belongings.size > 1 ? [mrn] : [];
    });
  });
  expect(moved).toEqual([]);
});
