import { getCurrencySymbol } from './money.ts';

interface Marks {
  group: string;
  decimal: string;
}

const known = new Map<string, Marks>();

/** The marks with which a language writes numbers. */
function marksOf(language: string): Marks {
  let marks = known.get(language);
  if (!marks) {
    const parts = new Intl.NumberFormat(language).formatToParts(12_345_678.5);
    const mark = (type: string) => parts.find(part => part.type === type)?.value ?? '';
    marks = { group: mark('group'), decimal: mark('decimal') };
    known.set(language, marks);
  }
  return marks;
}

const escaped = (mark: string) => `\\${mark}`;
const isGrouped = (text: string, mark: string) =>
  new RegExp(`^[1-9]\\d{0,2}(${escaped(mark)}\\d{2,3})*${escaped(mark)}\\d{3}$`).test(text);

/**
 * What an amount or a volume is "near" to: nobody writes a thousandth of a cent or of a gigabyte, so that "4.447" is four
 * thousand in any language.
 */
export const NO_THOUSANDTHS = Infinity;

/**
 * The marks of a text that has some, as it can only be meant. Where two readings are left, the one closer to `near` is meant,
 * or that of the language.
 */
function readMarks(text: string, language: string, near?: number): Marks | null {
  const marks = [...text.matchAll(/[.,]/g)].map(([mark]) => mark);
  const last = marks.at(-1);
  if (!last) return { group: '', decimal: '' };
  const group = last === '.' ? ',' : '.';
  const isDecimal = { group, decimal: last };
  const isGroup = { group: last, decimal: '' };
  const count = marks.filter(mark => mark === last).length;
  if (marks.length > count) return count === 1 ? isDecimal : null;
  if (count > 1) return isGroup;
  const isWhole = near ? near * Math.sqrt(1000) > Number(text.replace(last, '')) : marksOf(language).decimal !== last;
  return isGrouped(text, last) && isWhole ? isGroup : isDecimal;
}

/** A currency's sign or code on one side of an amount. */
const CURRENCY = /^(-?)(\p{Sc}|[A-Z]{3}(?=[\d-]))|(\p{Sc}|(?<=\d)[A-Z]{3})$/gu;

const withPlainSigns = (typed: string) =>
  typed
    .normalize('NFKC')
    .replace(/[\s'’]/g, '')
    .replace(/[−–]/g, '-');

/** Whether an amount was typed or pasted with another currency than that of its field: "1.234,50 €" aren't as many dollars. */
export const namesOtherCurrency = (typed: string, currency: string): boolean =>
  [...withPlainSigns(typed).matchAll(CURRENCY)].some(([, , before, after]) => {
    const named = before ?? after!;
    return !getCurrencySymbol(currency).includes(named) && (named === 'RMB' ? 'CNY' : named) !== currency;
  });

/**
 * A number as people type or paste it: in the marks of their language, and in others where these can be read in one way
 * only ("4.447,30", "$12,573.10"). null is an empty text, NaN one that is no number. `near` is what it can't be far from.
 */
export function readTypedNumber(typed: string, language: string, near?: number): number | null {
  const text = withPlainSigns(typed)
    // Chinese and Japanese input methods write it for a point.
    .replaceAll('。', '.')
    .replace(CURRENCY, '$1');
  if (!text) return typed.trim() ? NaN : null;
  // Many fields begin with a 0, after which people type on: "04.447" is "4.447".
  const [, sign = '', digits = ''] = /^(-?)(?:0+(?=\d))?([\d.,]+)$/.exec(text) ?? [];
  const marks = readMarks(digits, language, near);
  if (!/\d/.test(digits) || !marks) return NaN;
  const [whole = '', fraction = ''] = marks.decimal ? digits.split(marks.decimal) : [digits];
  if (whole.includes(marks.group || ' ') && !isGrouped(whole, marks.group)) return NaN;
  return Number(`${sign}${marks.group ? whole.replaceAll(marks.group, '') : whole || 0}.${fraction || 0}`);
}

/** A number as a field shows it, in the language's marks. */
export function writtenNumber(value: number, language: string): string {
  return value.toLocaleString(language, { useGrouping: false, maximumFractionDigits: 20 });
}

/**
 * How a typed number was understood, in a form that nobody can read in two ways: grouped, and with its cents. Empty for
 * what is typed without grouping, in the language's own marks.
 */
export function understoodNumber(typed: string, language: string, near?: number): string {
  const value = readTypedNumber(typed, language, near);
  const [whole = '', ...rest] = typed.trim().split(marksOf(language).decimal);
  const isPlain = /^-?\d*$/.test(whole) && rest.length < 2 && /^\d*$/.test(rest.join());
  if (!value || (isPlain && value === Number(`${whole}.${rest.join() || 0}`))) return '';
  return value.toLocaleString(language, { minimumFractionDigits: 2, maximumFractionDigits: 20 });
}
