import { expect, test } from 'vitest';
import { contentAreaClass, isFullBleedRoute, shellKey } from './paneLayout.ts';

test.each([
  { path: '/bills', mode: 'full' },
  { path: '/bills/accounts', mode: 'full' },
  { path: '/billsx', mode: 'standard' },
  { path: '/dashboard/5', mode: 'full' },
  { path: '/agent', mode: 'full' },
  { path: '/agent/x', mode: 'standard' },
  { path: '/vtags/x', mode: 'standard' },
  { path: '/allocation', mode: 'standard' },
  { path: '/allocation/domain/7/unit/3', mode: 'full' },
  { path: '/', mode: 'compact' },
  { path: '/accounts/new', mode: 'compact' },
  { path: '/analysis', mode: 'standard' },
])('$path is laid out as a $mode page', ({ path, mode }) => {
  expect(isFullBleedRoute(path)).toBe(mode === 'full');
  if (mode !== 'full') expect(contentAreaClass(path).includes('p-3')).toBe(mode === 'compact');
});

test('the frame of a section outlives a step from scope to scope', () => {
  expect(shellKey('/allocation/domain/7/unit/3')).toBe(shellKey('/allocation/domain/7'));
  expect(shellKey('/bills/account/1')).toBe(shellKey('/bills/account/2'));
  expect(shellKey('/dashboard/new')).toBe(shellKey('/dashboard/1'));
  expect(shellKey('/accounts/1')).not.toBe(shellKey('/accounts/2'));
});
