/*
 * Overrides values of a valid connection and expects the code of the first broken rule, or null.
 */
import { expect, test } from 'vitest';
import { validateSharedDbConnection } from './sharedDb.ts';

const database = { host: 'db', port: 5432, user: 'ann', database: 'costs', password: 'secret' };

// Names are trimmed first, so only a blank inside one counts.
test.each([
  { typed: { user: ' ann ', database: 'costs\t' }, problem: null },
  { typed: { user: 'an n' }, problem: 'nameChars' },
  { typed: { host: ' ' }, problem: 'host' },
  // A blank is part of a password.
  { typed: { password: 'secret ' }, problem: 'passwordChars' },
])('$typed: $problem', ({ typed, problem }) =>
  expect(validateSharedDbConnection({ ...database, ...typed })).toBe(problem),
);
