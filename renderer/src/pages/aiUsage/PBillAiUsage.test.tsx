import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { money } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { PBillAiUsage } from './PBillAiUsage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

afterEach(() => void vi.useRealTimers());

const open = (address = '/?period=2026-05') =>
  render(
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <ToastProvider>
          <MemoryRouter initialEntries={[address]}>
            <PBillAiUsage />
          </MemoryRouter>
        </ToastProvider>
      </SettingsProvider>
    </QueryClientProvider>,
  );
const usageOf = (timestamp: string) => ({
  timestamp,
  byGroup: ['gpt-5', 'gemini'].map(key => ({ groupKey: { key, desc: '' }, bill: money(5), usageByUnit: [] })),
});

test('what the views were turned to outlives steps to other periods, also to one without usage', async () => {
  fakeEngine(({ path, body }) => {
    if (!path.endsWith('/ai-usage')) return success({});
    const { start } = (body as { timePeriod: { start: string } }).timePeriod;
    return success({ usageList: start === '2026-04-01' ? [] : [usageOf(start)] });
  });
  open();
  fireEvent.click(await screen.findByRole('radio', { name: 'Cache hit rate' }));
  fireEvent.change(screen.getByPlaceholderText('Search models'), { target: { value: 'gem' } });
  await waitFor(() => expect(screen.getAllByRole('row')).toHaveLength(2));
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  await screen.findByText('No AI usage data for this period');
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  const cache = await screen.findByRole('radio', { name: 'Cache hit rate' });
  expect(cache.getAttribute('aria-checked')).toBe('true');
  expect(screen.getAllByRole('row')).toHaveLength(2);
});

test('what cannot be read is no usage of zero, and a failed refresh keeps what is known', async () => {
  let fails = true;
  fakeEngine(({ path }) => {
    if (!path.endsWith('/ai-usage')) return success({});
    return fails
      ? { data: { code: 5, error: { message: 'engine stopped' } } }
      : success({ usageList: [usageOf('2026-05-01')] });
  });
  open();
  await screen.findByText('engine stopped');
  expect(screen.getByRole('region', { name: 'Payable' }).textContent).toBe('Payable—');
  fails = false;
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await waitFor(() => expect(screen.getAllByRole('row')).toHaveLength(3));
  expect(screen.getByRole('region', { name: 'Payable' }).textContent).toContain('10');
  fails = true;
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('engine stopped');
  expect(screen.getAllByRole('row')).toHaveLength(3);
});
