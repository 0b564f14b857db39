import mermaid from 'mermaid';
import { expect, test } from 'vitest';
import { chartAsMeant } from './chartAsMeant.ts';

const bars = (...lines: string[]) => ['xychart-beta', ...lines].join('\n');

test.each([
  {
    case: 'Chinese labels',
    written: bars('title 每月费用', 'x-axis [10月, 11月]', 'bar [1.5, -2]'),
    is: bars('title "每月费用"', 'x-axis ["10月", "11月"]', 'bar [1.5, -2]'),
  },
  {
    case: 'brackets, signs and thousands',
    written: bars('x-axis Month [Nov, Dec (partial)]', 'y-axis Cost (USD) 0 --> 9,000', 'bar "EC2" [$1,200.5, $8,884]'),
    is: bars('x-axis "Month" ["Nov", "Dec (partial)"]', 'y-axis "Cost (USD)" 0 --> 9000', 'bar "EC2" [1200.5, 8884]'),
  },
  {
    case: 'amounts without blanks',
    written: bars("x-axis ['a, b', c]", 'y-axis 0 --> 300', 'line [100,200]'),
    is: bars('x-axis ["a, b", "c"]', 'y-axis 0 --> 300', 'line [100, 200]'),
  },
  {
    case: 'shares',
    written: 'pie showData title Costs: November 2026\n  "S3: Glacier" : $7,695.14\n  EC2 : $5',
    is: 'pie showData title Costs: November 2026\n  "S3: Glacier" : 7695.14\n  "EC2" : 5',
  },
  {
    case: 'shares with a comment',
    written: '%% of November\npie\n  accTitle: Costs of 2026\n  %% Total: $300\n  "EC2" : $300',
    is: 'pie\n  accTitle: Costs of 2026\n  "EC2" : 300',
  },
  {
    case: 'amounts with their shares',
    written: 'pie title November: $300 (+5 %)\n  "EC2 (67 %)" : $200',
    is: 'pie title November: $300 (+5 %)\n  "EC2 (67 %)" : 200',
  },
  { case: 'no amounts', written: 'flowchart LR\n  a[Bill] --> b[Unit]', is: 'flowchart LR\n  a[Bill] --> b[Unit]' },
])('a diagram of $case can be drawn', async ({ written, is }) => {
  expect(chartAsMeant(written)).toBe(is);
  await mermaid.parse(is);
});

test('amounts of one name are drawn beside each other', async () => {
  Object.assign(SVGElement.prototype, { getBBox: () => ({ x: 0, y: 0, width: 9, height: 9 }) });
  const placesIn = async (diagram: string) => {
    const { svg } = await mermaid.render('chart', chartAsMeant(diagram));
    return new Set(svg.match(/(?<=<rect )x="[^"]+" y="[^"]+"|class="pieCircle"[^>]+/g)).size;
  };
  expect(await placesIn(bars('x-axis [Dec, Jan, Dec]', 'y-axis 0 --> 9', 'bar [5, 7, 5]'))).toBe(3);
  expect(await placesIn('pie\n"Data" : 5\n"Data" : 5\n"Shop" : 5')).toBe(6);
});

test.each(['1.2K', '1.234,56', '5 (2026)', '$5\n"CDN" : ¥7'])(
  'an amount of %s is drawn as no other one',
  async amount => {
    await expect(mermaid.parse(chartAsMeant(`pie\n"EC2" : ${amount}`))).rejects.toThrow();
  },
);

test('amounts with decimal commas are no bars of their own', () => {
  expect(() => chartAsMeant(bars('x-axis [Out, Nov]', 'bar [1.234,56, 987,65]'))).toThrow('more amounts than labels');
  expect(chartAsMeant(bars('x-axis [Sep, Oct, Nov]', 'bar [5, 7]'))).toContain('bar [5, 7]');
});
