/*
 * Runs accountName over a table of users and machine identities. Object.values lists name,
 * subtitle and initial in the order of the returned object, so the expected arrays depend on that
 * order.
 */
import { expect, test } from 'vitest';
import { accountName } from './accountName.ts';

const mara = 'mara@fernhill.test';
// The blank name of two spaces is truthy and thus kept, but trimmed it has no first letter, hence
// 'U'.
test.each([
  { user: { fullName: 'Mara', email: mara }, identity: '', is: ['Mara', mara, 'M'] },
  { user: { fullName: 'Mara', email: mara }, identity: 'own@machine.test', is: ['Mara', mara, 'M'] },
  { user: { email: mara }, identity: 'own@machine.test', is: [mara, '', 'M'] },
  { user: { fullName: '', email: mara }, identity: mara, is: [mara, 'Local', 'M'] },
  { user: { fullName: '  ' }, identity: mara, is: ['  ', mara, 'U'] },
  { user: {}, identity: '', is: ['Current user', 'Local', 'C'] },
  { user: null, identity: mara, is: [mara, '', 'M'] },
])('$user at the machine of "$identity" is $is', ({ user, identity, is }) => {
  expect(Object.values(accountName(user, identity, { unnamed: 'Current user', local: 'Local' }))).toEqual(is);
});
