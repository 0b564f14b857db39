// What an embedded foreign page needs because its browser has no window. Brought there as source text, each function
// uses nothing from outside itself.

/**
 * Runs in a world beside the page's own code: tells every change of the title, and shows the lists of select fields,
 * which a browser without a window can't.
 */
export function watchForeignPage(binding: string): void {
  if (window.top === window) {
    const tell = (globalThis as unknown as Record<string, (text: string) => void>)[binding];
    addEventListener('DOMContentLoaded', () => {
      tell(document.title);
      const changes = { subtree: true, childList: true, characterData: true };
      new MutationObserver(() => tell(document.title)).observe(document.head, changes);
    });
  }

  let close = () => {};
  const open = (select: HTMLSelectElement) => {
    const place = select.getBoundingClientRect();
    const host = document.createElement('div');
    const below = innerHeight - place.bottom;
    const side = below < 160 && place.top > below ? `bottom: ${innerHeight - place.top}px` : `top: ${place.bottom}px`;
    host.style.cssText = `all: initial; position: fixed; z-index: 2147483647; left: ${place.left}px; ${side};`;
    const list = document.createElement('div');
    list.style.cssText =
      `min-width: ${place.width}px; max-height: ${Math.max(below, place.top) - 8}px; overflow: auto; box-sizing: border-box;` +
      'background: #fff; color: #111; border: 1px solid #888; box-shadow: 0 4px 12px rgb(0 0 0 / 0.25);' +
      `font: ${getComputedStyle(select).font}; cursor: default; user-select: none;`;
    const lines = [...select.options].map((option, index) => {
      const line = document.createElement('div');
      line.textContent = option.label || '\u00a0';
      line.style.cssText = `padding: 2px 8px; white-space: nowrap; ${option.disabled ? 'color: #999;' : ''}`;
      line.addEventListener('mouseenter', () => mark(index));
      line.addEventListener('click', () => choose(index));
      return line;
    });
    let marked = select.selectedIndex;
    const mark = (index: number) => {
      marked = index;
      lines.forEach((line, at) => {
        line.style.background = at === index ? '#d6e4ff' : '';
      });
      lines[index]?.scrollIntoView({ block: 'nearest' });
    };
    const choose = (index: number) => {
      if (select.options[index]?.disabled) return;
      close();
      if (index === select.selectedIndex) return;
      select.selectedIndex = index;
      select.dispatchEvent(new Event('input', { bubbles: true }));
      select.dispatchEvent(new Event('change', { bubbles: true }));
    };
    const onKey = (event: KeyboardEvent) => {
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (step) mark(Math.min(lines.length - 1, Math.max(0, marked + step)));
      else if (event.key === 'Enter') choose(marked);
      else close();
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    list.append(...lines);
    host.attachShadow({ mode: 'closed' }).append(list);
    document.documentElement.append(host);
    mark(marked);
    const onScroll = (event: Event) => event.target === document && close();
    addEventListener('keydown', onKey, true);
    addEventListener('scroll', onScroll, true);
    close = () => {
      host.remove();
      removeEventListener('keydown', onKey, true);
      removeEventListener('scroll', onScroll, true);
      close = () => {};
      shown = undefined;
    };
    shown = { select, host };
  };
  let shown: { select: HTMLSelectElement; host: Element } | undefined;
  addEventListener(
    'mousedown',
    event => {
      const { target } = event;
      if (target === shown?.host) return;
      const before = shown?.select;
      close();
      if (!(target instanceof HTMLSelectElement) || target.multiple || target.size > 1 || target.disabled) return;
      event.preventDefault();
      target.focus();
      if (target !== before) open(target);
    },
    true,
  );
}

/**
 * Runs before the page's own code: tells what the page copies. Its browser has a clipboard of its own, and the user would
 * paste what they copied before.
 */
export function watchCopies(binding: string): void {
  const scope = globalThis as unknown as Record<string, (text: string) => void>;
  const tell = scope[binding]!;
  delete scope[binding];
  const tellOf = (event: ClipboardEvent) => {
    const text = event.clipboardData?.getData('text/plain') || (event.defaultPrevented ? '' : String(getSelection()));
    if (text) tell(text);
  };
  addEventListener('copy', tellOf);
  addEventListener('cut', tellOf);
  // Pages without encryption have none.
  if (!isSecureContext) return;
  const { clipboard } = navigator;
  const writeText = clipboard.writeText.bind(clipboard);
  const write = clipboard.write.bind(clipboard);
  clipboard.writeText = async text => {
    await writeText(text);
    tell(String(text));
  };
  clipboard.write = async items => {
    await write(items);
    const item = items.find(({ types }) => types.includes('text/plain'));
    if (item) tell(await (await item.getType('text/plain')).text());
  };
}

/** Runs in the page. The address of its icon: the one that it names, else the usual one. */
export function iconAddress(): string | null {
  const link = document.querySelector<HTMLLinkElement>('link[rel~="icon"]');
  if (link) return link.href;
  return /^https?:$/.test(location.protocol) ? new URL('/favicon.ico', location.href).href : null;
}

/** Runs in the page. The shape that the pointer has there. */
export function cursorAt(x: number, y: number): string {
  const element = document.elementFromPoint(x, y);
  if (!element) return 'default';
  const { cursor } = getComputedStyle(element);
  if (cursor !== 'auto') return cursor;
  if (element.matches('input, textarea, [contenteditable]')) return 'text';
  const node = document.caretPositionFromPoint(x, y)?.offsetNode;
  return node?.nodeType === Node.TEXT_NODE && node.parentElement === element ? 'text' : 'default';
}
