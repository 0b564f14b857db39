const ITEMS = /\s*(?:"[^"]*"|'[^']*')\s*(?=,|$)|[^,]+/g;
const itemsOf = (list: string): string[] => list.match(ITEMS) ?? [];

const quoted = (text: string) =>
  `"${text
    .trim()
    .replace(/^(["'])(.*)\1$/, '$2')
    .replaceAll('"', "'")}"`;

/** What may mean another amount, such as "1.2K" or "1.234,56", stays as it is: no chart is better than a wrong one. */
function plainNumber(text: string): string {
  const [, sign = '', amount] = /^\s*(-?)[$€£¥]?\s*(-?\d+(?:,\d{3})*(?:\.\d+)?)\s*%?\s*$/.exec(text) ?? [];
  return amount ? sign + amount.replaceAll(',', '') : text.trim();
}

/** "7,695.14" is one amount, "100,200" are two: the number of labels tells which. */
function valuesOf(list: string, count: number): string[] {
  const values = itemsOf(list);
  const amounts = list.split(/,(?!\d{3}(?!\d))|,\s+/);
  return (values.length !== count && amounts.length === count ? amounts : values).map(plainNumber);
}

/**
 * Models write charts as a person would. The library takes amounts without signs alone, and texts with Chinese characters or
 * brackets, such as "Dec (partial)", only between quotes; else the user would see the source.
 */
export function chartAsMeant(written: string): string {
  // "%% Total: 300" is a comment, no share.
  const diagram = written.replace(/^[ \t]*%%(?!\{).*\n?/gm, '');
  // Dollars and yuan, or shares, have no common scale.
  if (new Set(diagram.match(/[$€£¥%]/g)).size > 1) return diagram;
  if (/^\s*pie\b/.test(diagram)) {
    return diagram.replace(
      /^([ \t]*)(?!(?:pie|title|accTitle|accDescr)\b)(".*"|'.*'|[^\s:][^:\n]*?)[ \t]*:[ \t]*(.*\d.*)$/gm,
      (_line, indent, label, amount) =>
        [indent, quoted(label as string), ' : ', plainNumber(amount as string)].join(''),
    );
  }
  if (!/^\s*xychart/.test(diagram)) return diagram;
  const [, labels = ''] = /^\s*x-axis\b[^[\n]*\[(.*)\]/m.exec(diagram) ?? [];
  const count = itemsOf(labels).length;
  const title = (text: string) => (text.trim() ? `${quoted(text)} ` : '');
  return diagram
    .replace(/^([ \t]*title[ \t]+)(.+)$/gm, (_line, start: string, text: string) => start + quoted(text))
    .replace(/^([ \t]*x-axis\b)([^[\n]*)\[(.*)\]/gm, (_line, start: string, text: string, list: string) =>
      [start, ' ', title(text), '[', itemsOf(list).map(quoted).join(', '), ']'].join(''),
    )
    .replace(
      /^([ \t]*y-axis\b)(.*?)(?:([-\d.,]+)[ \t]*-->[ \t]*([-\d.,]+))?[ \t]*$/gm,
      (_line, start: string, text: string, from?: string, to?: string) =>
        [start, ' ', title(text), from && to ? `${plainNumber(from)} --> ${plainNumber(to)}` : ''].join('').trimEnd(),
    )
    .replace(
      /^([ \t]*(?:bar|line)\b[^[\n]*)\[(.*)\]/gm,
      (_line, start: string, list: string) => `${start}[${valuesOf(list, count).join(', ')}]`,
    );
}
