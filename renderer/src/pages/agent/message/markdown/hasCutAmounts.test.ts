import { expect, test } from 'vitest';
import { hasCutAmounts } from './hasCutAmounts.ts';

// Blanks count only within the brackets: the one in "EC2, S3" doesn't make "[100,200]" a list with
// blanks. Likewise, commas in names are no commas of amounts.
test.each([
  ['xychart-beta\nx-axis [Oct, Nov]\nbar [7,695.14, 8,884]', true],
  ['xychart-beta\nx-axis [Oct, Nov]\nbar [7695.14, 8884]', false],
  ['xychart-beta\nline "EC2, S3" [100,200]', false],
  ['sankey-beta\n"Shop, EU",EC2,"8,083.21"', true],
  ['sankey-beta\n"Shop, EU",EC2,100\nShop,"S3, old",900', false],
  ['treemap-beta\n"Shop"\n  "EC2": 8,083.21', true],
  ['treemap-beta\n"Shop, 2,5"\n  "EC2": 900', false],
])('a chart whose amounts would be cut at their commas isn’t drawn: %j, %s', (diagram, is) =>
  expect(hasCutAmounts(diagram)).toBe(is),
);
