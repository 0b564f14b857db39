import { chmodSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { createInterface } from 'node:readline';
import type { ChromiumShell } from './chromiumShell.ts';
import type { ChromiumWindow } from './chromiumWindow.ts';
import type { MenuLine } from './menus.ts';

/** What tools and tests ask of a running program. */
export interface ControlCalls {
  /** Runs an expression in the page, or in the embedded view of that number, and answers its awaited value. */
  evaluate(params: { expression: string; view?: number }): unknown;
  /** A PNG picture of the page in base64. */
  screenshot(): Promise<string>;
  /** A raw call of the debugging protocol on the page. */
  cdp(params: { method: string; params?: Record<string, unknown> }): unknown;
  window(): { x: number; y: number; width: number; height: number; state: string; visible: boolean } | null;
  dialogs(): { id: number; mode: string; title: string; proposed: string }[];
  tray(): { tooltip: string; menu: { label: string; enabled: boolean }[] } | null;
  /** Chooses an entry of the tray's menu, or clicks the icon. */
  clickTray(params: { label?: string }): void;
  clickMenu(params: { label: string }): void;
  views(): { id: number; url: string; title: string; loading: boolean; visible: boolean }[];
}

const entries = (lines: MenuLine[]) =>
  lines.filter(line => line.label && !line.heading).map(({ label, enabled = true }) => ({ label, enabled }));

function choose(lines: MenuLine[], label: string): void {
  const line = lines.find(one => one.label === label && one.enabled !== false && one.choose);
  if (!line) throw new Error(`There is no entry "${label}" to choose`);
  line.choose!();
}

function callsOf(shell: ChromiumShell): ControlCalls {
  const window = (): ChromiumWindow => {
    const [first] = shell.windows();
    if (!first) throw new Error('There is no window');
    return first;
  };
  const tray = () => {
    if (!shell.tray) throw new Error('There is no tray');
    return shell.tray;
  };
  return {
    evaluate: ({ expression, view }) => {
      if (view === undefined) return window().page.evaluate(expression);
      const found = window().views.find(one => one.id === view);
      if (!found) throw new Error(`There is no view ${view}`);
      return found.evaluate(expression);
    },
    screenshot: () => window().page.screenshot(),
    cdp: ({ method, params }) => window().page.command(method, params),
    window: () => {
      const [first] = shell.windows();
      if (!first) return null;
      const state = first.isMaximized()
        ? 'maximized'
        : first.isFullScreen()
          ? 'fullscreen'
          : first.isMinimized()
            ? 'minimized'
            : 'normal';
      return { ...first.getBounds(), state, visible: first.isVisible() };
    },
    dialogs: () =>
      [...shell.dialogs.open.values()].map(({ id, mode, title, proposed }) => ({ id, mode, title, proposed })),
    tray: () =>
      (shell.tray && { tooltip: shell.tray.lines[0]!.label, menu: entries(shell.tray.lines.slice(1)) }) || null,
    clickTray: ({ label }) => (label === undefined ? tray().click() : choose(tray().lines.slice(1), label)),
    clickMenu: ({ label }) => choose(shell.menu(window()), label),
    views: () => window().views.map(view => ({ id: view.id, visible: view.isVisible(), ...view.state() })),
  };
}

/** Lets tools and tests of this user steer the program: a line of JSON for each call and for each answer. */
export function listenForControl(shell: ChromiumShell, address: string): Server {
  const calls = callsOf(shell) as unknown as Record<string, (params: unknown) => unknown>;
  const server = createServer(socket => {
    // The reader of lines hears the socket's errors and repeats them; a connection that breaks also closes.
    createInterface({ input: socket })
      .on('error', () => {})
      .on('line', line => void answer(line));
    const answer = async (line: string) => {
      const { id, method, params = {} } = JSON.parse(line) as { id: number; method: string; params?: unknown };
      try {
        if (!Object.hasOwn(calls, method)) throw new Error(`There is no call "${method}"`);
        socket.write(`${JSON.stringify({ id, result: await calls[method]!(params) })}\n`);
      } catch (error) {
        socket.write(`${JSON.stringify({ id, error: error instanceof Error ? error.message : String(error) })}\n`);
      }
    };
  });
  const isFile = process.platform !== 'win32';
  // A socket of a program that ended without removing it would refuse the next one.
  if (isFile) rmSync(address, { force: true });
  const before = isFile ? process.umask(0o177) : 0;
  server.listen(address, () => {
    if (isFile) chmodSync(address, 0o600);
  });
  if (isFile) process.umask(before);
  server.on('error', error => console.error('[shell]', error));
  server.unref();
  process.once('exit', () => isFile && rmSync(address, { force: true }));
  return server;
}
