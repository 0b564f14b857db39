import { createServer, type ServerResponse } from 'node:http';
import { setImmediate as tick } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { browserView } from '#bridge/browserView.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { registerBrowserViewIpc, setBrowserViewWindow } from './registerBrowserViewIpc.ts';
import { toDataUri } from './toDataUri.ts';

const bounds = { x: 180.4, y: 40.5, width: 900.3, height: 600 };

function start() {
  const shell = startFakeShell();
  registerBrowserViewIpc();
  setBrowserViewWindow(shell.page.window);
  const states = () => shell.page.pushed(browserView.onState);
  return { shell, states, window: shell.page.window };
}

test('a view keeps its page while it is hidden and comes back on top', () => {
  const { shell, states, window } = start();
  shell.tell(browserView.setZoom, 'a', 1.5);
  shell.tell(browserView.attach, 'a', 'https://one.test', bounds);
  shell.tell(browserView.attach, 'b', 'https://two.test', bounds);
  const [a, b] = shell.views;
  expect([a!.bounds, a!.zoom]).toEqual([{ x: 180, y: 41, width: 901, height: 600 }, 1.5]);

  shell.tell(browserView.setVisible, 'a', false);
  shell.tell(browserView.setBounds, 'a', { ...bounds, x: 0 });
  expect([a!.visible, a!.bounds!.x]).toEqual([false, 180]);
  shell.tell(browserView.attach, 'a', 'https://other.test', { ...bounds, x: 0 });
  expect(a!.did).toEqual(['load https://one.test']);
  expect([a!.visible, a!.bounds!.x, window.views]).toEqual([true, 0, [b, a]]);
  expect(states().at(-1)).toMatchObject({ tabId: 'a', url: 'https://one.test' });
});

test('history moves only where there is some; new windows open in place, other addresses outside', async () => {
  const { shell } = start();
  shell.tell(browserView.attach, 'a', 'https://one.test', bounds);
  const view = shell.views[0]!;
  shell.tell(browserView.navigate, 'a', { type: 'back' });
  view.current.canGoBack = true;
  shell.tell(browserView.navigate, 'a', { type: 'back' });
  view.newWindow.emit('HTTPS://two.test', false);
  view.newWindow.emit('mailto:nobody@asked.test', false);
  view.newWindow.emit('mailto:a@b.test', true);
  view.newWindow.emit('mailto:one@too.many', true);
  expect(view.did).toEqual(['load https://one.test', 'back', 'load HTTPS://two.test']);
  expect(shell.opened).toEqual(['mailto:a@b.test']);
  await tick();
  shell.tell(browserView.navigate, 'a', { type: 'url', url: 'mailto:typed@b.test' });
  expect([view.did.length, shell.opened.at(-1)]).toEqual([3, 'mailto:typed@b.test']);
});

test('a title that would fill the page’s storage is cut', () => {
  const { shell, states } = start();
  shell.tell(browserView.attach, 'a', 'https://one.test', bounds);
  shell.views[0]!.current.title = '😀'.repeat(100_000);
  shell.views[0]!.changed.emit(false);
  expect(states().at(-1)!.title).toBe(`${'😀'.repeat(150)}…`);
});

test('a password in an address reaches its site and nobody else', () => {
  const { shell, states } = start();
  shell.tell(browserView.attach, 'a', 'https://ann:secret@wiki.test/a?b', bounds);
  expect(shell.views[0]!.did).toEqual(['load https://ann:secret@wiki.test/a?b']);
  expect(states().at(-1)!.url).toBe('https://wiki.test/a?b');
});

test('views end with the page that placed them, and with their window', () => {
  const { shell, states, window } = start();
  shell.tell(browserView.attach, 'a', 'https://one.test', bounds);
  window.page.reload();
  expect([shell.views[0]!.isDestroyed(), window.views]).toEqual([true, []]);
  shell.tell(browserView.attach, 'a', 'https://one.test', bounds);
  shell.tell(browserView.destroy, 'a');
  shell.tell(browserView.destroy, 'a');
  expect(shell.views[1]!.isDestroyed()).toBe(true);
  const before = states().length;
  shell.views[1]!.changed.emit(false);
  window.destroy();
  expect(states()).toHaveLength(before);
});

test('a site’s icon comes as data, unless it is too big or belongs to an earlier page', async () => {
  const slow = Promise.withResolvers<ServerResponse>();
  const asked: string[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url!);
    if (request.url === '/big') response.end(Buffer.alloc(600 * 1024));
    else if (request.url === '/slow') slow.resolve(response);
    else if (request.url === '/away') response.writeHead(302, { location: `http://localhost:${port}/router` }).end();
    else response.end(request.url);
  });
  const port = await listen(server);
  const base = `http://127.0.0.1:${port}`;
  onTestFinished(() => void server.close());
  const { shell, states } = start();
  shell.tell(browserView.attach, 'a', base, bounds);
  const view = shell.views[0]!;
  view.icon.emit(`${base}/big`);
  view.icon.emit(`${base}/slow`);
  view.changed.emit(true);
  const shows = async (path: string) => {
    const favicon = `data:image/x-icon;base64,${btoa(path)}`;
    view.icon.emit(base + path);
    await shell.page.waitForPush(browserView.onState, state => state.favicon === favicon);
    return favicon;
  };
  const first = await shows('/small');
  const late = await slow.promise;
  await new Promise<void>(sent => late.end('late', sent));
  const next = await shows('/next');
  // Neither another name of this machine nor a page from elsewhere gets at its services.
  expect(await toDataUri(`${base}/away`, base)).toBeUndefined();
  for (const host of ['127.0.0.1', 'localhost', '[::ffff:127.0.0.1]']) {
    expect(await toDataUri(`http://${host}:${port}/router`, 'https://one.test')).toBeUndefined();
  }
  expect(asked).not.toContain('/router');
  expect(new Set(states().map(state => state.favicon))).toEqual(new Set([undefined, first, next]));
});
