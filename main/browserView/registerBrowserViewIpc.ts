// Web pages inside the main window: native views laid over the places that the page keeps free for them.
import { browserView, type ViewBounds } from '#bridge/browserView.ts';
import type { Rect, ShellView, ShellWindow } from '#shell/index.ts';
import { desktop } from '../desktop.ts';
import { handle, pushTo } from '../handle.ts';
import { toDataUri } from './toDataUri.ts';

interface View {
  native: ShellView;
  visible: boolean;
  favicon?: string;
}

/** The page's rectangle in whole pixels: its edges are rounded, so that neighbours neither overlap nor gape. */
export function toWindowBounds({ x, y, width, height }: ViewBounds): Rect {
  const left = Math.round(x);
  const top = Math.round(y);
  return { x: left, y: top, width: Math.round(x + width) - left, height: Math.round(y + height) - top };
}

/** The page stores the addresses of its tabs, and shows them: a password that was typed into one is for the site alone. */
function withoutLogin(address: string): string {
  const url = URL.parse(address);
  if (!url?.username && !url?.password) return address;
  url.username = '';
  url.password = '';
  return url.href;
}

let window: ShellWindow | undefined;
const views = new Map<string, View>();
// Both are kept for views that don't exist yet.
const desiredBounds = new Map<string, ViewBounds>();
const zoomFactors = new Map<string, number>();

/** The window that carries the views. They end with its page: a page that loads anew knows none of them. */
export function setBrowserViewWindow(created: ShellWindow): void {
  forgetViews();
  window = created;
  created.page.onLoading(() => {
    if (window === created) forgetViews();
  });
  created.onClosed(() => {
    if (window !== created) return;
    forgetViews();
    window = undefined;
  });
}

function forgetViews(): void {
  for (const id of views.keys()) destroyView(id);
  desiredBounds.clear();
  zoomFactors.clear();
}

function pushState(id: string, { native, favicon }: View): void {
  if (!window || window.isDestroyed() || native.isDestroyed()) return;
  const state = native.state();
  pushTo(window.page, browserView.onState, { tabId: id, ...state, url: withoutLogin(state.url), favicon });
}

function applyBounds(id: string, { native, visible }: View): void {
  const bounds = desiredBounds.get(id);
  if (bounds && visible) native.setBounds(toWindowBounds(bounds));
}

function applyZoom(id: string, { native }: View): void {
  if (!native.isDestroyed()) native.setZoom(zoomFactors.get(id) ?? 1);
}

function setViewVisible(id: string, view: View, visible: boolean): void {
  view.visible = visible;
  applyBounds(id, view);
  view.native.setVisible(visible);
}

let isOpening = false;

/** Hands an address to the user's own program, one at a time: a page could ask for hundreds. */
function openOutside(url: string): void {
  if (isOpening) return;
  isOpening = true;
  desktop()
    .openUrl(url)
    .catch((error: unknown) => console.warn('[browser] An address was not opened:', error))
    .finally(() => (isOpening = false));
}

function createView(id: string): View {
  const native = desktop().createView({ storage: 'persist:embedded-browser', background: '#ffffff' });
  const view: View = { native, visible: false };
  native.onChange(documentChanged => {
    pushState(id, view);
    if (documentChanged) view.favicon = undefined;
  });
  // A new document starts unscaled.
  native.onLoaded(() => applyZoom(id, view));
  native.onIcon(url => {
    void toDataUri(url).then(favicon => {
      if (!favicon) return;
      view.favicon = favicon;
      pushState(id, view);
    });
  });
  native.onNewWindow((url, byUser) => {
    if (/^https?:/i.test(url)) native.load(url);
    else if (byUser) openOutside(url);
  });
  return view;
}

function destroyView(id: string): void {
  desiredBounds.delete(id);
  zoomFactors.delete(id);
  const view = views.get(id);
  if (!view) return;
  views.delete(id);
  try {
    if (window && !window.isDestroyed()) window.removeView(view.native);
    view.native.destroy();
  } catch (error) {
    console.warn('[browser] A view did not close properly:', error);
  }
}

export function registerBrowserViewIpc(): void {
  handle(browserView, {
    attach(id, url, bounds) {
      if (!window || window.isDestroyed()) return;
      desiredBounds.set(id, bounds);
      let view = views.get(id);
      if (view) {
        window.addView(view.native);
        setViewVisible(id, view, true);
      } else {
        view = createView(id);
        views.set(id, view);
        window.addView(view.native);
        setViewVisible(id, view, true);
        view.native.load(url);
      }
      pushState(id, view);
    },
    setBounds(id, bounds) {
      desiredBounds.set(id, bounds);
      const view = views.get(id);
      if (view) applyBounds(id, view);
    },
    setVisible(id, visible) {
      const view = views.get(id);
      if (view) setViewVisible(id, view, visible);
    },
    navigate(id, action) {
      const native = views.get(id)?.native;
      if (!native) return;
      if (action.type === 'url' && /^mailto:/i.test(action.url)) openOutside(action.url);
      else if (action.type === 'url') native.load(action.url);
      else if (action.type === 'reload') native.reload();
      else if (action.type === 'back' && native.state().canGoBack) native.back();
      else if (action.type === 'forward' && native.state().canGoForward) native.forward();
    },
    destroy: destroyView,
    setZoom(id, factor) {
      zoomFactors.set(id, factor);
      const view = views.get(id);
      if (view) applyZoom(id, view);
    },
  });
}
