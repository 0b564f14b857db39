/*
 * Checks both halves of what chartAsMeant promises: a chart written loosely becomes one that
 * mermaid takes with the same amounts, and an amount that can't be read for sure is never drawn as
 * another. Texts are compared exactly and then given to the real parser, since a wrong expectation
 * could pass the comparison alone. Where places matter, the chart is rendered and coordinates are
 * read from the SVG. Refusal comes in two ways: chartAsMeant throws, or it leaves the text for
 * mermaid to reject.
 */
import mermaid from 'mermaid';
import { expect, test } from 'vitest';
import { chartAsMeant } from './chartAsMeant.ts';

const bars = (...lines: string[]) => ['xychart-beta', ...lines].join('\n');

// Blanks and labels decide what a comma means. In "[4,100.5, 8,884]" the blanks part two amounts
// out of four pieces, which gives 4100.5 and 8884; "[100,200]" has no blanks but two labels, so it
// stays two amounts.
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
    case: 'French amounts',
    written: bars('x-axis [nov., déc.]', 'y-axis EUR 0 --> 12 000', 'bar [9 876 €, 12\u202F345.5 €]'),
    is: bars('x-axis ["nov.", "déc."]', 'y-axis "EUR" 0 --> 12000', 'bar [9876, 12345.5]'),
  },
  {
    case: 'yuan',
    written: bars('x-axis [11月, 12月]', 'bar [￥1,200.5, 8,884 元]'),
    is: bars('x-axis ["11月", "12月"]', 'bar [1200.5, 8884]'),
  },
  {
    case: 'amounts without blanks',
    written: bars("x-axis ['a, b', c]", 'y-axis 0 --> 300', 'line [100,200]'),
    is: bars('x-axis ["a, b", "c"]', 'y-axis 0 --> 300', 'line [100, 200]'),
  },
  {
    case: 'the first days of a month',
    written: bars('x-axis "Day" 1 --> 5', 'y-axis 0 --> 9000', 'line [4,100.5, 8,884]'),
    is: bars('x-axis "Day" ["1", "2", "3", "4", "5"]', 'y-axis 0 --> 9000', 'line [4100.5, 8884]'),
  },
  {
    case: 'a scale',
    written: bars('x-axis "%" 0 --> 100', 'y-axis 0 --> 9', 'line [1, 5, 9]'),
    is: bars('x-axis "%" 0 --> 100', 'y-axis 0 --> 9', 'line [1, 5, 9]'),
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
  {
    case: 'flows',
    written: 'sankey-beta\n"Shop, EU",EC2,"$8,083.21"\nShop,S3, 900',
    is: 'sankey-beta\n"Shop, EU",EC2,8083.21\nShop,S3,900',
  },
  {
    case: 'areas',
    written: 'treemap-beta\n"Shop"\n  "EC2": $8,083.21\n  "S3": 900:::small',
    is: 'treemap-beta\n"Shop"\n  "EC2": 8083.21\n  "S3": 900:::small',
  },
  { case: 'no amounts', written: 'flowchart LR\n  a[Bill] --> b[Unit]', is: 'flowchart LR\n  a[Bill] --> b[Unit]' },
])('a diagram of $case can be drawn', async ({ written, is }) => {
  expect(chartAsMeant(written)).toBe(is);
  await mermaid.parse(is);
});

test.each(['%%{init: {"theme": "base"}}%%\n', '---\nconfig:\n  theme: base\n---\n'])(
  'settings in front of a chart change nothing of what its amounts mean: %s',
  async settings => {
    // The kind of chart is looked for at the very start of the text, so the settings must be cut
    // off before and put back unchanged.
    const chart = chartAsMeant(settings + bars('x-axis [10月, 11月]', 'bar [7,695.14, 8,884]'));
    expect(chart).toBe(settings + bars('x-axis ["10月", "11月"]', 'bar [7695.14, 8884]'));
    await mermaid.parse(chart);
    expect(() => chartAsMeant(settings + bars('x-axis [Out, Nov]', 'bar [1.234,56, 987,65]'))).toThrow('more amounts');
  },
);

