import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { BriefFigures } from './BriefFigures.tsx';
import { initialCostBrief } from './costBrief.ts';
import type { useForecast } from './useBriefReads.ts';

beforeEach(() => i18n.changeLanguage('en'));

test.each([
  { period: '2024-05-06~2025-05-05', currBuckets: 13, length: '365 days' },
  { period: '2024-05-01~2025-04-30', currBuckets: 12, length: '12 months' },
])('a total of $period is that of $length, by which it can be divided', ({ period, currBuckets, length }) => {
  fakeEngine();
  const query = { accountId: 'a1', period, groupBy: 'service', currency: 'USD', metric: 'payment' } as const;
  const empty = initialCostBrief({ ...query, accountType: 'AWS' });
  const overview = { ...empty, meta: { ...empty.meta, currBuckets } };
  render(
    <QueryClientProvider client={queryClient}>
      <BriefFigures
        overview={overview}
        loading={false}
        failed={false}
        previousSupported
        forecast={{ isShown: false, amount: null, total: null } as ReturnType<typeof useForecast>}
        lacking={{ accounts: [] }}
        accountName="Shop"
      />
    </QueryClientProvider>,
  );
  expect(screen.getByText(`Total (${length})`)).toBeTruthy();
});
