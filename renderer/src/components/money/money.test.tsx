/*
 * Renders the money components and compares their whole text with what is expected, which joins
 * the spans that MoneyFigures makes. A last test follows the font size of large amounts through
 * amountFontSizeClass.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { BriefMoney } from './BriefMoney.tsx';
import { DeltaBadge } from './DeltaBadge.tsx';
import { DeltaMoney } from './DeltaMoney.tsx';
import { MoneyAmount } from './MoneyAmount.tsx';
import { MoneyTag } from './MoneyTag.tsx';

// A change of 0.004 is below EPSILON and draws nothing, as does NaN; the compact badge shows 1500
// − 200 as 1.3K but keeps 1,300.00 in its title.
test.each([
  { case: 'a fall', node: <DeltaMoney curr={90} prev={100} currency="CNY" />, text: '▼¥10.00', title: '-¥10.00' },
  { case: 'half a cent', node: <DeltaMoney curr={100.004} prev={100} currency="CNY" />, text: '' },
  { case: 'no number', node: <DeltaMoney curr={Number.NaN} prev={100} currency="CNY" />, text: '' },
  {
    case: 'a badge',
    node: <DeltaBadge curr={1500} prev={200} currency="CNY" compactAmounts />,
    text: '+¥1.3K',
    title: '¥1,300.00',
  },
  { case: 'a badge without a number', node: <DeltaBadge curr={Number.NaN} prev={1} currency="CNY" />, text: '' },
  { case: 'an amount', node: <MoneyAmount value={-1234.5} currency="CHF" />, text: '-CHF\u00a01,234.50' },
  {
    case: 'a short amount',
    node: <MoneyTag value={12345} currency="CNY" compactAmounts />,
    text: '¥12.35K',
    title: '¥12,345.00',
  },
  { case: 'zero', node: <BriefMoney amount={0} currency="CNY" />, text: '¥0.00' },
  { case: 'no amount', node: <BriefMoney currency="CNY" />, text: '—', title: '—' },
])('$case reads "$text"', ({ node, text, title }) => {
  const { container } = render(node);
  expect(container.textContent).toBe(text);
  if (title) expect(screen.getByTitle(title)).toBeTruthy();
});

test('a long amount shrinks', () => {
  const sizeOf = (value: number) => {
    const { container } = render(<MoneyAmount value={value} currency="CNY" size="lg" />);
    return /text-(headline|body|\[\d+px\])/.exec(container.innerHTML)?.[1];
  };
  // With the currency sign the texts have 6, 11, 14 and 21 characters. The limits are 9, 12, 15
  // and 18, so the last one falls through to the smallest size.
  expect([12.5, 123_456.78, 12_345_678.9, 1e12].map(sizeOf)).toEqual(['headline', '[24px]', '[20px]', 'body']);
});
