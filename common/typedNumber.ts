/** The mark with which a language sets thousands apart. */
const groupMark = (language: string) =>
  new Intl.NumberFormat(language).formatToParts(12_345_678).find(({ type }) => type === 'group')?.value;

const GROUPED = /^[1-9]\d{0,2}([.,])(?:\d{2,3}\1)*\d{3}$/;
/** A currency's sign or code on one side of an amount. */
const CURRENCY = /^(-?)(?:\p{Sc}|[A-Z]{3}(?=[\d-]))|(?:\p{Sc}|(?<=\d)[A-Z]{3})$/gu;

/**
 * A number as people type or paste it. Its last mark is the decimal one, unless it sets thousands apart: "4.447" are four
 * thousand in German. null is an empty text, NaN one that is no number.
 */
export function readTypedNumber(typed: string, language: string): number | null {
  if (!typed.trim()) return null;
  const text = typed
    .normalize('NFKC')
    .replace(/[\s'’]/g, '')
    .replace(/[−–]/g, '-')
    // Chinese and Japanese input methods write it for a point.
    .replaceAll('。', '.')
    .replace(CURRENCY, '$1');
  const [, sign = '', digits = ''] = /^(-?)([\d.,]*\d[\d.,]*)$/.exec(text) ?? [];
  const mark = GROUPED.exec(digits)?.[1];
  const isWhole = mark && (mark === groupMark(language) || digits.split(mark).length > 2);
  const point = isWhole ? -1 : digits.search(/[.,]\d*$/);
  const [whole, fraction] = point < 0 ? [digits, ''] : [digits.slice(0, point), digits.slice(point + 1)];
  const isReadable = digits && (/^\d*$/.test(whole) || (GROUPED.test(whole) && !whole.includes(digits[point] ?? ' ')));
  return isReadable ? Number(`${sign}${whole.replace(/[.,]/g, '')}.${fraction}0`) : NaN;
}

/** A number as a field shows it, in the language's marks. */
export function writtenNumber(value: number, language: string): string {
  return value.toLocaleString(language, { useGrouping: false, maximumFractionDigits: 20 });
}
