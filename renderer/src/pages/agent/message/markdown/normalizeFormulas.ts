import { CODE } from './normalizeEmphasis.ts';

/** Between single dollar signs only what has a command: all else are two amounts. */
const SINGLE = /(?<!\\)\$(?=(?:\\\$|[^$\n])*?\\[a-z]{2})(?!\s)(?<single>(?:\\.|[^\\$\n]){1,2000}?)(?<!\s)\$(?!\d)/;
const MARKED = /\\\((?<inline>[^]{1,2000}?)\\\)|\\\[(?<display>[^]{1,2000}?)\\\]|\$\$(?<double>[^]*?)\$\$/;
const FORMULAS = new RegExp([CODE, MARKED, SINGLE].map(({ source }) => source).join('|'), 'g');

/** A command, an equation or a power; other brackets are only written with a backslash. */
const IS_FORMULA = /\\[a-z]|[=^]/i;

/**
 * Many models write formulas between \( and \) or \[ and \], which markdown takes for plain brackets, or between single
 * dollar signs: here all stand between double ones. A bare "%" would end a formula and take what follows with it.
 */
export function normalizeFormulas(source: string): string {
  if (!/\\|\$\$/.test(source)) return source;
  return source.replace(FORMULAS, (text, ...rest) => {
    const { inline, display, double, single } = rest.at(-1) as Record<string, string | undefined>;
    const formula = double ?? single ?? inline ?? display;
    if (formula === undefined || (double === undefined && !IS_FORMULA.test(formula))) return text;
    return `$$${formula.replace(/(?<!\\)[%$]/g, String.raw`\$&`)}$$`;
  });
}
