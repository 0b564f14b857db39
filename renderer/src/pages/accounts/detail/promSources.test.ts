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

test('another address keeps the stored token, a typed one replaces it', () => {
  const stored = { endpoint: 'http://a', token: 'kept' };
  expect(sourceToSave({ endpoint: ' http://b ', token: '' }, stored)).toEqual({ endpoint: 'http://b', token: 'kept' });
  expect(sourceToSave({ endpoint: 'http://b', token: 'new' }, stored)).toEqual({ endpoint: 'http://b', token: 'new' });
  expect(sourceToSave({ endpoint: 'http://b', token: '' })).toEqual({ endpoint: 'http://b' });
});
