/*
 * Draws a list of entries into the given layer, in place of any menu already there, and hands the
 * index of a clicked one to `choose`. A passing menu is a modal dialog that goes away on a choice,
 * a click beside the list or Escape; one that stays is a plain `div` that fills its place and
 * ignores all three. Both share the same lines and arrow keys.
 */
import type { MenuEntry } from '../messages.ts';

/**
 * Shows a menu and reports the chosen entry's place in the list. Unless it stays, it closes itself. Brought to the page
 * as source text.
 */
export function showMenu(
  layer: ShadowRoot | HTMLElement,
  entries: MenuEntry[],
  choose: (entry: number) => void,
  stays = false,
): void {
  // Takes null, since the layer often holds no menu yet.
  const remove = (menu: Element | null) => {
    // The focus goes back, so that an entry such as "Copy" finds what it is meant for.
    if (menu instanceof HTMLDialogElement) menu.close();
    menu?.remove();
  };
  remove(layer.querySelector('.menu'));
  const menu = document.createElement(stays ? 'div' : 'dialog');
  menu.className = 'menu';
  menu.setAttribute('role', 'menu');
  const style = document.createElement('style');
  style.textContent = `
    .menu { position: fixed; inset: 0; width: auto; height: auto; max-width: none; max-height: none; margin: 0; padding: 0;
      border: 0; background: none; font: 13px/20px 'Inter Variable', var(--script-fonts, system-ui), sans-serif; }
    .menu > div { position: absolute; top: 8px; left: 8px; min-width: 220px; max-height: calc(100vh - 16px); overflow: auto;
      box-sizing: border-box; padding: 4px; border-radius: 8px; box-shadow: 0 8px 24px rgb(0 0 0 / 0.3);
      background: rgb(var(--popover, 46 46 50)); color: rgb(var(--foreground, 244 244 245));
      border: 1px solid rgb(var(--border, 58 58 64)); }
    .menu.stays > div { inset: 0; max-height: none; border: 0; border-radius: 0; }
    .menu button { display: block; width: 100%; padding: 4px 10px; border: 0; border-radius: 5px; background: none;
      color: inherit; font: inherit; text-align: left; }
    .menu button:enabled:is(:hover, :focus) { background: rgb(var(--accent, 58 58 64)); outline: none; }
    .menu button:disabled, .menu p { color: rgb(var(--muted-foreground, 161 161 170)); }
    .menu img { width: 20px; height: 20px; margin-right: 8px; vertical-align: middle; }
    .menu p { margin: 0; padding: 6px 10px 2px; font-size: 12px; }
    .menu hr { margin: 4px 6px; border: 0; border-top: 1px solid rgb(var(--rule, 51 51 56)); }`;
  if (stays) menu.classList.add('stays');
  const list = document.createElement('div');
  const close = () => {
    if (!stays) remove(menu);
  };
  // The index counts rules and headings too: in "Open", rule, "Quit", the last one reports 2.
  entries.forEach((entry, index) => {
    if (!entry.label) return list.append(document.createElement('hr'));
    const line = document.createElement(entry.heading ? 'p' : 'button');
    line.textContent = entry.label;
    // Has to follow `textContent`, which would wipe the picture out.
    if (entry.picture) line.prepend(Object.assign(new Image(), { src: entry.picture }));
    if (line instanceof HTMLButtonElement) {
      line.setAttribute('role', 'menuitem');
      // Only an explicit `false` disables; an entry that says nothing is enabled.
      line.disabled = entry.enabled === false;
      line.addEventListener('click', () => {
        // Closes first, so the focus is back in its old place by the time the choice is reported.
        close();
        choose(index);
      });
    }
    list.append(line);
  });
  // The menu itself covers the whole window, so a click beside the list has it as its target.
  menu.addEventListener('click', event => event.target === menu && close());
  menu.addEventListener('cancel', close);
  menu.addEventListener('keydown', event => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const buttons = [...list.querySelectorAll<HTMLButtonElement>('button:enabled')];
    const focused = buttons.findIndex(button => button.matches(':focus'));
    // Wraps around at both ends. With three buttons, Down on the last gives 3 % 3 = 0, the first;
    // Up on the first gives -1, which `at` reads as the last. With no enabled button `at` finds
    // nothing and the focus stays.
    buttons.at((focused + step) % buttons.length)?.focus();
  });
  menu.append(style, list);
  layer.append(menu);
  // Keeps the focus here, whatever the page's own menus and dialogs want with it.
  if (menu instanceof HTMLDialogElement) menu.showModal();
  list.querySelector<HTMLButtonElement>('button:enabled')?.focus();
}
