/** What an element scrolls with. */
export function scrollingParent(element: HTMLElement): HTMLElement {
  // The search starts above the element, and a parent counts even while its content fits.
  for (let parent = element.parentElement; parent; parent = parent.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) return parent;
  }
  return document.documentElement;
}
