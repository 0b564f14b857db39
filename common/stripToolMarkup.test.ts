/*
 * Compares what `stripToolMarkup` leaves of an answer exactly, then times it on long, repetitive
 * input.
 */
import { expect, test } from 'vitest';
import { stripToolMarkup } from './stripToolMarkup.ts';

// Without any '<' the text returns at once, blank lines and all; otherwise three or more line
// breaks outside code shrink to two and the ends are trimmed.
test.each([
  { case: 'no markup: byte for byte', text: '  a\n\n\n\nb ', is: '  a\n\n\n\nb ' },
  {
    case: 'a whole call, over lines',
    text: 'Up 3 %.\n\n<function_calls>\n<INVOKE name="qan">\n<parameter name="a">1</parameter>\n</invoke>\n</function_calls>\n\nWhy?',
    is: 'Up 3 %.\n\nWhy?',
  },
  { case: 'half a call at the end', text: 'Up 3 %. <invoke name="qan_bi', is: 'Up 3 %.' },
  { case: 'an opening tag alone', text: 'Up <invoke name="x">3 %', is: 'Up 3 %' },
  { case: 'ordinary angle brackets', text: 'a < b, <b>c</b>, <parameters>', is: 'a < b, <b>c</b>, <parameters>' },
  {
    case: 'code, whatever it holds',
    text: 'So <invoke>a</invoke>:\n\n```xml\n<parameter name="a">1</parameter>\n\n\n<b/>\n```\n\nor `<invoke>`.',
    is: 'So :\n\n```xml\n<parameter name="a">1</parameter>\n\n\n<b/>\n```\n\nor `<invoke>`.',
  },
  { case: 'code within a call', text: 'Up. <invoke name="x">\n```sql\n1\n```\n</invoke>', is: 'Up.' },
])('leaked tool calls leave the answer: $case', ({ text, is }) => expect(stripToolMarkup(text)).toBe(is));

// If each of 50,000 unclosed tags searched the rest of the text again, the time would grow with
// the square of the length; `removeElements` stops at the first without an end.
test.each(['```\n', '\n~~~~ ', '<invoke>', '<invoke ', '</invoke ', '<parameter a="<'])(
  'a long answer full of %j is cleaned in no time',
  tag => {
    const start = performance.now();
    stripToolMarkup(`Up 3 %. ${tag.repeat(50_000)}`);
    expect(performance.now() - start).toBeLessThan(1000);
  },
);
