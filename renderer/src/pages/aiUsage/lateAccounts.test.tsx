import { QueryClientProvider } from '@tanstack/react-query';
import { render, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { abill, money } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { PBillAiUsage } from './PBillAiUsage.tsx';
import type { UsageSeries } from './UsageTrendChart.tsx';

const drawn = vi.hoisted(() => ({ series: [] as readonly UsageSeries[] }));
vi.mock('./UsageTrendChart.tsx', () => ({
  UsageTrendChart: ({ series }: { series: readonly UsageSeries[] }) => {
    drawn.series = series;
    return null;
  },
}));

test('a model whose account is billed later than others has a gap on the last day, no fall to nothing', async () => {
  const days = ['2026-05-01', '2026-05-02', '2026-05-03'];
  const costs = { early: [5, 0, 7], late: [4, 3, 0] };
  fakeEngine(({ path }) => {
    const id = /account\/(early|late)\//.exec(path)?.[1];
    const bills = days.map((day, place) => abill(day, [], { noData: id === 'late' && place === 2 }));
    if (id) return success({ dataPlane: { bills } });
    if (!path.endsWith('/ai-usage')) return success({});
    const groupOf = ([account, amounts]: [string, number[]], place: number) => {
      const bill = money(amounts[place]!);
      const entry = { accountId: account, accountName: account, accountType: 'OpenAI', bill, usageByUnit: [] };
      return { groupKey: { key: `${account} model`, desc: '' }, bill, usageByUnit: [], byAccount: [entry] };
    };
    const byGroup = (place: number) => Object.entries(costs).map(each => groupOf(each, place));
    return success({ usageList: days.map((timestamp, place) => ({ timestamp, byGroup: byGroup(place) })) });
  });
  render(
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <ToastProvider>
          <MemoryRouter initialEntries={['/?period=2026-05-01~2026-05-03']}>
            <PBillAiUsage />
          </MemoryRouter>
        </ToastProvider>
      </SettingsProvider>
    </QueryClientProvider>,
  );
  await waitFor(() => expect(drawn.series.map(({ data }) => data)).toEqual([costs.early, [4, 3, null]]));
});
