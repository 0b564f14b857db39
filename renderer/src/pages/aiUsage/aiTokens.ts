import type { UsageGroup } from '#common/billRecords.ts';
import { formatCompactNumber } from '#common/money.ts';

/** The usage units that count as tokens. */
export const TOKEN_UNITS = [
  'input_tokens',
  'input_cached_tokens',
  'output_tokens',
  'embedding_tokens',
  'other_tokens',
] as const;

/** Tokens written to the cache: shown, but part of no total. */
export const OPENAI_DETAIL_UNITS = [
  'input_cache_write_tokens',
  'input_cache_write_30m_tokens',
  'input_cache_write_12h_tokens',
] as const;

type Usage = Pick<UsageGroup, 'usageByUnit'>;

/** "1.23K": how token quantities are written everywhere. */
export function formatTokens(tokens?: number | null): string {
  return formatCompactNumber(tokens || 0);
}

/** The whole number behind it: what an element tells in its title is copied. */
export const exactTokens = (tokens: number): string => Math.round(tokens).toLocaleString('en');

export function unitValue({ usageByUnit }: Usage, unit: string): number {
  return usageByUnit?.find(entry => entry.unit === unit)?.curr ?? 0;
}

/** What a group costs: its payment. */
export function groupCost({ bill }: { bill?: Partial<UsageGroup['bill']> | null }): number {
  return bill?.payment?.curr?.total ?? 0;
}

/**
 * The usage of a provider whose input tokens hold the cached ones too, counted like that of all others: so the kinds of
 * tokens add up to their total.
 */
export function withFreshInput<Group extends Usage>(group: Group): Group {
  const cached = group.usageByUnit?.find(({ unit }) => unit === 'input_cached_tokens');
  if (!cached) return group;
  const rest = (input: number, from: number) => Math.max(input - from, 0);
  const usageByUnit = group.usageByUnit!.map(value =>
    value.unit === 'input_tokens'
      ? {
          ...value,
          curr: rest(value.curr, cached.curr),
          prev: rest(value.prev, cached.prev),
          est: rest(value.est, cached.est),
        }
      : value,
  );
  return { ...group, usageByUnit };
}

export const groupTokens = (group: Usage): number => TOKEN_UNITS.reduce((sum, unit) => sum + unitValue(group, unit), 0);

/** Percent of the input that came from the cache; undefined without input. */
export function cacheRateOf(groups: readonly Usage[]): number | undefined {
  const sum = (unit: string) => groups.reduce((total, group) => total + unitValue(group, unit), 0);
  const cached = sum('input_cached_tokens');
  const input = sum('input_tokens') + cached;
  return input > 0 ? (cached / input) * 100 : undefined;
}