test('amounts of one name are drawn beside each other', async () => {
  // Gives every element the same size, for mermaid to measure its texts by. It stays on the
  // prototype for the tests after this one.
  Object.assign(SVGElement.prototype, { getBBox: () => ({ x: 0, y: 0, width: 9, height: 9 }) });
  const placesIn = async (diagram: string) => {
    const { svg } = await mermaid.render('chart', chartAsMeant(diagram));
    // A set drops whatever is drawn twice in the same place, so bars or slices that cover each
    // other make the number smaller.
    return new Set(svg.match(/(?<=<rect )x="[^"]+" y="[^"]+"|class="pieCircle"[^>]+/g)).size;
  };
  // The amounts of both Decembers are equal on purpose: under one label their bars would have the
  // same x and y and count once.
  expect(await placesIn(bars('x-axis [Dec, Jan, Dec]', 'y-axis 0 --> 9', 'bar [5, 7, 5]'))).toBe(3);
  expect(await placesIn('pie\n"Data" : 5\n"Data" : 5\n"Shop" : 5')).toBe(6);
});

// These stay as written, and the pie grammar rejects them. In the last two the signs differ, "7元"
// counting as "¥7", so the whole diagram is returned untouched, even its "$5".
test.each(['1.2K', '1.2万元', '1.234,56', '5 (2026)', '$5\n"CDN" : ¥7', '$5\n"CDN" : 7元'])(
  'an amount of %s is drawn as no other one',
  async amount => {
    await expect(mermaid.parse(chartAsMeant(`pie\n"EC2" : ${amount}`))).rejects.toThrow();
  },
);

// Here chartAsMeant has to throw by itself, as the parser would not stop at such amounts.
test.each(['sankey-beta\nShop,EC2,"8.083,21"', 'sankey-beta\nShop,EC2,8.1K', 'treemap-beta\n"EC2": 8.083,21'])(
  'an amount that may mean another is not drawn: %s',
  diagram => expect(() => chartAsMeant(diagram)).toThrow('would be drawn as another'),
);

test('each day of a running month is drawn in its own place', async () => {
  Object.assign(SVGElement.prototype, { getBBox: () => ({ x: 0, y: 0, width: 9, height: 9 }) });
  const placeOfPeak = async (days: number) => {
    const costs = Array.from({ length: days }, (_, day) => (day === 14 ? 9 : 1));
    const chart = bars('x-axis 1 --> 31', 'y-axis 0 --> 9', `line [${costs.join(', ')}]`);
    const { svg } = await mermaid.render('chart', chartAsMeant(chart));
    const [, line = ''] = /<path d="(M[^"]+)"/.exec(svg) ?? [];
    // The path is "M" and then one "L" for each further day, so piece 14 is the 15th day, and what
    // stands before its comma is its x.
    return line.split('L')[14]!.split(',')[0];
  };
  expect(await placeOfPeak(24)).toBe(await placeOfPeak(31));
});

test('amounts with decimal commas are no bars of their own', () => {
  // Each axis gives another number of labels: 31, 4 and none. Four is the trap, as "4123,5,
  // 3987,2" also has four pieces between its commas; it fails because blanks part it into two
  // amounts that still hold a comma.
  for (const axis of ['x-axis 1 --> 31', 'x-axis [Sep, Oct, Nov, Dec]', 'y-axis 0 --> 5000']) {
    expect(() => chartAsMeant(bars(axis, 'line [4123,5, 3987,2]'))).toThrow('more amounts than labels');
  }
  expect(() => chartAsMeant(bars('x-axis [Out, Nov]', 'bar [1.234,56, 987,65]'))).toThrow('more amounts than labels');
  // Fewer amounts than labels are allowed, as in a month that still runs.
  expect(chartAsMeant(bars('x-axis [Sep, Oct, Nov]', 'bar [5, 7]'))).toContain('bar [5, 7]');
});
