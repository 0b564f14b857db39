const SHORT = /^[≈\s]*-?\D{0,4}[\d,.]+[KMB]\b/;
const EXACT = /-?[^\s\d·]{0,3}\d[\d,]*\.\d{2}(?: [A-Z]+)?$/;

/** The exact amount behind a short one, which an element tells in its title. */
export function exactAmount(element: Element): string | undefined {
  const title = element.getAttribute('title');
  return title && SHORT.test(element.textContent.trim()) ? EXACT.exec(title)?.[0] : undefined;
}

/** What is copied of a short amount, "$40.49K", is the exact one. */
export function copyExactAmounts(): void {
  document.addEventListener('copy', event => {
    const selection = getSelection();
    const field = document.activeElement?.matches('input, textarea');
    if (!event.clipboardData || !selection?.rangeCount || selection.isCollapsed || field) return;
    const range = selection.getRangeAt(0);
    const inside = range.commonAncestorContainer;
    const around = (inside instanceof Element ? inside : inside.parentElement)?.closest('[title]');
    const alone = around && exactAmount(around);
    const text = alone || textWithExactAmounts(range);
    if (!text) return;
    event.clipboardData.setData('text/plain', text);
    event.preventDefault();
  });
}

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
