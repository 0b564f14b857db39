import type { TOKEN_UNITS } from './aiTokens.ts';

/** Of every chart that tells token types apart. */
export const TOKEN_TYPE_COLORS: Readonly<Record<(typeof TOKEN_UNITS)[number], string>> = {
  input_tokens: '#6366F1',
  input_cached_tokens: '#F59E0B',
  output_tokens: '#10B981',
  embedding_tokens: '#06B6D4',
  other_tokens: '#64748B',
};

/** Of ranked series, by rank. Views rank at most eight. */
export const SERIES_COLORS: readonly string[] = [
  '#6366F1',
  '#F59E0B',
  '#10B981',
  '#06B6D4',
  '#EC4899',
  '#8B5CF6',
  '#14B8A6',
  '#F43F5E',
];

/** Of what the ranked ones leave. */
export const OTHER_COLOR = '#64748B';
