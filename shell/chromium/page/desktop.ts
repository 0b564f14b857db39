import type { Rect } from '#shell/index.ts';
import type { DesktopCalls, FromDesktop } from '../messages.ts';
import type { showFileDialog } from './fileDialog.ts';
import type { showMenu } from './menu.ts';
import type { createSurface, Surface } from './surface.ts';

export interface DesktopParts {
  showMenu: typeof showMenu;
  showFileDialog: typeof showFileDialog;
  createSurface: typeof createSurface;
}

/**
 * Runs beside the page in a world of its own that the page's code can't reach, and does there what a desktop does for a
 * window without a frame: moving and resizing, shortcuts, links that want a new window, and whatever lies over the page.
 * It is brought there as source text, so it uses nothing from outside itself.
 */
export function installDesktop(binding: string, keysOfHost: string[], parts: DesktopParts): void {
  // The blank document that a window begins with is nobody's page.
  if (window.top !== window || !location.host) return;
  const tell = (globalThis as unknown as Record<string, (text: string) => void>)[binding];
  const send = (message: FromDesktop) => tell(JSON.stringify(message));
  let keys = keysOfHost;

  // Makes the browser ask before the window closes; the host decides.
  addEventListener('beforeunload', event => event.preventDefault());

  const report = () => send({ kind: 'window', focused: document.hasFocus() });
  for (const name of ['resize', 'focus', 'blur']) addEventListener(name, report);
  document.addEventListener('visibilitychange', report);

  // What a browser's window has and a program's hasn't: new windows, pages of its own, a zoom of its own.
  const zoomKeys = new Set(['+', '-', '=', '0']);
  const browserKeys = new Set(['n', 't', 's', 'u', 'h', 'j', 'o', 'd', 'p', ...zoomKeys]);
  const surfaces = new Map<number, Surface>();
  const focusedSurface = () => surfaces.values().find(surface => surface.hasFocus());
  const takeKeyUp = (event: KeyboardEvent) => {
    const surface = focusedSurface();
    if (!surface) return;
    event.stopImmediatePropagation();
    surface.key(event);
  };
  addEventListener('keyup', takeKeyUp, true);
  addEventListener(
    'keydown',
    event => {
      if (!event.isTrusted) return;
      const key = event.key.toLowerCase();
      const command = event.ctrlKey || event.metaKey;
      if (keys.includes(event.key)) {
        event.preventDefault();
        event.stopImmediatePropagation();
        send({ kind: 'key', key: event.key });
      } else if (event.key === 'Escape' && layer?.querySelector('dialog')) {
        // Otherwise the page would close a dialog of its own, too, with all that was typed there.
        event.preventDefault();
        event.stopImmediatePropagation();
        [...layer.querySelectorAll('dialog')].at(-1)!.dispatchEvent(new Event('cancel'));
      } else if (event.key === 'F10' && !event.shiftKey) {
        event.preventDefault();
        send({ kind: 'menu' });
      } else if (focusedSurface() && !(command && !event.altKey && zoomKeys.has(key))) {
        // Typed into a view, not for the page, which only zooms it.
        event.stopImmediatePropagation();
        focusedSurface()!.key(event);
      } else if (key === 'f5' || (command && key === 'r')) {
        event.preventDefault();
        send({ kind: 'reload', force: event.shiftKey });
      } else if (command && !event.altKey && browserKeys.has(key)) event.preventDefault();
    },
    true,
  );
  addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false });

  const followLink = (event: MouseEvent) => {
    const link = event.composedPath().find(node => node instanceof HTMLAnchorElement);
    if (!link?.href || link.hasAttribute('download') || event.defaultPrevented) return;
    const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!wantsWindow && ['', '_self', '_top', '_parent'].includes(link.target)) return;
    event.preventDefault();
    send({ kind: 'open', url: link.href });
  };
  addEventListener('click', followLink);
  addEventListener('auxclick', event => event.button === 1 && followLink(event));

  /** Sends the bounds that a movement leads to, at most once a frame. */
  const follow = (start: PointerEvent, change: (bounds: Rect, x: number, y: number) => Rect) => {
    const from = { x: screenX, y: screenY, width: outerWidth, height: outerHeight };
    const target = start.target as Element;
    let next: Rect | undefined;
    const move = (event: PointerEvent) => {
      if (!next) {
        requestAnimationFrame(() => {
          if (next) send({ kind: 'bounds', bounds: next });
          next = undefined;
        });
      }
      next = change(from, event.screenX - start.screenX, event.screenY - start.screenY);
    };
    const stop = () => {
      removeEventListener('pointermove', move, true);
      removeEventListener('pointerup', stop, true);
      removeEventListener('pointercancel', stop, true);
    };
    target.setPointerCapture(start.pointerId);
    addEventListener('pointermove', move, true);
    addEventListener('pointerup', stop, true);
    addEventListener('pointercancel', stop, true);
  };
  const movesWindow = (event: Event) => {
    for (const node of event.composedPath()) {
      if (!(node instanceof Element)) continue;
      const region = getComputedStyle(node).getPropertyValue('-webkit-app-region');
      if (region === 'drag' || region === 'no-drag') return region === 'drag';
    }
    return false;
  };
  const isMaximized = () => outerWidth >= screen.availWidth && outerHeight >= screen.availHeight;
  addEventListener('pointerdown', event => {
    if (event.button !== 0 || isMaximized() || !movesWindow(event)) return;
    follow(event, (from, x, y) => ({ ...from, x: from.x + x, y: from.y + y }));
  });
  addEventListener('dblclick', event => movesWindow(event) && send({ kind: 'toggleMaximize' }));

  // Everything of the desktop's own lies in one element that the page's styles and code don't reach.
  let layer: ShadowRoot | undefined;
  const overPage = () => {
    if (layer) return layer;
    const host = document.createElement('tesvo-desktop');
    host.style.cssText = 'all: initial; position: fixed; z-index: 2147483647; top: 0; left: 0;';
    document.documentElement.append(host);
    layer = host.attachShadow({ mode: 'closed' });
    // To the page a press in a menu or dialog here would be one beside its own dialog, which closes it.
    for (const type of ['keydown', 'pointerdown', 'focusin'])
      layer.addEventListener(type, event => (event.target as Element).closest('dialog') && event.stopPropagation());
    return layer;
  };
  const addEdges = () => {
    const edges = ['n', 's', 'w', 'e', 'nw', 'ne', 'sw', 'se'];
    for (const edge of edges) {
      const handle = document.createElement('div');
      const has = (side: string) => edge.includes(side);
      const place = (near: string, far: string, one: string, other: string) =>
        has(near) ? `${one}: 0;` : has(far) ? `${other}: 0;` : `${one}: 4px; ${other}: 4px;`;
      handle.style.cssText =
        `position: fixed; cursor: ${edge}-resize; ${place('n', 's', 'top', 'bottom')} ${place('w', 'e', 'left', 'right')}` +
        `${has('n') || has('s') ? 'height: 4px;' : ''} ${has('w') || has('e') ? 'width: 4px;' : ''}`;
      handle.addEventListener('pointerdown', event => {
        event.stopPropagation();
        follow(event, (from, x, y) => ({
          x: has('w') ? from.x + x : from.x,
          y: has('n') ? from.y + y : from.y,
          width: from.width + (has('e') ? x : has('w') ? -x : 0),
          height: from.height + (has('s') ? y : has('n') ? -y : 0),
        }));
      });
      overPage().append(handle);
    }
  };
  addEventListener('load', addEdges);

  const dialogs = new Map<number, ReturnType<typeof showFileDialog>>();
  const calls: DesktopCalls = {
    setKeys: wanted => {
      keys = wanted;
    },
    menu: entries => parts.showMenu(overPage(), entries, entry => send({ kind: 'choose', entry })),
    dialog: (id, request) =>
      void dialogs.set(
        id,
        parts.showFileDialog(overPage(), request, step => send({ kind: 'dialog', id, step })),
      ),
    dialogListing: (id, listing) => dialogs.get(id)?.list(listing),
    dialogExists: (id, name) => dialogs.get(id)?.exists(name),
    closeDialog: id => {
      dialogs.get(id)?.close();
      dialogs.delete(id);
    },
    views: views => {
      for (const [id, surface] of surfaces) {
        if (views.some(view => view.id === id)) continue;
        surface.remove();
        surfaces.delete(id);
      }
      views.forEach((view, order) => {
        let surface = surfaces.get(view.id);
        if (!surface) {
          surface = parts.createSurface(overPage(), view.background, event =>
            send({ kind: 'view', id: view.id, event }),
          );
          surfaces.set(view.id, surface);
        }
        // Below the window's edges, its menus and its dialogs.
        surface.place(view.bounds, order - views.length);
      });
    },
    frame: (id, address) => surfaces.get(id)?.draw(address),
    cursor: (id, cursor) => surfaces.get(id)?.setCursor(cursor),
    copy: text => void navigator.clipboard.writeText(text),
  };
  Object.assign(globalThis, { desktop: calls });
  send({ kind: 'ready' });
}
