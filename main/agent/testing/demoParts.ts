// What all answers of the demonstration model are made of.
import type { Period } from '#common/period.ts';

export interface Asked {
  /** Empty: a view asks by itself. */
  text: string;
  isChinese: boolean;
  /** What the question was asked beside, or what was chosen above it; absent: all cloud accounts. */
  around: { type: 'account' | 'domain'; id: string } | undefined;
  /** Undefined: any. */
  period: Period | undefined;
  /** What the tools have answered since, in order. */
  answers: string[];
}
export type Step = { tool: string; input: object } | { text: string };

export interface Account {
  id: string;
  name: string;
  provider: string;
  currency?: string;
  sharedBy?: string;
}

/** A tool's data. One that failed says why in words. */
export function read<Data>(answer: string): Data {
  try {
    return JSON.parse(answer) as Data;
  } catch (cause) {
    throw new Error(answer, { cause });
  }
}

/** Such as "-US$1,200.50"; it stands at the right of its column. */
const isFigure = (cell: string | number | undefined) => /^\D{0,4}\d[\d.,]*$/.test(String(cell ?? ''));

export const table = (head: string[], rows: (string | number)[][]): string =>
  [head, head.map((_, column) => (column > 0 && isFigure(rows[0]?.[column]) ? '--:' : '---')), ...rows]
    .map(cells => `| ${cells.join(' | ')} |`)
    .join('\n');

export const money = (amount: number, currency: string, isChinese: boolean): string =>
  new Intl.NumberFormat(isChinese ? 'zh-CN' : 'en-US', { style: 'currency', currency }).format(amount);

/** Asks for what has changed, not for what is large. */
export const CHANGES =
  /\b(?:chang|gr[eo]w|rose|fell|increas|decreas|compar|dearer|cheaper|more expensive)|变化|增长|上涨|下降|比/i;
