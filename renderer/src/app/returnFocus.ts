/**
 * A form's fields are switched off while it saves, and a browser takes the focus from a disabled field. Once the field
 * can be used again, as after a refused save, it has the focus back, unless the user went elsewhere.
 */
export function returnFocus(): void {
  let lost: HTMLElement | null = null;
  document.addEventListener('focusin', ({ target }) => {
    // A dialog that has lost the focus takes it itself, for the time being.
    if (!(target as Node).contains(lost)) lost = null;
  });
  document.addEventListener('pointerdown', () => (lost = null), true);
  document.addEventListener('focusout', ({ target }) => {
    if (target instanceof HTMLElement && target.matches(':disabled')) lost = target;
  });
  new MutationObserver(() => {
    if (!lost || lost.matches(':disabled')) return;
    const field = lost;
    lost = null;
    field.focus({ preventScroll: true });
  }).observe(document, { subtree: true, attributeFilter: ['disabled'] });
}
