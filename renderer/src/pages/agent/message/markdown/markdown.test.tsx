/*
 * Renders markdown sources through MarkdownContent and compares what stands in the DOM with what a
 * reader should see, while splitBlocks is called directly. Nearly all cases are tables of a source
 * and its expected result, so a new spelling costs one row. Each table has its own way of writing
 * the result: marks for bold text, a list of addresses, bare HTML or plain text. The comparisons
 * are mostly exact, so a stray blank or a mark left over from normalizing fails them as well.
 */
import { render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { MarkdownContent } from './MarkdownContent.tsx';
import { splitBlocks } from './splitBlocks.ts';

// In the expected texts [ ] stands for bold, / / for emphasis and - - for struck out. "**合计：**123"
// gets a blank behind the bold label, since a digit follows its colon; "**Total:**$5" gets none,
// since "$" is neither letter nor digit.
test.each([
  ['**合计：**123 和 `**a:**b`', '[合计：] 123 和 **a:**b'],
  ['**Total:**$5 and **Total:** 5', '[Total:]$5 and [Total:] 5'],
  ['共**$1,234.56**，其中**EC2**占**12.5%**的费用', '共[$1,234.56]，其中[EC2]占[12.5%]的费用'],
  ['**`EC2`**は**¥5,000**です。', '[EC2]は[¥5,000]です。'],
  [
    '24*30*0.5 = **24*30*$0.5**元, 3台*24小时*30天, an *odd* one',
    '24*30*0.5 = [24*30*$0.5]元, 3台*24小时*30天, an /odd/ one',
  ],
  ['100~200 USD，下月300~400 USD, ~~500~~', '100~200 USD，下月300~400 USD, -500-'],
  ['```\n**a:**b*5*6\n```', '**a:**b*5*6\n'],
  // Still being written.
  ['```\na = 24*30', 'a = 24*30\n'],
  ['~~~\n24*30\n~~~', '24*30\n'],
])('amounts are bold, multiplied or a range as they were meant: %s', (source, is) => {
  const { container } = render(<MarkdownContent source={source} />);
  // textContent alone would not tell what was bold, so each element is swapped for its text
  // between two marks first. querySelectorAll gives a fixed list, which replacing elements on the
  // way doesn't disturb.
  for (const [tag, marks] of Object.entries({ strong: '[]', em: '//', del: '--' })) {
    for (const each of container.querySelectorAll(tag)) each.replaceWith(`${marks[0]}${each.textContent}${marks[1]}`);
  }
  expect(container.textContent).toBe(is);
});

// The address has to stop before a full-width comma, a closing bracket and the asterisks of bold
// text, none of which belongs to it.
test.each([
  ['**https://a.test/x**', ['https://a.test/x']],
  [
    '详见 https://a.test/x，然后看**https://a.test/y**。（https://a.test/z）',
    ['x', 'y', 'z'].map(path => `https://a.test/${path}`),
  ],
])('a bare web address ends where its sentence goes on: %s', (source, are) => {
  const { container } = render(<MarkdownContent source={source} />);
  // The attribute is read, not the href property, which would give the address as the browser
  // resolves it.
  expect([...container.querySelectorAll('a')].map(link => link.getAttribute('href'))).toEqual(are);
  expect(container.textContent).toBe(source.replaceAll('*', ''));
});

// Covers list numbers, quotes, labels and signs. "3." and "14." give start 3 and value 14, but a
// repeated "1." gives no value. "+" above "-" at one indent become text behind dots; two "-"
// lines, or signs at different indents, stay ordinary lists.
test.each([
  ['3. Dezember: 5 €\n14. Dezember: 6 €', '<ol start="3"><li>Dezember: 5 €</li><li value="14">Dezember: 6 €</li></ol>'],
  ['1. EC2\n1. S3', '<ol><li>EC2</li><li>S3</li></ol>'],
  ['>90 % der Kosten', '&gt;90 % der Kosten'],
  ['- >$500: check\n- > 30 Tage\n- >= 3', '<ul><li>&gt;$500: check</li><li>&gt; 30 Tage</li><li>&gt;= 3</li></ul>'],
  ['> 15 accounts: a note', '<blockquote>15 accounts: a note</blockquote>'],
  ['> >$500 a day', '<blockquote>&gt;$500 a day</blockquote>'],
  ['```\n>5\n[a]: 5\n```', '<pre><code>&gt;5[a]: 5</code></pre>'],
  ['[AWS]: EC2:$1,200\n\n- [S3]: $5', '[AWS]: EC2:$1,200<ul><li>[S3]: $5</li></ul>'],
  ['[结论]: 11月费用上涨12%。\n\n[依据]:\n全部账户', '[结论]: 11月费用上涨12%。[依据]:全部账户'],
  ['+ 1.200 € EC2\n- 900 € S3', '<ul><li>+ 1.200 € EC2</li><li>- 900 € S3</li></ul>'],
  [
    '+ **1 200 €** EC2\n- **CHF 900** S3\n- CHF 5',
    '<ul><li>+ <strong>1 200 €</strong> EC2</li><li>- <strong>CHF 900</strong> S3</li><li>- CHF 5</li></ul>',
  ],
  ['- 5 accounts\n- 3 shared', '<ul><li>5 accounts</li><li>3 shared</li></ul>'],
  ['- 5 accounts\n  + 3 shared', '<ul><li>5 accounts<ul><li>3 shared</li></ul></li></ul>'],
  ['See [a].\n\n[a]: #b', 'See <span>a</span>.'],
])('what begins a line stays as it was written: %s', (source, is) => {
  const { container } = render(<MarkdownContent source={source} />);
  const html = container.querySelector('article')!.innerHTML;
  // Classes, paragraph tags and line breaks are dropped, so that a change of looks breaks nothing
  // here. The line break inside the code block goes with them, which is why ">5" and "[a]: 5"
  // stand together in that row.
  expect(html.replace(/ class="[^"]*"|<\/?p\b[^>]*>|\n/g, '')).toBe(is);
});

// "[^1]:" looks like a label with a value, but the caret keeps normalizeLineStarts away from it,
// and it remains a definition.
test('a footnote stands below what refers to it', () => {
  const { container } = render(<MarkdownContent source={'Storage: $5[^1]\n\n[^1]: estimated'} />);
  expect(container.querySelector('section li')!.textContent).toContain('estimated');
});

// The pieces are joined to make the source and must come back unchanged, so blank lines belong to
// the piece before them. The last row stays whole because a definition holds for the entire text.
test.each([
  ['paragraphs and a table', ['One\n\n', '| a |\n| - |\n\n', 'Two']],
  ['a list with empty lines and an indented paragraph', ['- a\n\n  more\n\n- b\n\n', 'After']],
  ['code and a formula that hold empty lines', ['```js\na\n\nb\n```\n\n', '$$\nx\n\ny\n$$\n\n', 'After']],
  ['code in a list', ['- ```\n  a\n\n  b\n  ```\n\n', 'After']],
  ['a fence in plain indented code', ['    ```\n\n', 'After\n\n', 'More']],
  ['a link that is defined at the end', ['See [a].\n\n[a]: https://a.test']],
])('an answer is cut where its pieces mean the same: %s', (_case, pieces) =>
  expect(splitBlocks(pieces.join(''))).toEqual(pieces),
);

// Guards the patterns in splitBlocks against backtracking: time that grows with the square of the
// length would show at 40,000 repeats. The limit of one second is for all four texts together.
test('a text of many empty or odd lines is cut in no time', () => {
  const start = performance.now();
  for (const line of ['\n', '> \n', '   \n', '- - ']) splitBlocks(`a${line.repeat(40_000)}b`);
  expect(performance.now() - start).toBeLessThan(1000);
});

test('amounts are text, formulas are typeset, and HTML and odd addresses do nothing', async () => {
  const source = [
    'From $5 to $10.',
    '$$a^2$$',
    '$$\\frac{$$',
    '<img src=x onerror=alert(1)>',
    '[odd](javascript:alert(1))',
    '![chart](https://evil.example/?bill=5)',
    '```nonsense\nplain\n```',
  ].join('\n\n');
  const { container } = render(<MarkdownContent source={source} />);
  // The formula plugins are imported on demand, so the first render may have no formula yet.
  await waitFor(() => expect(container.querySelectorAll('.katex')).not.toHaveLength(0));
  expect(container.textContent).toContain('From $5 to $10.');
  expect(container.textContent).toContain('<img src=x onerror=alert(1)>');
  expect(container.querySelector('img')).toBeNull();
  // An image becomes a link named by its alternative text, and nothing is fetched until someone
  // follows it.
  expect(screen.getByText('chart').getAttribute('href')).toBe('https://evil.example/?bill=5');
  expect(screen.getByText('odd').tagName).toBe('SPAN');
  // A formula that can't be parsed is marked where it stands; it must not throw and take the rest
  // of the answer with it.
  expect(container.querySelector('.katex-error')).not.toBeNull();
  expect(screen.getByText('plain').tagName).toBe('CODE');
});

// A path is shown decoded in brackets behind its label, "%20" as a blank, but just once where
// label and path are the same. An anchor within the page leaves its label alone.
test.each([
  ['[November](/home/ada/My%20bills/a.xlsx)', 'November (/home/ada/My bills/a.xlsx)'],
  ['[November](C:\\Bills\\a.xlsx)', 'November (C:\\Bills\\a.xlsx)'],
  ['[/tmp/a.xlsx](/tmp/a.xlsx)', '/tmp/a.xlsx'],
  ['[above](#costs)', 'above'],
])('a file says where it lies, and nothing is a link that leads nowhere: %s', (source, is) => {
  const { container } = render(<MarkdownContent source={source} />);
  expect(container.textContent).toBe(is);
  expect(container.querySelector('a')).toBeNull();
});

test('a click on a web address goes to who asked for it, any other address takes its usual way', async () => {
  const open = vi.fn();
  render(<MarkdownContent source="[**web**](HTTPS://a.test/b) and [mail](mailto:a@b.test)" onLinkClick={open} />);
  await userEvent.click(screen.getByText('web'));
  await userEvent.click(screen.getByText('mail'));
  // One call with one argument: the address as it was written, capitals included, though the click
  // landed on bold text inside the link. The mail link adds no call.
  expect(open.mock.calls).toEqual([['HTTPS://a.test/b']]);
});
