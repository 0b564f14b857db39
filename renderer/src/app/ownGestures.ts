const TEXT_FIELD = 'input, textarea, [contenteditable]:not([contenteditable="false"])';

/** The browser that draws the page has a menu and a search bar of its own: they belong to text fields, not to Tesvo. */
export function keepOwnGestures(): void {
  document.addEventListener('contextmenu', event => {
    if (!(event.target as Element).closest?.(TEXT_FIELD)) event.preventDefault();
  });
  document.addEventListener('keydown', event => {
    const finds = (event.ctrlKey || event.metaKey) && !event.altKey && event.key.toLowerCase() === 'f';
    if (finds || event.key === 'F3') event.preventDefault();
  });
}
