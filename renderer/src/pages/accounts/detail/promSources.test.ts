import { expect, test } from 'vitest';
import { isK8sOn, sourceToSave } from './promSources.ts';

test('allocation is on unless somebody has switched it off', () => {
  expect([undefined, true, 'yes', false, 'FALSE'].map(enableK8s => isK8sOn({ enableK8s }))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});

test.each([
  { case: 'another path', typed: { endpoint: ' http://a/2 ', token: undefined }, token: 'kept' },
  { case: 'another server', typed: { endpoint: 'http://b', token: undefined }, token: undefined },
  { case: 'another server and its token', typed: { endpoint: 'http://b', token: ' new ' }, token: 'new' },
  { case: 'the token taken out', typed: { endpoint: 'http://a', token: '' }, token: undefined },
])('a source saved with $case has the token $token', ({ typed, token }) => {
  const stored = { endpoint: 'http://a/1', token: 'kept' };
  expect(sourceToSave(typed, stored)).toEqual({ endpoint: typed.endpoint.trim(), token });
});
