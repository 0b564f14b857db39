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

export function unitValue({ usageByUnit }: Usage, unit: string): number {
  return usageByUnit?.find(entry => entry.unit === unit)?.curr ?? 0;
}

/** What a group costs: its payment. */
export function groupCost({ bill }: { bill?: Partial<UsageGroup['bill']> | null }): number {
  return bill?.payment?.curr?.total ?? 0;
}

/** `cachedInInput`: the provider's input tokens hold the cached ones too. */
export function groupCacheParts(group: Usage, cachedInInput: boolean): { cached: number; totalInput: number } {
  const input = unitValue(group, 'input_tokens');
  const cached = unitValue(group, 'input_cached_tokens');
  return { cached, totalInput: cachedInInput ? input : input + cached };
}

export function groupTokens(group: Usage, cachedInInput: boolean): number {
  const others = ['output_tokens', 'embedding_tokens', 'other_tokens'].map(unit => unitValue(group, unit));
  return others.reduce((sum, tokens) => sum + tokens, groupCacheParts(group, cachedInInput).totalInput);
}
