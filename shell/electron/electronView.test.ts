/*
 * Checks how a view weighs a page's wishes against what the user did: links that lead outside,
 * keys, and downloads. Electron is replaced by bare event emitters, and the tests play the
 * platform by emitting its events on the contents or their session.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { ElectronView } from './electronView.ts';

// Vitest moves this call above the imports, so the factory has to import an emitter for itself.
vi.mock('electron', async () => {
  const { EventEmitter: Emitter } = await import('node:events');
  class Session extends Emitter {
    /**
     * Keeps the handler set last, so a test can ask for a permission as the platform would.
     */
    asks: (...request: unknown[]) => void = () => {};
    setPermissionRequestHandler(handler: Session['asks']) {
      this.asks = handler;
    }
    setPermissionCheckHandler() {}
  }
  // All views of one storage have one session.
  const session = new Session();
  class WebContents extends Emitter {
    session = session;
    setZoomMode() {}
    reload = vi.fn();
    setWindowOpenHandler() {}
  }
  class WebContentsView {
    webContents = new WebContents();
    setBackgroundColor() {}
  }
  return { WebContentsView, Menu: {} };
});

/**
 * `click` emits the input event that the view counts as a user's touch.
 */
function open() {
  const view = new ElectronView({ storage: 'views', background: '#ffffff' });
  const contents = view.native.webContents as unknown as EventEmitter & {
    session: EventEmitter & { asks: (...request: unknown[]) => void };
  };
  return { view, contents, click: () => contents.emit('input-event', {}, { type: 'mouseDown' }) };
}

test('a mail link opens after a click on its page, and only through the program', () => {
  const [one, other] = [open(), open()];
  const led: [string, boolean][] = [];
  one.view.onNewWindow((url, byUser) => led.push([url, byUser]));
  const follow = () => {
    const allowed = vi.fn();
    one.contents.session.asks(one.contents, 'openExternal', allowed, { externalURL: 'mailto:a@b.test' });
    expect(allowed).toHaveBeenCalledWith(false);
  };
  // A click in another view does not count, hence the first `false`. The view's own click serves
  // one link, so the next is `true` and the last `false` again.
  other.click();
  follow();
  one.click();
  follow();
  follow();
  expect(led.map(([, byUser]) => byUser)).toEqual([false, true, false]);
});

test('a key that loads anew or zooms means the site, and never the whole program', () => {
  const { view, contents } = open();
  const pressed: string[] = [];
  view.pressOnPage = key => pressed.push(key);
  const preventDefault = vi.fn();
  // F5 and Ctrl+R reload, which makes two; Ctrl and + is handed on; Ctrl+A is left to the page. So
  // three of four keys are prevented.
  for (const key of ['F5', 'r', '+', 'a'])
    contents.emit('before-input-event', { preventDefault }, { type: 'keyDown', key, control: key !== 'F5' });
  expect((contents as unknown as { reload: unknown }).reload).toHaveBeenCalledTimes(2);
  expect(pressed).toEqual(['+']);
  expect(preventDefault).toHaveBeenCalledTimes(3);
});

test('a page whose file was turned down asks again only after a click', () => {
  const { contents, click } = open();
  const download = () => {
    // Setting `place` stands for the user's choice in the save dialog.
    const item = Object.assign(new EventEmitter(), { place: '', getSavePath: () => item.place });
    const prevented = vi.fn();
    contents.session.emit('will-download', { preventDefault: prevented }, item, contents);
    return { item, asks: prevented.mock.calls.length === 0 };
  };
  const first = download();
  // The second is turned down because the first still waits for its answer.
  expect([first.asks, download().asks]).toEqual([true, false]);
  first.item.place = '/home/ann/bill.csv';
  const second = download();
  expect(second.asks).toBe(true);
  second.item.emit('done', {}, 'cancelled');
  expect(download().asks).toBe(false);
  click();
  expect(download().asks).toBe(true);
});
