/*
 * Compares reading in steps with `JSON.parse` on the same texts, and checks that broken texts are
 * refused.
 */
import { expect, test } from 'vitest';
import { parseInSteps } from './parseInSteps.ts';

/**
 * Quotes, brackets and commas inside the strings must not be taken for structure.
 */
const bill = (day: number) => ({
  name: `Tag "a\\" ], {day ${day}`,
  groups: [1.5, null, { key: '云\n', deep: [[], {}, [day]] }],
  __proto__: null,
});

test.each([
  {
    case: 'a long list deep inside',
    value: { code: 0, data: { bills: Array.from({ length: 40 }, (_, day) => bill(day)) } },
  },
  {
    case: 'a list of plain values',
    value: Array.from({ length: 500 }, (_, index) => (index % 2 ? index : `"${index}`)),
  },
  { case: 'an object of many fields', value: Object.fromEntries(Array.from({ length: 90 }, (_, i) => [`"${i}`, [i]])) },
  { case: 'one long string', value: { text: 'long "quoted\\" '.repeat(50), after: true } },
])('reads what JSON.parse reads: $case', async ({ value }) => {
  for (const text of [JSON.stringify(value), JSON.stringify(value, null, 2)]) {
    for (const pieceSize of [7, 100, text.length]) {
      // Pieces of 7 characters also divide strings and escapes. The `s` flag lets the dot match
      // the line breaks of the indented text.
      const pieces = text.match(new RegExp(`.{1,${pieceSize}}`, 'gs'))!;
      expect(await parseInSteps(pieces, 60)).toEqual(JSON.parse(text));
    }
  }
});

test.each(['[1,2,3', '{"a":[1,2,3]', '[1,2,3] 4', '[1,2,x,4]', '{"a":"bcdefgh', '["abc" "defghi"]'])(
  'refuses %s',
  async text => {
    // Each text is longer than 4 characters, so none takes the short way through a single
    // `JSON.parse`.
    await expect(parseInSteps(text.split(''), 4)).rejects.toThrow(SyntaxError);
  },
);
