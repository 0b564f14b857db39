import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { BriefBreakdown } from './BriefBreakdown.tsx';
import { initialCostBrief } from './costBrief.ts';
import { resourceGroupValues } from './briefUsage.ts';
import type { useBriefUsage } from './useBriefReads.ts';

test.each([
  { groupBy: 'vtag::faculty', values: ['law', 'N/A'], title: 'By resource · Assigned only' },
  { groupBy: 'tag::faculty', values: ['law', 'N/A'], title: 'By resource' },
  { groupBy: 'tag::faculty', values: ['law', ''], title: 'By resource · Assigned only' },
  { groupBy: 'region', values: ['eu'], title: 'By resource' },
])('by $groupBy with $values the resources are headed "$title"', async ({ groupBy, values, title }) => {
  await i18n.changeLanguage('en');
  const query = { accountId: 'a1', period: '2024-05', groupBy, currency: 'USD', metric: 'payment' } as const;
  const amount = { total: 1, onDemand: 1, subscription: 0 };
  const byGroup = values.map(key => ({
    groupKey: { key, desc: '' },
    bill: { payment: { curr: amount }, invoice: { curr: amount } },
    usageByUnit: [],
  }));
  const buckets = [{ byGroup }] as unknown as ReturnType<typeof useBriefUsage>['buckets'];
  const done = { loading: false, cause: null, data: [] };
  const reads = {
    buckets,
    usage: done,
    resources: done,
    byTag: groupBy !== 'region',
    scope: { groupValues: resourceGroupValues(buckets, groupBy) },
  } as unknown as ReturnType<typeof useBriefUsage>;
  const overview = initialCostBrief({ ...query, accountType: 'AWS' });
  render(
    <BriefBreakdown
      overview={overview}
      loading={false}
      failed={false}
      hasResourceBill
      reads={reads}
      onOpenExplorer={() => {}}
    />,
  );
  expect(screen.getByRole('region', { name: title })).toBeTruthy();
});
