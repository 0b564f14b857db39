import { formatTokens } from '#page/billParts/usage/aiTokens.ts';

/** A short number of tokens, which tells the whole one and is copied as that. */
export const TokenCount = ({ tokens }: { tokens: number }) => (
  <span title={Math.round(tokens).toLocaleString('en')}>{formatTokens(tokens)}</span>
);
