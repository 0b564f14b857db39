/*
 * Pins the texts that the resource pages' formatters return at their edges: missing or negative
 * input, the step to the next unit, and the last unit.
 */
import { describe, expect, test } from 'vitest';
import { discountLabel, fmtBits, fmtBytes, money } from './resourceUnits.ts';

describe('what resources are measured in', () => {
  // 102,400 / 1024 is 100, which drops the decimal; PB is the last unit, so 2048 stays.
  test.each([
    [undefined, '0 B'],
    [-5, '0 B'],
    [0.6, '1 B'],
    [1023, '1023 B'],
    [1536, '1.5 KB'],
    [102_400, '100 KB'],
    [5 * 1024 ** 4, '5.0 TB'],
    [2048 * 1024 ** 5, '2048 PB'],
  ])('%s bytes read %s', (bytes, text) => expect(fmtBytes(bytes)).toBe(text));

  // 99.96 is below 100, so it keeps one decimal and rounds to "100.0".
  test.each([
    [999, '999 bps'],
    [1000, '1.0 Kbps'],
    [99_960_000, '100.0 Mbps'],
    [5e15, '5000 Tbps'],
  ])('%s bits per second read %s', (bits, text) => expect(fmtBits(bits)).toBe(text));

  test.each([
    [undefined, '—'],
    [1.2, '—'],
    [0.85, '-15.00%'],
    [0.999, '-0.10%'],
  ])('paying %s of the list price reads %s', (rate, text) => expect(discountLabel(rate)).toBe(text));

  test('a missing amount is nothing', () => expect(money(undefined, 'CNY')).toBe('¥0.00'));
});
