import { FOCUSABLE } from './focusAtOnce.ts';

/**
 * Keeps the keyboard in place after a deletion: when the focused element leaves the page together with its row, the
 * same control of the row that takes its place gets the focus.
 */
export function followFocus(element: HTMLElement): void {
  const places: { parent: Element; branch: Element; at: number }[] = [];
  let branch: Element = element;
  while (branch.parentElement && !branch.parentElement.matches('main, body')) {
    const parent = branch.parentElement;
    places.push({ parent, branch, at: [...parent.children].indexOf(branch) });
    branch = parent;
  }
  const observer = new MutationObserver(() => {
    if (element.isConnected) return;
    stop();
    const place = places.find(({ parent }) => parent.isConnected);
    if (!place || document.activeElement !== document.body) return;
    const { parent, at } = place;
    const controls = (within: Element | undefined) => [...(within?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [])];
    const next = controls(parent.children[Math.min(at, parent.children.length - 1)]);
    const target = next[controls(place.branch).indexOf(element)] ?? next[0] ?? controls(parent)[0];
    target?.focus({ preventScroll: true });
  });
  const stop = () => {
    observer.disconnect();
    document.removeEventListener('focusin', stop);
  };
  observer.observe(document.body, { childList: true, subtree: true });
  document.addEventListener('focusin', stop);
}
