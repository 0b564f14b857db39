/** What its title tells in full: the amount behind "$40.49K", or an identifier that is drawn in two parts. */
function inFull({ title, textContent, childElementCount }: HTMLElement): string | undefined {
  if (textContent === title && childElementCount > 1) return title;
  return /^\D{0,8}[\d.]+[KMB](?: [A-Z]+)?$/.test(textContent) ? /[^ ]*\d(?: [A-Z]+)?$/.exec(title)?.[0] : undefined;
}

/** What is selected, with short texts in full; undefined where there are none. */
function copyInFull(range: Range): HTMLElement | undefined {
  const { commonAncestorContainer: inside } = range;
  const around = inside instanceof Element ? inside : inside.parentElement;
  const copy = document.createElement('div');
  // An amount needs its title, and rows their table.
  const parent = copy.appendChild((around?.closest('[title], td, table') ?? copy).cloneNode());
  parent.appendChild(range.cloneContents());
  const short = [...copy.querySelectorAll<HTMLElement>('[title]:not(:has([title]))')].filter(inFull);
  for (const element of short) element.textContent = inFull(element)!;
  copy.style.cssText = 'position: fixed; left: -9999px; background: white';
  return short.length > 0 ? copy : undefined;
}

/** Short amounts are copied as the exact ones that their titles tell, and nothing in the colours of the dark theme. */
export function copySelection(): void {
  document.addEventListener('copy', () => {
    const selection = getSelection();
    if (!selection?.rangeCount) return;
    const range = selection.getRangeAt(0);
    const copy = copyInFull(range);
    if (copy) selection.selectAllChildren(document.body.appendChild(copy));
    document.documentElement.dataset['copying'] = '';
    // The browser copies what is selected once this event is over.
    setTimeout(() => {
      delete document.documentElement.dataset['copying'];
      if (!copy) return;
      copy.remove();
      selection.removeAllRanges();
      selection.addRange(range);
    });
  });
}
