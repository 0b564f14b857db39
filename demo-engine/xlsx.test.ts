/*
 * Writes workbooks and reads them back with the library, so that the finished file is checked and
 * not the rows that went in.
 */
import { read, utils } from '@e965/xlsx';
import { expect, test } from 'vitest';
import { workbook } from './xlsx.ts';

test('a sheet holds texts, numbers and amounts as other programs read them', async () => {
  const many = Array.from({ length: 28 }, (_, index) => index);
  const { Sheets } = read(
    await workbook('2026-02', [['=1+1 <&"\u0001\uD800 数据', 0.123_456, { money: 44_931.041_381 }], [], many]),
  );
  const sheet = Sheets['2026-02']!;
  expect(utils.sheet_to_json(sheet, { header: 1 })).toEqual([
    ['=1+1 <&"\u0001\uFFFD 数据', 0.123_456, 44_931.04],
    [],
    many,
  ]);
  // The 28 numbers run from A to AB, so AB3 holds the last one, 27. A text that begins with =
  // stays a text and gets no formula.
  expect([sheet['C1'].w, sheet['AB3'].v, sheet['A1'].f]).toEqual(['44,931.04', 27, undefined]);
});

test('columns are as wide as their amounts, whatever is remarked below them', async () => {
  const total = ['Total', { money: 17_414_936.3 }];
  const { Sheets } = read(await workbook('2026-02', [total, ['As of 2026-02-25, before the month was over']]), {
    cellStyles: true,
  });
  const [name, amount] = Sheets['2026-02']!['!cols']!;
  expect(name!.width).toBeLessThan(12);
  expect(amount!.width).toBeGreaterThan('17,414,936.30'.length);
});
