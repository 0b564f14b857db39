import { LETTER } from '#page/components/unseenMarks.ts';
import { CODE } from './normalizeEmphasis.ts';

const MONTH =
  /(?:Jan(?:uar)?|Jänner|Feb(?:ruar)?|März?|Mrz|Apr(?:il)?|Mai|Juni?|Juli?|Aug(?:ust)?|Sept?(?:ember)?|Okt(?:ober)?|Nov(?:ember)?|Dez(?:ember)?)(?!\p{L})/u;
/** Behind the marks of the list items and quotes that its line begins with: "3. Dezember", "2026. ". */
const DATE = new RegExp(
  `${CODE.source}|(?<break>(?<=\\S)\\n)?(?<marks>^[ \\t]*(?:(?:[-*+>]|\\d{1,9}[.)])[ \\t]+)*)(?=(?:\\d{1,2}\\.[ \\t]+${MONTH.source}|(?:19|20)\\d\\d\\.[ \\t]))`,
  'gmu',
);

/** Markdown takes a German date at the start of a line for the number of a list item. Each stays a line of its own. */
export const normalizeDates = (source: string): string =>
  source.replace(DATE, (text, ...rest) => {
    const { break: lineEnd = '', marks } = rest.at(-1) as { break?: string; marks?: string };
    if (marks === undefined) return text;
    return `${lineEnd && '  \n'}${marks}${LETTER}`;
  });

interface Node {
  type: string;
  position?: { start: { offset?: number } };
  data?: { hProperties?: object };
  children?: Node[];
}

/** Markdown counts on from the first number of a list, whatever stands before the others. One that is repeated means that. */
export const listNumbers = () => (tree: Node, file: { toString: () => string }) => {
  const source = String(file);
  const numberOf = ({ position }: Node) => /^\d+/.exec(source.slice(position?.start.offset).slice(0, 10))?.[0];
  const keep = ({ type, children = [] }: Node) => {
    const numbers = type === 'list' ? children.map(numberOf) : [];
    children.forEach((child, index) => {
      const value = numbers[index];
      if (value && value !== numbers[0]) child.data = { hProperties: { value: Number(value) } };
      keep(child);
    });
  };
  keep(tree);
};
