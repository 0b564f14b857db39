import { CODE } from './normalizeEmphasis.ts';

const CELL = String.raw`[ \t]*:?-+:?[ \t]*`;
/** A table's head, the rule below it and its first row. */
const BEGINNINGS = new RegExp(
  String.raw`${CODE.source}|^(?=[^\n]*\|)(?<head>[^\n]*\n)(?<indent>[ \t>]*)(?<rule>\|?(?:${CELL}\|)+(?:${CELL})?)(?=[ \t]*\n(?<row>[^\n]*\|[^\n]*))`,
  'gm',
);
const MARKS = /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)*/;

const cellsOf = (line: string): string[] =>
  line
    .replace(MARKS, '')
    .trim()
    .replace(/^\||(?<!\\)\|$/g, '')
    .split(/(?<!\\)\|/);

/**
 * Models miscount the dashes below a table's head, and markdown then shows the whole table as running text. The rule gets as
 * many parts as the head, if the rows have them, too: else nobody knows what belongs below which heading.
 */
export const normalizeTableRules = (source: string): string =>
  source.replace(BEGINNINGS, (text, ...rest) => {
    const { head = '', indent, rule = '', row = '' } = rest.at(-1) as Record<string, string | undefined>;
    const [columns, parts] = [cellsOf(head).length, cellsOf(rule)];
    if (indent === undefined || parts.length === columns || cellsOf(row).length !== columns) return text;
    const whole = Array.from({ length: columns }, (_none, index) => parts[index] ?? '-');
    return `${head}${indent}|${whole.join('|')}|`;
  });
