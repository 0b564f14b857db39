/*
 * Renders the payable card with three monthly bills, once by payment and once by invoice, and
 * compares the lines that begin with "Overridden".
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { abill, group } from '#common/billFixtures.ts';
import { fakeEngine } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { PayableCard } from './PayableCard.tsx';

test.each([
  { metric: 'payment', told: ['Overridden: 2024-02, 2024-04'] },
  { metric: 'invoice', told: [] },
] as const)('a total by $metric names the months of which somebody has entered it: $told', async ({ metric, told }) => {
  await i18n.changeLanguage('en');
  fakeEngine();
  const bills = ['2024-02', '2024-03', '2024-04'].map(month => {
    const bill = abill(month, [group('any', 5)]);
    // March stays out, so the text has to skip a month in the middle instead of naming the whole
    // span.
    bill.payment.curr.overridden = month !== '2024-03';
    return bill;
  });
  render(
    <QueryClientProvider client={queryClient}>
      <PayableCard metric={metric} total={15} currency="USD" bills={bills} end="2024-04-30" />
    </QueryClientProvider>,
  );
  // The query returns an empty array when nothing matches, which lets the invoice case expect no
  // line.
  expect(screen.queryAllByText(/^Overridden/).map(({ textContent }) => textContent)).toEqual(told);
});
