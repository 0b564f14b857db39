const ITEMS = /\s*(?:"[^"]*"|'[^']*')\s*(?=,|$)|[^,]+/g;
const itemsOf = (list: string): string[] => list.match(ITEMS) ?? [];

const quoted = (text: string) =>
  `"${text
    .trim()
    .replace(/^(["'])(.*)\1$/, '$2')
    .replaceAll('"', "'")}"`;

/** Doesn't show. */
const MARK = '\u200B';

/**
 * The library takes two shares, or two places of an axis, for one if they are called the same, such as December of two
 * years: it would draw one of the amounts over the other, or none of it.
 */
function apart() {
  const known = new Set<string>();
  return (text: string): string => {
    let label = quoted(text);
    while (known.has(label)) label = `${label.slice(0, -1)}${MARK}"`;
    known.add(label);
    return label;
  };
}

/** The thousands of "12 345 €", as French ones are written. */
const THOUSANDS = /(?<=\d)[ \u00A0\u202F](?=\d{3}(?!\d))/g;

/** "￥1,200" and "1,200元" are "¥1,200". */
const yuanAsSign = (text: string) => text.replace(/￥|(?<=\d ?)元/g, '¥');

/** What may mean another amount, such as "1.2K" or "1.234,56", stays as it is: no chart is better than a wrong one. */
function plainNumber(text: string): string {
  const [, sign = '', amount] =
    /^\s*(-?)[$€£¥]?\s*(-?\d+(?:,\d{3})*(?:\.\d+)?)\s*[%$€£¥]?\s*$/.exec(yuanAsSign(text).replace(THOUSANDS, '')) ?? [];
  return amount ? sign + amount.replaceAll(',', '') : text.trim();
}

/** Days of a month, hours of a day. More numbers on an axis are a scale. */
const MOST_PLACES = 31;

/**
 * The library spreads amounts over a range of numbers: of 24 days on an axis that goes to the 31st, a peak of the 15th would
 * stand on the 19th. As labels each number has its own amount.
 */
const numbersAsLabels = (diagram: string): string =>
  diagram.replace(
    /^([ \t]*x-axis\b.*?)(?<![-.\d])(\d+)[ \t]*-->[ \t]*(\d+)[ \t]*$/m,
    (line, start: string, from: string, to: string) => {
      const count = Number(to) - Number(from) + 1;
      if (count < 2 || count > MOST_PLACES) return line;
      return `${start}[${Array.from({ length: count }, (_place, index) => Number(from) + index).join(', ')}]`;
    },
  );

/**
 * "7,695.14" is one amount, "100,200" are two: the blanks between the others tell which, or the number of labels. Fails where
 * nothing does, or where cents would be drawn as amounts of their own.
 */
function valuesOf(list: string, count: number): string[] {
  const values = itemsOf(list);
  const apart = list.trim().split(/,\s+/);
  const isMixed = apart.length > 1 && apart.length < values.length;
  const amounts = isMixed ? apart : list.split(/,(?!\d{3}(?!\d))|,\s+/);
  const read = isMixed || (values.length !== count && amounts.length === count) ? amounts : values;
  const numbers = read.map(plainNumber);
  // Of a running month there may be fewer amounts than labels.
  const isUnclear = isMixed && (numbers.some(number => number.includes(',')) || values.length === count);
  // The library would leave out the last ones: of "1.234,56, 987,65" the second bar would be 56.
  if (isUnclear || (count > 0 && read.length > count)) throw new Error('The chart has more amounts than labels');
  return numbers;
}

/** Of flows and areas the library reads what it can: "8,083.21" would be 8, and "7.695,14" 7.69. */
function sizeOf(written: string): string {
  const amount = plainNumber(written.replaceAll('"', ''));
  if (!/^\d+(?:\.\d+)?$/.test(amount)) throw new Error(`An amount of ${written} would be drawn as another`);
  return amount;
}

/** What models put in front of a chart to choose its colours or size. */
const SETTINGS = /^(?:\s*(?:---\n[^]*?\n---(?=\n)|%%\{[^]*?\}%%))*\s*/;

/**
 * Models write charts as a person would. The library takes amounts without signs alone, and texts with Chinese characters or
 * brackets, such as "Dec (partial)", only between quotes; else the user would see the source. Fails where that is better than
 * a wrong chart.
 */
export function chartAsMeant(written: string): string {
  // "%% Total: 300" is a comment, no share.
  const source = written.replace(/^[ \t]*%%(?!\{).*\n?/gm, '');
  const [settings = ''] = SETTINGS.exec(source) ?? [];
  const diagram = source.slice(settings.length);
  return settings + asMeant(/^\s*xychart/.test(diagram) ? numbersAsLabels(diagram) : diagram);
}

function asMeant(diagram: string): string {
  // Dollars and yuan, or shares, have no common scale. Titles and labels may tell of both.
  const amounts = diagram.replace(/"[^"\n]*"|'[^'\n]*'|\btitle\b.*/g, '');
  if (new Set(yuanAsSign(amounts).match(/[$€£¥%]/g)).size > 1) return diagram;
  const label = apart();
  if (/^\s*pie\b/.test(diagram)) {
    return diagram.replace(
      /^([ \t]*)(?!(?:pie|title|accTitle|accDescr)\b)(".*"|'.*'|[^\s:][^:\n]*?)[ \t]*:[ \t]*(.*\d.*)$/gm,
      (_line, indent, name, amount) => [indent, label(name as string), ' : ', plainNumber(amount as string)].join(''),
    );
  }
  if (/^\s*sankey/.test(diagram)) {
    return diagram.replace(/,[ \t]*("[^"\n]*"|[^",\n]*)$/gm, (_end, amount: string) => `,${sizeOf(amount)}`);
  }
  if (/^\s*treemap/.test(diagram)) {
    return diagram.replace(
      /^([ \t]*(["']).*\2[ \t]*[:,][ \t]*)([^:\n]*\d[^:\n]*)/gm,
      (_line, name: string, _mark, amount: string) => name + sizeOf(amount),
    );
  }
  if (!/^\s*xychart/.test(diagram)) return diagram;
  const [, labels = ''] = /^\s*x-axis\b[^[\n]*\[(.*)\]/m.exec(diagram) ?? [];
  const count = itemsOf(labels).length;
  const title = (text: string) => (text.trim() ? `${quoted(text)} ` : '');
  return diagram
    .replace(/^([ \t]*title[ \t]+)(.+)$/gm, (_line, start: string, text: string) => start + quoted(text))
    .replace(/^([ \t]*x-axis\b)([^[\n]*)\[(.*)\]/gm, (_line, start: string, text: string, list: string) =>
      [start, ' ', title(text), '[', itemsOf(list).map(label).join(', '), ']'].join(''),
    )
    .replace(
      /^([ \t]*y-axis\b)(.*?)(?:([-\d.,]+)[ \t]*-->[ \t]*([-\d.,]+(?:[ \u00A0\u202F]\d{3})*))?[ \t]*$/gm,
      (_line, start: string, text: string, from?: string, to?: string) =>
        [start, ' ', title(text), from && to ? `${plainNumber(from)} --> ${plainNumber(to)}` : ''].join('').trimEnd(),
    )
    .replace(
      /^([ \t]*(?:bar|line)\b[^[\n]*)\[(.*)\]/gm,
      (_line, start: string, list: string) => `${start}[${valuesOf(list, count).join(', ')}]`,
    );
}
