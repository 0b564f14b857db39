/** A run of three or more backticks up to the next one, or an inline code span. */
const CODE = /(`{3,}[^]*?`{3,}|`+[^`\n]+`+)/;
/** A bold text that ends in a colon, with a letter or digit right behind it. */
const LABEL = /(\*\*[^*\n]*[:：]\*\*)(?=[\p{L}\p{N}])/gu;

/** "**合计：**123" isn't bold in markdown: the closing asterisks need a space behind them there. */
export function normalizeStrongLabels(source: string): string {
  if (!source.includes('**')) return source;
  return source
    .split(CODE)
    .map((part, index) => (index % 2 ? part : part.replace(LABEL, '$1 ')))
    .join('');
}
