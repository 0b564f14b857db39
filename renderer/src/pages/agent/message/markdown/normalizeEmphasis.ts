import { LETTER } from '#page/components/unseenMarks.ts';

/** Also where it is still being written. */
export const CODE = /`{3,}[^]*?(?:`{3,}|$)|~{3,}[^]*?(?:~{3,}|$)|`+[^`\n]+`+/;
/** Code and formulas are never changed. */
const VERBATIM = new RegExp(`${CODE.source}|\\$\\$[^]*?\\$\\$`);
/** A multiplication sign between figures: "24*30*0.5", "3台*24小时". */
const TIMES = /(?<=[\p{L}\p{N})%])\*(?=[\p{N}$€£¥(])/u;
/** Between two pairs of asterisks on one line, and the letter or digit that follows right behind. */
const BOLD =
  /(?<![\\*])\*\*(?![\s*])(?<bold>(?:`[^`\n]+`|[^*`\n]|(?<!\*)\*(?=[\p{N}$€£¥(]))+)(?<!\s)\*\*(?!\*)(?=(?<next>[\p{L}\p{N}])?)/u;
const MARKS = new RegExp(`${VERBATIM.source}|${BOLD.source}|${TIMES.source}`, 'gu');

/**
 * Markdown decides by the characters around whether asterisks mean anything, and expects blanks between words: it leaves
 * "共**$5**的" as it is written. Here those that enclose something on their line always do, and those between figures
 * never. `withoutUnseen` has to clean what was parsed. A label and its value get the blank that belongs there.
 */
export function normalizeEmphasis(source: string): string {
  if (!source.includes('*')) return source;
  return source.replace(MARKS, (mark, ...rest) => {
    const { bold, next } = rest.at(-1) as { bold?: string; next?: string };
    if (mark === '*') return String.raw`\*`;
    if (bold === undefined) return mark;
    return `**${LETTER}${normalizeEmphasis(bold)}${LETTER}**${next && /[:：]$/.test(bold) ? ' ' : ''}`;
  });
}
