import { expect, test } from 'vitest';
import { cacheRateOf, groupTokens, withFreshInput } from './aiTokens.ts';
import { aiUsageConfigFor, isAiUsageProvider } from '#page/billParts/usage/aiUsageProviders.ts';
import { OTHER_COLOR, SERIES_COLORS } from './aiUsageColors.ts';
import { rankedDonut } from './rankedDonut.ts';

test.each([
  { type: 'OpenAI', first: 'project', prefix: '', offered: true, supported: true, comingSoon: false },
  { type: 'GCP', first: 'model', prefix: 'ai:', offered: true, supported: true, comingSoon: false },
  { type: 'AWS', first: 'model', prefix: 'ai:', offered: true, supported: false, comingSoon: true },
  { type: 'Linode', first: 'model', prefix: 'ai:', offered: false, supported: false, comingSoon: false },
  { type: 'constructor', first: 'model', prefix: 'ai:', offered: false, supported: false, comingSoon: false },
])('AI usage of $type: offered $offered, supported $supported', ({ type, first, prefix, offered, ...state }) => {
  const { groups, groupByPrefix, ...config } = aiUsageConfigFor(type);
  expect([groups[0], groupByPrefix, isAiUsageProvider(type)]).toEqual([first, prefix, offered]);
  expect(config).toMatchObject(state);
});

test('cached tokens count once, and tokens written to the cache not at all', () => {
  const unit = (name: string, curr: number) => ({ unit: name, curr, prev: 0, est: 0 });
  const usageByUnit = [unit('input_tokens', 100), unit('input_cached_tokens', 40), unit('output_tokens', 10)];
  const group = { usageByUnit: [...usageByUnit, unit('input_cache_write_tokens', 7)] };
  expect([groupTokens(withFreshInput(group)), groupTokens(group)]).toEqual([110, 150]);
  expect([cacheRateOf([withFreshInput(group)]), cacheRateOf([group])]).toEqual([40, (40 / 140) * 100]);
  expect([groupTokens(withFreshInput({ usageByUnit: null })), cacheRateOf([])]).toEqual([0, undefined]);
});

test('a donut shows what its ranking leaves, but no refund and no rounding', () => {
  const items = [['a', 5] as const, ['b', 0] as const, ['c', -2] as const];
  expect(rankedDonut(items, 10, 'Other')).toEqual({
    slices: [
      { name: 'a', value: 5 },
      { name: 'Other', value: 5 },
    ],
    colors: [SERIES_COLORS[0], OTHER_COLOR],
  });
  expect(rankedDonut(items, 5.0000005, 'Other').slices).toHaveLength(1);
  expect(rankedDonut([], 0, 'Other').slices).toEqual([]);
});
