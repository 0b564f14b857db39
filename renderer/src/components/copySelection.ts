const SHORT = /^[≈\s]*-?\D{0,4}[\d,.]+[KMB]\b/;
const EXACT = /-?[^\s\d·]{0,3}\d[\d,]*\.\d{2}(?: [A-Z]+)?$/;

/** The exact amount behind a short one, which an element tells in its title. */
export function exactAmount(element: Element): string | undefined {
  const title = element.getAttribute('title');
  return title && SHORT.test(element.textContent.trim()) ? EXACT.exec(title)?.[0] : undefined;
}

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
    const inside = range.commonAncestorContainer;
    const around = inside instanceof Element ? inside : inside.parentElement;
    const titled = around?.closest('[title]');
    const rows = around ? rowsIn(around, range) : [];
    const text = (titled && exactAmount(titled)) || (rows.length ? tabbed(rows) : textWithExactAmounts(range));
    if (!text) return;
    event.clipboardData.setData('text/plain', text);
    if (rows.length) event.clipboardData.setData('text/html', asTable(rows));
    event.preventDefault();
  });
}

const tabbed = (rows: string[][]) => rows.map(cells => cells.join('\t')).join('\n');

function asTable(rows: string[][]): string {
  const table = document.createElement('table');
  for (const cells of rows) {
    const row = table.insertRow();
    for (const cell of cells) row.insertCell().textContent = cell;
  }
  return table.outerHTML;
}

/** The selected cells, if the selection lies in one table, or begins or ends in the only one that it touches. */
function rowsIn(around: Element, range: Range): string[][] {
  if (around.closest('td, th')) return [];
  const own = around.closest('table');
  const touched = [...around.querySelectorAll('table')].filter(each => range.intersectsNode(each));
  const table = own ?? (touched.length === 1 ? touched[0] : undefined);
  if (!table || !(own || table.contains(range.startContainer) || table.contains(range.endContainer))) return [];
  const rows = [...table.rows]
    // What unfolds below a row isn't one.
    .filter(({ cells }) => cells.length > 1)
    .map(({ cells }) => [...cells].map(cell => holdsText(range, cell) && cell))
    .filter(cells => cells.some(Boolean));
  const texts = textsOf(rows);
  // Columns of buttons alone have nothing to take along.
  return texts.map(cells => cells.filter((_, at) => texts.some(each => each[at])));
}

function holdsText(range: Range, cell: Element): boolean {
  if (!range.intersectsNode(cell)) return false;
  const part = document.createRange();
  part.selectNodeContents(cell);
  if (part.comparePoint(range.startContainer, range.startOffset) === 0) {
    part.setStart(range.startContainer, range.startOffset);
  }
  if (part.comparePoint(range.endContainer, range.endOffset) === 0) part.setEnd(range.endContainer, range.endOffset);
  return part.toString().trim() !== '';
}

/** A cell that isn't selected, in the first or last row, is empty: so the columns keep their place. */
function textsOf(rows: (Element | false)[][]): string[][] {
  const page = document.createElement('div');
  const copies = rows.map(cells =>
    cells.map(cell => {
      const copy = page.appendChild(document.createElement('div'));
      if (cell) copy.append(...cell.cloneNode(true).childNodes);
      for (const mark of copy.querySelectorAll('[aria-hidden=true], [data-mark]')) mark.remove();
      for (const element of copy.querySelectorAll<HTMLElement>('[title]')) {
        const whole = exactAmount(element) ?? (isTitleItself(element) && element.title);
        if (whole) element.textContent = whole;
      }
      return copy;
    }),
  );
  // Only what is laid out tells the lines of a cell apart.
  page.style.cssText = 'position: fixed; left: -9999px';
  document.body.append(page);
  const texts = copies.map(cells => cells.map(copy => copy.innerText.replaceAll(/\s+/g, ' ').trim()));
  page.remove();
  return texts;
}

/** An identifier is drawn in two parts. */
const isTitleItself = ({ title, textContent }: HTMLElement) =>
  title.replaceAll(/\s/g, '') === textContent.replaceAll(/\s/g, '');

function textWithExactAmounts(range: Range): string | undefined {
  const copy = document.createElement('div');
  copy.append(range.cloneContents());
  let found = false;
  for (const element of copy.querySelectorAll('[title]')) {
    const exact = exactAmount(element);
    if (!exact) continue;
    found = true;
    element.textContent = exact;
  }
  if (!found) return undefined;
  // Only what is laid out tells cells and lines apart.
  copy.style.cssText = 'position: fixed; left: -9999px';
  document.body.append(copy);
  const text = copy.innerText;
  copy.remove();
  return text;
}
