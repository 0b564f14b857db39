import { type Place, placeOf } from './placeOf.ts';

/**
 * Gives the keyboard its focus back where the browser takes it away, unless the user went elsewhere. A form's fields are
 * switched off while it saves: once the field can be used again, as after a refused save, it has the focus. What leaves the
 * page with the focus in it, such as a deleted row or a form that was saved, hands it on to what stands in its place.
 * Answers the way to end this.
 */
export function returnFocus(): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  let disabled: HTMLElement | undefined;
  let last: { element: HTMLElement; place: Place } | undefined;
  let isByKeyboard = false;
  window.addEventListener('keydown', () => (isByKeyboard = true), { capture: true, signal });
  const forget = () => {
    disabled = last = undefined;
    isByKeyboard = false;
  };
  window.addEventListener('pointerdown', forget, { capture: true, signal });
  const focused = ({ target }: FocusEvent) => {
    const element = target as HTMLElement;
    // A dialog that has lost the focus takes it itself, for the time being.
    if (disabled && element.contains(disabled)) return;
    disabled = undefined;
    last = { element, place: placeOf(element) };
  };
  document.addEventListener('focusin', focused, { signal });
  const left = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && target.matches(':disabled')) disabled = target;
  };
  document.addEventListener('focusout', left, { signal });
  const changes = new MutationObserver(() => {
    if (disabled?.isConnected && !disabled.matches(':disabled')) {
      const field = disabled;
      disabled = undefined;
      field.focus({ preventScroll: true });
    }
    if (!last || last.element.isConnected) return;
    const { place } = last;
    last = undefined;
    // Who works with the mouse may press the space bar to scroll, not the button that happens to be near.
    if (document.activeElement === document.body) place(isByKeyboard)?.focus({ preventScroll: true });
  });
  changes.observe(document, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  return () => {
    ended.abort();
    changes.disconnect();
  };
}
