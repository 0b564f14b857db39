import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { i18n } from '#page/config/i18n.ts';
import { AllocationRatioCard } from './AllocationRatioCard.tsx';
import { showAllocated } from './showAllocated.tsx';

const share = (coverage: number) => [{ unitId: 'u1', unitName: '/Web', coverage }];
const mapped = (coverage: number) => ({ groupKey: 'EC2', exist: true, unitMappingList: share(coverage) });
const byRow = {
  groupKey: 'S3',
  exist: true,
  groupRowMappingList: [1, 0.5, 0].map(coverage => ({ exist: true, coverage, unitMappingList: share(coverage) })),
};
const account = { accountId: 'a', accountName: 'A', accountType: 'AWS', groupBy: 'service' };
const rules = success({
  monthlyMapping: { accountMappingList: [{ ...account, groupMappingList: [mapped(1), byRow] }] },
});

const values = () => screen.getAllByRole('definition').map(({ textContent }) => textContent);

beforeEach(() => i18n.changeLanguage('en'));

test('a month shows what its rules give away', async () => {
  fakeEngine(() => rules);
  showAllocated(<AllocationRatioCard domainId="d1" rulesetId="r1" start="2024-03-01" end="2024-03-31" />);
  expect((await screen.findByText('62.5')).textContent).toBe('62.5%');
});

test('a year is asked for four months at a time; one that fails leaves no figure', async () => {
  const waiting: (() => void)[] = [];
  let failing = true;
  const engine = fakeEngine(async ({ path }) => {
    await new Promise<void>(resolve => void waiting.push(resolve));
    return failing && path.endsWith('2024-06') ? { status: 500 } : rules;
  });
  const answerAll = async (asked: number) => {
    await expect.poll(() => waiting.length).toBe(asked);
    for (const answer of waiting.splice(0)) answer();
  };
  showAllocated(<AllocationRatioCard domainId="d1" rulesetId="r1" start="2023-11" end="2024-10" />);
  await answerAll(4);
  await answerAll(4);
  const retry = await screen.findByRole('button', { name: 'Retry' });
  expect(engine.requests.length).toBeLessThan(12);
  expect(new Set(values())).toEqual(new Set(['—']));
  expect(screen.getByText('Nov 2023')).toBeTruthy();

  failing = false;
  await userEvent.click(retry);
  for (let batch = 0; batch < 3; batch++) await answerAll(4);
  await expect.poll(values).toEqual(Array.from({ length: 12 }, () => '62.5%'));
});

test('rules that the user may not see are unavailable, and not asked for again', async () => {
  fakeEngine(() => ({ status: 403 }));
  showAllocated(<AllocationRatioCard domainId="d1" rulesetId="r1" start="2024-02" end="2024-03" />);
  await screen.findByText('Allocation ratio unavailable');
  expect(screen.queryByRole('button', { name: 'Retry' })).toBeNull();
});
