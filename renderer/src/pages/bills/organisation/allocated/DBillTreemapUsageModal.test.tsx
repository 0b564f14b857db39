import { screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { usage } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { i18n } from '#page/config/i18n.ts';
import { DBillTreemapUsageModal } from './DBillTreemapUsageModal.tsx';
import { RequestTimestamps } from './RequestTimestamps.ts';
import { showAllocated } from './showAllocated.tsx';
import type { UsagePick } from './UsagePick.ts';

const charged = (accountId: string, service: string) =>
  usage(service, 1, {
    accountId,
    chargeItemName: `${accountId} ${service}`,
    dimList: [{ groupBy: 'service', groupKey: { key: service, desc: '' } }],
  });
const usageList = [charged('shop', 'EC2'), charged('shop', 'S3'), charged('office', 'EC2')];
const pick: UsagePick = { kind: 'unit', id: 'web', name: 'Web', groupKey: 'EC2', resourceAccountIds: ['office'] };

const show = (chosen: UsagePick) =>
  showAllocated(
    <RequestTimestamps value={['2024-02', '2024-03-01']}>
      <DBillTreemapUsageModal
        pick={chosen}
        domainId="d1"
        unitId="top"
        rulesetId="r1"
        currency="CNY"
        months={['2024-02', '2024-03']}
        onClose={() => undefined}
      />
    </RequestTimestamps>,
  );

beforeEach(() => i18n.changeLanguage('en'));

test.each([
  { case: 'a group', chosen: pick, lists: ['shop EC2'] },
  { case: 'all by resource', chosen: { ...pick, groupKey: 'total', resourceAllocation: true }, lists: ['office EC2'] },
])('a cost centre’s leaf lists its own usage: $case', async ({ chosen, lists }) => {
  const engine = fakeEngine(() => success({ dataPlane: { usage: { usageList } } }));
  show(chosen);
  await screen.findByText(lists[0]!);
  expect(screen.getAllByTitle(/^(shop|office) /).map(({ textContent }) => textContent)).toEqual(lists);
  expect(engine.requests.map(({ path, body }) => [path, body])).toMatchObject([
    ['/v1/qan/domain/d1/unit/web/usage/all', { timestamp: '2024-02', granularity: 'monthly' }],
    ['/v1/qan/domain/d1/unit/web/usage/all', { timestamp: '2024-03-01', granularity: 'daily' }],
  ]);
});

test('an engine that is down doesn’t read as no usage', async () => {
  fakeEngine(() => ({ status: 500, data: { code: 5, error: { message: 'Engine is busy' } } }));
  show({ ...pick, kind: 'account' });
  await screen.findByText('Engine is busy');
  expect(screen.queryByText('No charge items')).toBeNull();
});
