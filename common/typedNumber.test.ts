/*
 * Pins how typed amounts are read in English and German, and that a number written for a field
 * survives being read again in the languages listed. Where a text has two readings the expected
 * values differ; elsewhere both languages must agree.
 */
import { expect, test } from 'vitest';
import { readTypedNumber, writtenNumber } from './typedNumber.ts';

test.each([
  { typed: '4447.30', en: 4447.3, de: 4447.3 },
  { typed: '4447,30', en: 4447.3, de: 4447.3 },
  { typed: '4.447,30', en: 4447.3, de: 4447.3 },
  { typed: '$12,573.10', en: 12573.1, de: 12573.1 },
  { typed: '12 573,10 €', en: 12573.1, de: 12573.1 },
  { typed: 'CHF 1’250.50', en: 1250.5, de: 1250.5 },
  { typed: '0,92', en: 0.92, de: 0.92 },
  { typed: '0,125', en: 0.125, de: 0.125 },
  { typed: '1,234,567', en: 1234567, de: 1234567 },
  { typed: '12,34,567.5', en: 1234567.5, de: 1234567.5 },
  // Two readings: the language decides.
  { typed: '4,447', en: 4447, de: 4.447 },
  { typed: '4.447', en: 4.447, de: 4447 },
  { typed: '１，２００．５', en: 1200.5, de: 1200.5 },
  { typed: '３３。３', en: 33.3, de: 33.3 },
  { typed: '−$5.50', en: -5.5, de: -5.5 },
  { typed: '.5', en: 0.5, de: 0.5 },
  { typed: '5.', en: 5, de: 5 },
  { typed: ' ', en: null, de: null },
  { typed: '1,23,4.5', en: NaN, de: NaN },
  { typed: '1.2.3', en: NaN, de: NaN },
  { typed: '12e', en: NaN, de: NaN },
  { typed: '5%', en: NaN, de: NaN },
  { typed: '-', en: NaN, de: NaN },
  { typed: '$', en: NaN, de: NaN },
])('"$typed" is $en in English and $de in German', ({ typed, en, de }) => {
  // toEqual takes NaN as equal to NaN, so refused texts can be compared like numbers, and null
  // stays distinct from them.
  expect([readTypedNumber(typed, 'en'), readTypedNumber(typed, 'de')]).toEqual([en, de]);
});

test.each(['en', 'de', 'fr', 'es', 'pt-BR', 'id', 'it', 'vi', 'th', 'ja', 'ko', 'zh', 'zh-TW'])(
  'a stored number is read back as it was in %s',
  language => {
    // 7.123 is the delicate value: its three decimals look like a group of thousands, so it comes
    // back right only if the mark written is the language's decimal one.
    for (const value of [0, 0.125, 7.123, 4447.3, 1_234_567.891, -12_345]) {
      expect(readTypedNumber(writtenNumber(value, language), language)).toBe(value);
    }
  },
);
