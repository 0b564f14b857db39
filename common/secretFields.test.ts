/*
 * Merges what `editWithSecrets` returns over the form, so that each result can serve as the form
 * of the next edit; `withWholeOwners` is checked apart, for what gets stored.
 */
import { expect, test } from 'vitest';
import { editWithSecrets, withWholeOwners } from './secretFields.ts';

const stored = { name: 'Finance', host: 'mail.test', user: 'ops', password: 'old' };
const groups = [{ owner: ['host', 'user'], secrets: ['password'] }] as const;
const edit = (form: typeof stored, part: Partial<typeof stored>) => ({
  ...form,
  ...editWithSecrets(stored, form, part, groups),
});

test('a stored secret leaves the form with its owner and comes back with it; one that was typed stays', () => {
  // The blank is trimmed before hosts are compared, so the owner is still the stored one.
  expect(edit(stored, { name: 'Ops', host: 'mail.test ' }).password).toBe('old');
  const moved = edit(stored, { host: 'other.test' });
  expect(moved.password).toBe('');
  expect(edit(moved, { host: 'mail.test' }).password).toBe('old');
  const typed = edit(moved, { password: 'new' });
  // 'new' differs from the stored 'old', so another owner doesn't empty it.
  expect(edit(typed, { user: 'ann' }).password).toBe('new');
});

test('a new password is stored with the server that it was typed for, whatever a colleague has entered since', () => {
  const form = { ...stored, password: 'new' };
  expect(withWholeOwners({ password: 'new' }, form, groups)).toEqual({
    host: 'mail.test',
    user: 'ops',
    password: 'new',
  });
  // No group holds `name`, so nothing is added.
  expect(withWholeOwners({ name: 'Ops' }, form, groups)).toEqual({ name: 'Ops' });
});
