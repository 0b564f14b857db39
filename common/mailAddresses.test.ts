/*
 * Checks how pasted text is split into addresses, what is refused and that no name brings a line
 * break with it. A refused entry keeps its text and has an empty address, so the tests look at
 * both fields.
 */
import { expect, test } from 'vitest';
import { mailAddresses } from './mailAddresses.ts';

test.each([
  { pasted: 'Doe, Jane <jane@x.example>', read: ['"Doe, Jane" <jane@x.example>'] },
  { pasted: '"Doe, Jane" <jane@x.example>;', read: ['"Doe, Jane" <jane@x.example>'] },
  {
    pasted: 'Doe, Jane <jane@x.example>; Roe, Al <al@x.example>, c@x.example, Poe, Eve <eve@x.example>',
    read: ['"Doe, Jane" <jane@x.example>', '"Roe, Al" <al@x.example>', 'c@x.example', '"Poe, Eve" <eve@x.example>'],
  },
  { pasted: 'a@x.example b@x.example c <c@x.example>', read: ['a@x.example', 'b@x.example', 'c <c@x.example>'] },
  {
    pasted: '\n<a@x.example>\r\n\r\nb@x.example，c@x.example\n',
    read: ['<a@x.example>', 'b@x.example', 'c@x.example'],
  },
  { pasted: 'a@x.example、b@x.example。', read: ['a@x.example', 'b@x.example'] },
  {
    pasted: '\u200Ba@x.example\u202C, Mei <b@x.example.>, c@x.example.',
    read: ['a@x.example', 'Mei <b@x.example>', 'c@x.example'],
  },
  { pasted: 'a＠x。example, 林。Mei <b@x.y。example>', read: ['a@x.example', '林。Mei <b@x.y.example>'] },
  { pasted: 'Doe, "JD" Jane <jane@x.example>', read: ['"Doe, \\"JD\\" Jane" <jane@x.example>'] },
  { pasted: '"Doe; \\"JD\\"" <jane@x.example>', read: ['"Doe; \\"JD\\"" <jane@x.example>'] },
  { pasted: 'Team: Ops <ops@x.example>', read: ['"Team: Ops" <ops@x.example>'] },
])('$pasted is read', ({ pasted, read }) => {
  const found = mailAddresses(pasted);
  expect(found.map(({ text }) => text)).toEqual(read);
  expect(found.filter(({ address }) => !address)).toEqual([]);
  // What was stored is shown, and stored again.
  expect(mailAddresses(read.join(', '))).toEqual(found);
});

test.each([
  'jane',
  'jane, a@x.example',
  'jane@@x.example, Al <al@x.example>',
  'Jane <jane@x.example',
  'Jane <jane>',
  'Jane <a@x.example> Doe',
  'a@x.example\r\nBcc: b@x.example',
  'a@x.example Bcc:b@x.example',
  '"a@x.example b"@x.example',
  'a"b@x.example',
])('%j is refused', text => {
  // One bad entry is enough: a line break before "Bcc:" splits the text into a good address and a
  // rest that is none.
  expect(mailAddresses(text).some(({ address }) => !address)).toBe(true);
});

test('a name never begins another line of a mail’s head', () => {
  for (const text of [
    'Jane\r\nBcc: b@x.example <a@x.example>',
    '"Jane\r\nBcc: b@x.example" <a@x.example>',
    'J\u2028\0\rX <a@x.example>',
  ]) {
    // Refused entries are checked too, as their text is handed back as it was read.
    for (const read of mailAddresses(text)) expect(read.text).not.toMatch(/[\p{Cc}\u2028\u2029]/u);
  }
});
