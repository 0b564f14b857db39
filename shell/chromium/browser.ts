import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import type { Rect } from '../index.ts';
import type { DevToolsSession } from './devtools.ts';
import { launchBrowser, type BrowserProcess } from './launchBrowser.ts';

export interface BrowserPage {
  session: DevToolsSession;
  /** The conversation with the browser as a whole. */
  browser: DevToolsSession;
  targetId: string;
  windowId: number;
  gone: Promise<void>;
  /** The page has a document, be it the blank one that it starts with. Led elsewhere before that, it may lose both. */
  hasDocument: Promise<void>;
}

/** On Linux a new window has the colour of the desktop's theme until the browser draws it: no white flash. */
const DARK_WINDOWS = { GTK_THEME: 'Adwaita:dark' };

export interface PageOptions {
  /** Without a place, the window manager finds one. */
  bounds: Omit<Rect, 'x' | 'y'> & Partial<Rect>;
  background: string;
}

interface Attached {
  sessionId: string;
  targetInfo: { type: string; targetId: string; url: string };
}

interface Running {
  process: BrowserProcess;
  pages: Set<BrowserPage>;
  /** Takes the next new page; one that nobody waits for was opened by the user or a page, and is closed. */
  awaited?: (page: Attached) => void;
}

/** Opens pages in windows without tabs and address bar. The browser runs while it has a page. */
export class Browser {
  readonly #folder: string;
  readonly #args: string[];
  #running: Running | undefined;
  readonly #inOrder = oneAfterAnother();
  #first: Promise<BrowserPage> | undefined;

  constructor(folder: string, args: string[]) {
    this.#folder = folder;
    this.#args = args;
  }

  /** Starts the browser before it is known what its first page will be. `openPage` then hands that one out. */
  start(options: PageOptions): void {
    this.#first = this.openPage(options);
    this.#first.catch(() => {});
  }

  /** One page at a time, so that each new one is known for what it is. */
  openPage(options: PageOptions): Promise<BrowserPage> {
    const first = this.#first;
    this.#first = undefined;
    return this.#inOrder(async () => (first ? adapt(await first, options) : this.#open(options)));
  }

  /** Closes the page once no new one needs it to be opened from. */
  closePage({ browser, targetId }: BrowserPage): Promise<void> {
    return this.#inOrder(() => browser.tell('Target.closeTarget', { targetId }));
  }

  async close(): Promise<void> {
    await this.#running?.process.close();
  }

  async #open(options: PageOptions): Promise<BrowserPage> {
    // A browser without a page is about to end.
    if (this.#running?.pages.size === 0) await this.#running.process.close();
    const running = this.#running ?? this.#start(options);
    const { devtools, exited } = running.process;
    const attached = new Promise<Attached>((resolve, reject) => {
      running.awaited = resolve;
      void exited.then(() => reject(new Error('The browser ended before it showed a window')));
    });
    attached.catch(() => {});
    const [opener] = running.pages;
    if (opener) {
      await opener.hasDocument;
      await openFrom(opener, options);
    } else {
      await devtools.root.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }],
      });
    }
    const { sessionId, targetInfo } = await attached;
    const session = devtools.session(sessionId);
    const gone = Promise.race([exited, new Promise<void>(resolve => session.on('detached', () => resolve()))]);
    const start = opener ? undefined : firstDocument(session);
    session.tell('Runtime.runIfWaitingForDebugger');
    const { windowId } = await devtools.root.send<{ windowId: number }>('Browser.getWindowForTarget', {
      targetId: targetInfo.targetId,
    });
    const page: BrowserPage = {
      session,
      browser: devtools.root,
      targetId: targetInfo.targetId,
      windowId,
      gone,
      hasDocument: Promise.race([start, gone]),
    };
    running.pages.add(page);
    void page.gone.then(() => running.pages.delete(page));
    // A window opened from another one takes that one's size.
    if (opener) await adapt(page, options);
    else setBackground(page, options.background);
    return page;
  }

  #start({ bounds, background }: PageOptions): Running {
    const blank = `data:text/html,<body style="background:${encodeURIComponent(background)}">`;
    const place = bounds.x === undefined ? [] : [`--window-position=${bounds.x},${bounds.y}`];
    const size = `--window-size=${bounds.width},${bounds.height}`;
    const process = launchBrowser(this.#folder, [`--app=${blank}`, size, ...place, ...this.#args], DARK_WINDOWS);
    const running: Running = { process, pages: new Set() };
    this.#running = running;
    void process.exited.then(() => {
      if (this.#running === running) this.#running = undefined;
    });
    const { root } = process.devtools;
    root.on('Target.attachedToTarget', (attached: Attached) => {
      const { awaited } = running;
      if (attached.targetInfo.url.startsWith('devtools://')) {
        process.devtools.session(attached.sessionId).tell('Runtime.runIfWaitingForDebugger');
        root.tell('Target.detachFromTarget', { sessionId: attached.sessionId });
      } else if (awaited) {
        running.awaited = undefined;
        awaited(attached);
      } else root.tell('Target.closeTarget', { targetId: attached.targetInfo.targetId });
    });
    return running;
  }
}

async function adapt(page: BrowserPage, { bounds, background }: PageOptions): Promise<BrowserPage> {
  const { x: left, y: top, width, height } = bounds;
  setBackground(page, background);
  await page.browser.send('Browser.setWindowBounds', {
    windowId: page.windowId,
    bounds: { left, top, width, height },
  });
  return page;
}

/** Takes "#rrggbb". */
function setBackground({ session }: BrowserPage, background: string): void {
  const [r, g, b] = [1, 3, 5].map(at => Number.parseInt(background.slice(at, at + 2), 16));
  session.tell('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } });
}

/** Only a page can open a window without tabs in a browser that runs already. */
async function openFrom({ session, targetId }: BrowserPage, { bounds }: PageOptions): Promise<void> {
  const { executionContextId: contextId } = await session.send<{ executionContextId: number }>(
    'Page.createIsolatedWorld',
    { frameId: targetId, worldName: 'tesvoOpener' },
  );
  const place = bounds.x === undefined ? '' : `,left=${bounds.x},top=${bounds.y}`;
  const features = `popup,noopener,width=${bounds.width},height=${bounds.height}${place}`;
  await session.evaluate(`open('about:blank', '', '${features}')`, { contextId, userGesture: true });
}

/** Waits for the browser's own first document. */
function firstDocument(session: DevToolsSession): Promise<void> {
  return new Promise(resolve => {
    session.on('Page.frameNavigated', () => resolve());
    session.tell('Page.enable');
    // It may have come before anyone listened.
    session.send<{ frameTree: { frame: { url: string } } }>('Page.getFrameTree').then(
      ({ frameTree }) => frameTree.frame.url.startsWith('data:') && resolve(),
      () => {},
    );
  });
}
