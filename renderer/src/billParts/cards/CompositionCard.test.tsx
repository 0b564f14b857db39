/*
 * Renders the card and looks for the share of its top parts in the total.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { CompositionCard } from './CompositionCard.tsx';

// 8 + 4.01 misses 12 by less than 0.015 and counts as the whole.
test.each([
  { total: 12, amounts: [8, 4.01], share: /^100(\.00)? ?%$/ },
  { total: 24, amounts: [8, 4], share: /^50(\.00)? ?%$/ },
])('$amounts of $total are $share', ({ total, amounts, share }) => {
  const rows = amounts.map(amount => ({ key: String(amount), name: `${amount}`, amount, details: null }));
  render(<CompositionCard title="By service" rows={rows} total={total} currency="USD" empty="" />);
  expect(screen.getByText(share)).toBeTruthy();
});
