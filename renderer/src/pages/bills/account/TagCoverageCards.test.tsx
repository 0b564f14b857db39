import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { abill } from '#common/billFixtures.ts';
import { fakeEngine } from '#page/api/fakeEngine.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { TagCoverageCards } from './TagCoverageCards.tsx';

test('the list of what lacks a tag is saved, and where is told', async () => {
  await i18n.changeLanguage('en');
  fakeEngine();
  Object.assign(window.qan.bills, { exportUntaggedCsv: async () => ({ ok: true, filePath: '/home/untagged.csv' }) });
  const tagCoverage = { paymentForTag: 1, paymentTotal: 2, resourceCountCovered: 1, resourceCountTotal: 2 };
  render(
    <ToastProvider>
      <TagCoverageCards abill={{ ...abill('2024-05', []), groupBy: 'tag::team', tagCoverage }} />
    </ToastProvider>,
  );
  fireEvent.click(screen.getByRole('button'));
  expect(await screen.findByText('Saved to /home/untagged.csv')).toBeTruthy();
});
