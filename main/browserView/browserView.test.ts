import { createServer } from 'node:http';
import { setImmediate as tick } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { browserView } from '#bridge/browserView.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { registerBrowserViewIpc, setBrowserViewWindow } from './registerBrowserViewIpc.ts';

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

test('a site’s icon comes as data, unless it is too big', async () => {
  const server = createServer((request, response) => {
    response.end(request.url === '/big' ? Buffer.alloc(600 * 1024) : request.url);
  });
  const base = `http://127.0.0.1:${await listen(server)}`;
  onTestFinished(() => void server.close());
  const { shell, states } = start();
  shell.tell(browserView.attach, 'a', base, bounds);
  shell.views[0]!.icon.emit(`${base}/big`);
  shell.views[0]!.icon.emit(`${base}/small`);
  const favicon = `data:image/x-icon;base64,${btoa('/small')}`;
  await shell.page.waitForPush(browserView.onState, state => state.favicon === favicon);
  expect(new Set(states().map(state => state.favicon))).toEqual(new Set([undefined, favicon]));
});
