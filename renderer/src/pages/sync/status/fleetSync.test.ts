/*
 * Checks how long an account whose sync was asked for counts as pending, and how the fleet's rows
 * are ordered and narrowed; ids are joined into one string, so each expectation covers order as
 * well as membership.
 */
import { expect, test } from 'vitest';
import { fleetRows, pendingAccounts } from './fleetSync.ts';

test('an account is pending until a later answer no longer lists it', () => {
  const since = new Map([
    ['a', 1000],
    ['b', 1000],
  ]);
  const pending = (at: number, ...ids: string[]) => [...pendingAccounts(since, { at, ids: new Set(ids) })].join('');
  expect([...pendingAccounts(since, null)]).toEqual(['a', 'b']);
  expect(pending(500)).toBe('ab');
  // Asked for at 1000, so 6000 is exactly 5000 later and still within the wait; at 6001 only being
  // listed keeps an account pending.
  expect(pending(6000)).toBe('ab');
  expect(pending(6001, 'b')).toBe('b');
  expect(pending(6001)).toBe('');
});

test('never synced accounts come first, then those that have waited longest', () => {
  const accounts = ['a', 'b', 'c', 'd'].map(id => ({ id, name: id, type: 'aws' }));
  const job = (accountId: string, updatedAt: string) => ({ id: '', type: '', state: 'success', accountId, updatedAt });
  const jobs = [job('a', '2026-03-02'), job('b', '2026-03-01'), job('a', '2026-03-03'), job('d', '2026-01-01')];
  const order = (ids?: string[]) =>
    fleetRows(accounts, jobs, ids)
      .map(({ account }) => account.id)
      .join('');
  // The later entry for a replaces its earlier one, so it counts from 03-03; c has no job, and its
  // empty time sorts before every date.
  expect(order()).toBe('cdba');
  expect(order(['a', 'b', 'gone'])).toBe('ba');
  expect(order([])).toBe('');
});
