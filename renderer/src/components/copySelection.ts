import { drawSelectedRows } from './table/longTables.ts';

/** With nothing but its sign before it: a title may be of an amount and its name, which stays. */
const SHORT = /^[≈\s]*-?(?:[^\s\d\p{Lo}]{1,4}\u00a0|[^\s\d\p{Lo}]{0,3})[\d,.]+[KMB]\b/u;
/** A sign of letters has a blank behind it that no line breaks at: "-CHF 12.50". Numbers of tokens have no decimals. */
const EXACT = /-?(?:[^\s\d·]{1,4}\u00a0|[^\s\d·]{0,3})\d[\d,]*(?:\.\d{2})?(?: [A-Z]+)?$/;

/** The exact amount behind a short one, which an element tells in its title. */
export function exactAmount(element: Element): string | undefined {
  const title = element.getAttribute('title');
  return title && SHORT.test(element.textContent.trim()) ? EXACT.exec(title)?.[0] : undefined;
}

const FORMULA = /^[=@]|^[+-].*(?:[a-z]\(|[|!])/i;

/**
 * A spreadsheet would carry out a name that reads like a formula, and could send its other cells away. An expected amount,
 * "≈ $540.67", would be a text that no sum counts.
 */
export function cellText(text: string): string {
  // First: behind the sign may stand a formula, too.
  const plain = text.replace(/^≈ ?(?=\D*\d)/, '');
  return FORMULA.test(plain) ? `'${plain}` : plain;
}

/** A spreadsheet would take the account 004711 for 4711. */
const CODE = /^(?:0\d+|\d{16,})$/;

/**
 * What is copied of a short amount, "$40.49K", is the exact one; and what is copied of a table has a spreadsheet's rows
 * and columns.
 */
export function copySelection(): void {
  document.addEventListener('copy', event => {
    const selection = getSelection();
    const field = document.activeElement?.matches('input, textarea');
    if (!event.clipboardData || !selection?.rangeCount || selection.isCollapsed || field) return;
    const range = selection.getRangeAt(0);
    const drawLess = drawSelectedRows(range);
    const read = copied(range, drawLess !== undefined);
    // Before anything is laid out: thousands of rows take seconds.
    drawLess?.();
    const { text, html } = read();
    if (!text) {
      letBrowserCopy();
      return;
    }
    event.clipboardData.setData('text/plain', text);
    if (html) event.clipboardData.setData('text/html', html);
    event.preventDefault();
  });
}

/** It takes the page's colours along: those of the dark theme would leave nearly white text in a mail. */
function letBrowserCopy(): void {
  const page = document.documentElement;
  page.dataset['copying'] = '';
  // The browser copies once this event is over.
  setTimeout(() => delete page.dataset['copying']);
}

type Texts = { text: string | undefined; html?: string };

/** Copies what is selected, for the function to read. Without a text the browser copies what it sees; `always` gives one. */
function copied(range: Range, always: boolean): () => Texts {
  const inside = range.commonAncestorContainer;
  const around = inside instanceof Element ? inside : inside.parentElement;
  // In an answer "1.234" means what it does in the language of the question.
  if (around?.closest('[data-as-written]')) return () => ({ text: undefined });
  const titled = around?.closest('[title]');
  const table = around && tableIn(around, range);
  const rows = table && copiedRows(table, range);
  if (rows) return rows;
  // The browser would copy the parts in which an identifier or a path is drawn as lines of their own.
  const exact = around?.closest('[data-parts]') ? range.toString().trim() : titled && exactAmount(titled);
  const { copy, isChanged } = copyOf(range);
  return () => ({ text: exact || (isChanged || always ? textOf(copy) : undefined) });
}

/** The table whose rows the selection lies in, or else the only one that it touches. A cell may hold another table. */
function tableIn(around: Element, range: Range): HTMLTableElement | undefined {
  const inside = around.closest<HTMLElement>('table, td, th');
  if (inside instanceof HTMLTableElement) return inside;
  const [first, ...others] = [...around.querySelectorAll('table')].filter(each => range.intersectsNode(each));
  // Those that unfold below its rows aren't further ones.
  return others.every(each => first!.contains(each)) ? first : undefined;
}

/** The selected rows, and what is selected before and after the table. */
function copiedRows(table: HTMLTableElement, range: Range): (() => Texts) | undefined {
  const selected = selectedRows(table, range);
  if (selected.length === 0) return undefined;
  const readCells = copiedCells(selected);
  const [before, after] = [range.cloneRange(), range.cloneRange()];
  before.setEndBefore(table);
  after.setStartAfter(table);
  const around = [before, after].map(part => copyOf(part).copy);
  return () => {
    const texts = readCells();
    // Columns of buttons alone have nothing to take along.
    const rows = texts.map(cells => cells.filter((_, at) => texts.some(each => each[at])));
    const [above, below] = around.map(copy => textOf(copy).trim());
    const text = [above, ...rows.map(cells => cells.join('\t')), below].filter(Boolean).join('\n');
    return above || below ? { text } : { text, html: asTable(rows) };
  };
}

/** A number, a percentage or money. */
const NUMBER = /^[-+]?(?:[A-Z]{0,2}\p{Sc})?(?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d+)?\s?%?$/u;
/**
 * Spreadsheets read what is pasted as their country writes it: in a German one "7.125" would be 7125, "12,345" a bit more
 * than 12, and "€482.09" a text that no sum counts.
 */
function writingOfHere(): (text: string) => string {
  const point = new Intl.NumberFormat(navigator.language, { numberingSystem: 'latn' }).format(0.5).at(-2)!;
  if (point === '.') return text => text;
  return text => (NUMBER.test(text) ? text.replaceAll(',', '').replace('.', point) : text);
}

export function asTable(rows: string[][]): string {
  const table = document.createElement('table');
  const written = writingOfHere();
  for (const cells of rows) {
    const row = table.insertRow();
    for (const text of cells) {
      const cell = row.insertCell();
      cell.textContent = written(text);
      if (!CODE.test(text)) continue;
      // The format "text", as spreadsheet programs write it themselves.
      cell.setAttribute('style', String.raw`mso-number-format:'\@'`);
      cell.setAttribute('sdnum', '1033;0;@');
    }
  }
  return table.outerHTML;
}

function selectedRows(table: HTMLTableElement, range: Range): Element[][] {
  // One for all cells: the browser keeps every range up to date with each change of the page.
  const part = document.createRange();
  const holdsText = (cell: Element) => selectedText(range, cell, part).trim() !== '';
  // What unfolds below a row isn't one.
  const rows = [...table.rows].filter(({ cells }) => cells.length > 1 && [...cells].some(holdsText));
  // Over several rows a selection begins and ends at any cell: their columns stay in place only as whole rows.
  return rows.map(({ cells }) => [...cells].filter(cell => rows.length > 1 || holdsText(cell)));
}

function selectedText(range: Range, cell: Element, part: Range): string {
  if (!range.intersectsNode(cell)) return '';
  part.selectNodeContents(cell);
  if (part.comparePoint(range.startContainer, range.startOffset) === 0) {
    part.setStart(range.startContainer, range.startOffset);
  }
  if (part.comparePoint(range.endContainer, range.endOffset) === 0) part.setEnd(range.endContainer, range.endOffset);
  return part.toString();
}

/** The texts of cells, without marks such as the change under an amount. */
function copiedCells(rows: Element[][]): () => string[][] {
  const page = document.createElement('div');
  const copies = rows.map(cells =>
    cells.map(cell => {
      const copy = page.appendChild(document.createElement('div'));
      copy.append(...cell.cloneNode(true).childNodes);
      for (const mark of copy.querySelectorAll('[aria-hidden=true], [data-mark]')) mark.remove();
      for (const number of copy.querySelectorAll('data')) number.textContent = number.value;
      for (const heading of copy.querySelectorAll('.uppercase')) heading.classList.remove('uppercase');
      for (const element of copy.querySelectorAll<HTMLElement>('[title]')) {
        const whole = exactAmount(element) ?? (isTitleItself(element) && element.title);
        if (whole) element.textContent = whole;
      }
      const amount = exactAmount(cell);
      if (amount) copy.textContent = amount;
      // A flag that stands alone says what its name does.
      const image = copy.textContent.trim() ? null : copy.querySelector('img');
      if (image?.alt) copy.textContent = image.alt;
      return copy;
    }),
  );
  return () =>
    laidOut(page, () =>
      copies.map(cells => cells.map(copy => cellText(copy.innerText.replaceAll(/\s+/g, ' ').trim()))),
    );
}

/** An identifier is drawn in two parts. */
const isTitleItself = ({ title, textContent }: HTMLElement) =>
  title.replaceAll(/\s/g, '') === textContent.replaceAll(/\s/g, '');

function copyOf(range: Range) {
  const copy = document.createElement('div');
  copy.append(range.cloneContents());
  // The figures of a chart's axes would pass for amounts.
  for (const control of copy.querySelectorAll('button, svg, [data-mark]')) control.remove();
  const inParts = copy.querySelectorAll('[data-parts]');
  for (const each of inParts) each.replaceChildren(each.textContent);
  let isChanged = inParts.length > 0;
  for (const element of copy.querySelectorAll('[title]')) {
    const exact = exactAmount(element);
    if (!exact) continue;
    isChanged = true;
    element.textContent = exact;
  }
  return { copy, isChanged };
}

const textOf = (copy: HTMLElement) => laidOut(copy, () => copy.innerText);

/** Only what is laid out tells cells and lines apart. */
function laidOut<Result>(copy: HTMLElement, read: () => Result): Result {
  copy.style.cssText = 'position: fixed; left: -9999px';
  document.body.append(copy);
  const result = read();
  copy.remove();
  return result;
}
