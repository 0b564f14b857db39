import { expect, test } from 'vitest';
import { parseSharedDbUri, supabaseHint } from './sharedDbUri.ts';

const base = { host: 'db.example', port: 5432, user: 'ann', password: 'secret', database: 'postgres' };

test.each([
  { text: ' POSTGRES://ann:secret@db.example ', is: base },
  {
    text: 'postgresql://ann:p@ss@db.example:6000/bills?sslmode=require',
    is: { ...base, password: 'p@ss', port: 6000, database: 'bills' },
  },
  { text: 'postgresql://ann:a%2Bb+c@[::1]/', is: { ...base, host: '[::1]', password: 'a+b+c' } },
  { text: 'postgresql://ann:%zz@db.example', is: { error: 'invalid' } },
  { text: 'postgresql://ann:secret@db.example:70000', is: { error: 'invalid' } },
  { text: 'db.example', is: { error: 'invalid' } },
  { text: 'mysql://ann:secret@db.example', is: { error: 'protocol' } },
  { text: 'postgresql://ann@db.example', is: { error: 'password' } },
  { text: 'postgresql://db.example', is: { error: 'user' } },
  { text: 'postgresql://ann:a\u00a0b@db.example', is: { error: 'passwordChars' } },
  { text: 'postgresql://an%20n:secret@db.example', is: { error: 'nameChars' } },
])('$text', ({ text, is }) => expect(parseSharedDbUri(text)).toEqual(is));

test.each([
  { host: 'aws-0-eu.pooler.supabase.com', port: 5432, is: 'ok' },
  { host: 'aws-0-eu.pooler.supabase.com', port: 6543, is: 'transaction' },
  { host: 'db.abc123.supabase.co', port: 5432, is: 'direct' },
  { host: 'db.Abc123.supabase.co', port: 5432, is: null },
  { host: 'db.example', port: 6543, is: null },
])('$host on port $port: $is', ({ is, ...address }) => expect(supabaseHint(address)).toBe(is));
