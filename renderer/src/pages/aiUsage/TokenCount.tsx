import { exactTokens, formatTokens } from './aiTokens.ts';

/** A short number of tokens, which tells the whole one and is copied as that. */
export const TokenCount = ({ tokens }: { tokens: number }) => (
  <span title={exactTokens(tokens)}>{formatTokens(tokens)}</span>
);
