// What every desktop must do for the host, tried on a real window. Each shell runs the same steps.
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { JsonText, type DesktopShell, type ShellView, type ShellWindow } from './index.ts';

/**
 * What each step is given. The steps share one window and one page, so a step has to end its own
 * listeners and leave the window usable for the next.
 */
export interface ContractWindow {
  shell: DesktopShell;
  window: ShellWindow;
  /** Runs code in the page, through the bridge, and answers what it returns. */
  ask: <Value = unknown>(code: string) => Promise<Value>;
}

const PAGE = `<!doctype html><html lang="en"><title>Contract</title><body><h1>Contract</h1><script src="page.js"></script>`;
/**
 * Turns the before-close push into a way to run code in the page. The code becomes the body of an
 * async function, so it may await and must `return` its value. The answer goes back as JSON
 * through the error report, under the id it came with; of an error only the message survives.
 */
const SCRIPT = `qan.app.onBeforeClose(async ({ id, code }) => {
  let answer;
  try { answer = { id, value: await new Function('return (async () => {' + code + '})()')() }; }
  catch (error) { answer = { id, error: error.message }; }
  qan.diagnostics.reportError(JSON.stringify(answer));
});`;

/** Opens the contract's page in a new window. */
export async function openContractWindow(shell: DesktopShell): Promise<ContractWindow & { close(): Promise<void> }> {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-contract-'));
  writeFileSync(join(folder, 'index.html'), PAGE);
  writeFileSync(join(folder, 'page.js'), SCRIPT);
  const size = { width: 1100, height: 700, minWidth: 960, minHeight: 600 };
  const window = shell.createWindow({ title: 'Contract', background: '#0a0a0f', ...size });
  // Subscribed before loading, since the first paint may come while `load` is still awaited.
  const painted = new Promise<void>(resolve => window.onFirstPaint(resolve));
  await window.load(join(folder, 'index.html'), { identity: 'ann@example.com' });
  await painted;
  window.show();

  interface Answer {
    id: number;
    value?: unknown;
    error?: string;
  }
  // Resolvers by question id, so answers may come back in another order than the questions.
  const waiting = new Map<number, (answer: Answer) => void>();
  let lastId = 0;
  // The page's answers come in on the channel for renderer errors. One whose id is not waiting is
  // ignored.
  const stopListening = shell.onMessage('diagnostics:renderer-error', (_from, text) => {
    const answer = JSON.parse(text as string) as Answer;
    waiting.get(answer.id)?.(answer);
  });
  return {
    shell,
    window,
    ask: async <Value>(code: string) => {
      const id = ++lastId;
      // The resolver is stored before the question is sent, so even the quickest answer finds it.
      const answer = new Promise<Answer>(resolve => waiting.set(id, resolve));
      window.page.send('app:before-close', { id, code });
      const { value, error } = await answer;
      // Compared with undefined, so that an error with an empty message still fails. The steps see
      // a new `Error` with the page's message, not the original object.
      if (error !== undefined) throw new Error(error);
      return value as Value;
    },
    close: async () => {
      stopListening();
      // A window that is already gone would not report its closing again, and the wait would not
      // end. For a living one the listener is added before `close`, for the same reason.
      if (!window.isDestroyed()) {
        const closed = new Promise<void>(resolve => window.onClosed(resolve));
        window.close();
        await closed;
      }
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/**
 * Checks at once, then again 25 ms after each failed check, and fails with `what` once 30 seconds
 * have passed. Used where the desktop or the page follows a call only after some time.
 */
async function until(holds: () => boolean | Promise<boolean>, what: string): Promise<void> {
  for (const end = Date.now() + 30_000; !(await holds()); await delay(25)) {
    assert.ok(Date.now() < end, `Waited in vain until ${what}`);
  }
}

/**
 * The keys serve as test names, and the runners go through them in this order. That matters: the
 * step about globals, for example, has to ignore `heard` and `stopOne`, which the step before it
 * left on the window.
 */
export const contract: Record<string, (opened: ContractWindow) => Promise<void>> = {
  async 'requests are answered, fail in the handler’s own words, and may be large'({ shell, ask }) {
    // A list of 20,000 entries with a character outside ASCII, to try both the size and the
    // encoding of an ordinary answer.
    const list = Array.from({ length: 20_000 }, (_, id) => ({ id, name: `Arbeitsbereich Nr. ${id} ☁` }));
    const stop = [
      shell.onRequest('workspace:list', () => list),
      shell.onRequest('api:request', (_from, call) => new JsonText([JSON.stringify({ body: call })])),
      shell.onRequest('auth:get-token', () => Promise.reject(new Error('No workspace selected'))),
      // More than the browser takes in one message.
      shell.onRequest('workspace:get-active', () => new JsonText([Buffer.alloc(111_000_000, '☁'), 'end'])),
    ];
    assert.deepEqual(await ask('return qan.workspace.list()'), list);
    // A `JsonText` reaches the page as its pieces of text, not parsed. The call `{ path: "/v1" }`
    // was wrapped in `body` by the handler and so comes back inside one string.
    assert.deepEqual(await ask('return qan.api.request({ path: "/v1" })'), { json: ['{"body":{"path":"/v1"}}'] });
    await assert.rejects(ask('return qan.auth.getToken()'), new Error('No workspace selected'));
    // No handler is registered for this channel here, and the error has to name it.
    await assert.rejects(ask('return qan.auth.clearToken()'), /auth:clear-token/);
    const lastWords = 'return (await qan.workspace.getActive()).json.join("").slice(-5)';
    // The cloud takes three bytes in UTF-8, and 111,000,000 is a multiple of three, so the buffer
    // ends on a whole character. The last five characters of the joined text are therefore two
    // clouds and `end`; a lost or misplaced piece would show here.
    assert.equal(await ask(lastWords), '☁☁end');
    for (const end of stop) end();
  },

  async 'pushes keep their order whatever their size, answers follow them, and an ended subscription hears nothing more'({
    shell,
    window,
    ask,
  }) {
    // Kept on `window` because each `ask` runs in a function of its own, and a later one needs the
    // list and the way to end the first subscription.
    await ask(`window.heard = [];
      const stop = qan.localEngine.onStatusChanged(text => heard.push('one ' + text.length));
      qan.localEngine.onStatusChanged(text => heard.push('two ' + text.length));
      window.stopOne = stop;`);
    const push = (length: number) => window.page.send('local-engine:status-changed', 'x'.repeat(length));
    // The order must hold for a short answer as well as for one of 100,000 characters.
    for (const answer of ['', 'x'.repeat(100_000)]) {
      const stopAnswering = shell.onRequest('workspace:list', () => {
        push(5_000_000);
        push(1);
        return answer;
      });
      // Two pushes, each heard by two listeners, make four entries. They must be there when the
      // request resolves, although the first push is far larger than the answer.
      assert.equal(await ask('heard.length = 0; await qan.workspace.list(); return heard.length'), 4);
      stopAnswering();
    }
    await ask('stopOne()');
    push(2);
    // The list was last emptied in the second round, which left four entries. With the first
    // listener ended, this push adds one: five in all.
    await until(() => ask<boolean>('return heard.length === 5'), 'the last push came');
    const expected = ['one 5000000', 'two 5000000', 'one 1', 'two 1', 'two 2'];
    assert.deepEqual(await ask('return heard'), expected);
  },

  async 'the page has one global, and a document inside it has none'({ ask }) {
    // An empty frame shows which names a window has anyway; what the page has beyond them was
    // added. Left out are the names from the step before and numeric ones, since a window lists
    // its frames by index.
    const globals = await ask<string[]>(`const plain = document.createElement('iframe');
      document.body.append(plain);
      const usual = new Set(Object.getOwnPropertyNames(plain.contentWindow));
      const own = Object.getOwnPropertyNames(window).filter(name => !usual.has(name));
      plain.remove();
      return own.filter(name => !['heard', 'stopOne'].includes(name) && !/^\\d+$/.test(name));`);
    assert.deepEqual(globals, ['qan']);
    // The frame's document has the page's origin, so it can write the names it finds into its
    // parent.
    const inner = await ask(`const frame = document.createElement('iframe');
      frame.srcdoc = '<script>parent.inner = Object.getOwnPropertyNames(window).filter(name => /qan|tesvo/i.test(name))</' + 'script>';
      document.body.append(frame);
      await new Promise(resolve => frame.addEventListener('load', resolve));
      frame.remove();
      return window.inner;`);
    assert.deepEqual(inner, []);
    assert.equal(await ask('return qan.platform'), process.platform);
    // The query given to `load` has to arrive in the page's address.
    assert.equal(await ask('return new URLSearchParams(location.search).get("identity")'), 'ann@example.com');
  },

  async 'a window keeps its smallest size and tells when it is maximised'({ shell, window, ask }) {
    const area = shell.workArea(window.getBounds());
    // 300 × 200 is below the smallest size of 960 × 600 that the window was created with, so both
    // sides must be raised.
    window.setBounds({ x: area.x + 40, y: area.y + 30, width: 300, height: 200 });
    await until(() => window.getBounds().width === 960 && window.getBounds().height === 600, 'the smallest size holds');
    // The shell's own numbers could be right before the desktop has followed, so the page is asked
    // too.
    await until(() => ask<boolean>('return outerWidth === 960'), 'the desktop has made it so small');
    const told: boolean[] = [];
    const stop = window.onMaximized(maximized => told.push(maximized));
    window.maximize();
    await until(() => told.length === 1 && window.isMaximized(), 'it is maximised');
    await until(() => ask<boolean>('return outerWidth > 960'), 'the page has grown');
    window.unmaximize();
    await until(() => told.length === 2 && !window.isMaximized(), 'it is as before');
    // One report for each change, and none for the same state twice.
    assert.deepEqual(told, [true, false]);
    await until(() => window.getBounds().width === 960, 'its size is as before');
    stop();
  },

  async 'a hidden window comes back with the same page'({ window, ask }) {
    // This value lives only as long as the document, so finding it at the end proves that the page
    // was not loaded anew.
    await ask('window.kept = 5');
    window.hide();
    assert.equal(window.isVisible(), false);
    await until(() => ask<boolean>('return document.visibilityState === "hidden"'), 'the page is hidden');
    // Changed while hidden, to a width above the minimum of 960, so that it can be recognised once
    // the window is back.
    window.setBounds({ ...window.getBounds(), width: 1000 });
    window.show();
    window.focus();
    await until(() => ask<boolean>('return document.visibilityState === "visible"'), 'the page is shown');
    assert.equal(window.isVisible(), true);
    await until(() => ask<boolean>('return outerWidth === 1000'), 'it has the size that it was given meanwhile');
    assert.equal(await ask('return window.kept'), 5);
  },

  async 'the page opens no window and never leaves its document'({ window, ask }) {
    const opened: string[] = [];
    const left: string[] = [];
    const stop = [window.page.onNewWindow(url => opened.push(url)), window.page.onNavigateAway(url => left.push(url))];
    // Both attempts are made in one go. `stays` would be lost if the second had replaced the
    // document.
    await ask('window.stays = 1; window.open("https://docs.example/help"); location.href = "http://127.0.0.1:9/gone"');
    await until(() => opened.length === 1 && left.length === 1, 'both were told');
    assert.deepEqual([...opened, ...left], ['https://docs.example/help', 'http://127.0.0.1:9/gone']);
    assert.equal(await ask('return window.stays'), 1);
    for (const end of stop) end();
  },

  async 'a reload begins anew and keeps the page’s storage; late answers miss the new document'({
    shell,
    window,
    ask,
  }) {
    let answerLate = () => {};
    // The handler leaves the request open and hands its resolver to `answerLate`, so the test can
    // answer after the document that asked is gone.
    const stop = shell.onRequest('workspace:list', () => new Promise(resolve => (answerLate = () => resolve('late'))));
    await ask('localStorage.setItem("kept", "yes"); window.before = 1; void qan.workspace.list()');
    // Both listeners are added before the reload, so neither event can slip by.
    const loading = new Promise<void>(resolve => window.page.onLoading(resolve));
    const loaded = new Promise<void>(resolve => window.page.onLoaded(resolve));
    window.page.reload();
    await loading;
    await loaded;
    stop();
    // The new handler takes 50 ms, so the late answer goes out first. If it were matched to the
    // new document's request, `answer` would be `late` instead of `new`.
    const stopNew = shell.onRequest('workspace:list', () => delay(50).then(() => 'new'));
    const answer = ask('return qan.workspace.list()');
    answerLate();
    assert.equal(await answer, 'new');
    // Storage outlives the document, a global does not.
    assert.deepEqual(await ask('return [localStorage.getItem("kept"), typeof window.before]'), ['yes', 'undefined']);
    stopNew();
  },

  async 'closing can be refused'({ window, ask }) {
    let asked = 0;
    const stop = window.onClose(cancel => {
      asked += 1;
      cancel();
    });
    window.close();
    await until(() => asked === 1, 'the listener was asked');
    // The page must still answer after the refusal, not merely be reported as alive.
    assert.equal(await ask('return document.title'), 'Contract');
    assert.equal(window.isDestroyed(), false);
    stop();
  },

  async 'secrets can be read again, and not after a change'({ shell }) {
    assert.equal(shell.secrets.available(), true);
    const data = shell.secrets.encrypt('pass ☁ word');
    assert.equal(data.includes('word'), false);
    assert.equal(shell.secrets.decrypt(data), 'pass ☁ word');
    // Flips one bit of the last byte. Decryption must then throw instead of returning altered
    // text.
    data[data.length - 1]! ^= 1;
    assert.throws(() => shell.secrets.decrypt(data));
  },

  async 'a foreign page has a history, a title, and no way to the host'({ shell, window }) {
    // Each page's title is its path and the type of `qan` there, so `/one undefined` shows both
    // that the right page came and that it has no bridge.
    const site = createServer((request, response) => {
      response.setHeader('content-type', 'text/html');
      response.end(`<title>${request.url}</title><script>document.title += ' ' + typeof qan</script>`);
    });
    await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
    const base = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
    const openView = () => {
      const view = shell.createView({ storage: 'contract', background: '#ffffff' });
      view.setBounds({ x: 100, y: 100, width: 500, height: 300 });
      window.addView(view);
      return view;
    };
    const shows = (view: ShellView, title: string) =>
      until(() => view.state().title === title && !view.state().loading, `${title} shows`);
    const view = openView();
    view.load(`${base}/one`);
    await shows(view, '/one undefined');
    view.load(`${base}/two`);
    await shows(view, '/two undefined');
    await until(() => view.state().canGoBack, 'there is a way back');
    view.back();
    await until(() => view.state().url === `${base}/one` && view.state().canGoForward, 'it went back');
    // `/one` was the first page of this view, so nothing lies before it.
    assert.equal(view.state().canGoBack, false);
    window.removeView(view);
    view.destroy();

    // What drew the last view may just be closing.
    await delay(40);
    // A second view on the same storage, opened shortly after the first was destroyed, must load
    // as well.
    const next = openView();
    next.load(`${base}/next`);
    await shows(next, '/next undefined');
    window.removeView(next);
    next.destroy();
    site.close();
    // `close` only stops new connections; ones that the browser keeps open would hold the server.
    site.closeAllConnections();
  },

  async 'foreign pages are drawn beside each other and when they come back, and go on when refused a window'({
    shell,
    window,
  }) {
    // Each picture that is drawn counts.
    const page = `<script>let drawn = 0; open('mailto:ann@example.com');
      setInterval(() => requestAnimationFrame(() => (document.title = ++drawn)), 50)</script>`;
    const site = createServer((_request, response) => response.setHeader('content-type', 'text/html').end(page));
    await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
    // Address and `byUser` of each window that a page asked for.
    const asked: [string, boolean][] = [];
    const [one, two] = [0, 1].map(place => {
      const view = shell.createView({ storage: 'contract', background: '#ffffff' });
      view.onNewWindow((url, byUser) => asked.push([url, byUser]));
      view.setBounds({ x: place * 300, y: 100, width: 300, height: 300 });
      window.addView(view);
      view.load(`http://127.0.0.1:${(site.address() as AddressInfo).port}`);
      return view;
    });
    // The title counts animation frames, which the browser runs only for a page it draws. From 10
    // it has to reach at least 13, so a frame already under way is not enough.
    const isDrawn = async (view: ShellView) => {
      const before = Number(view.state().title);
      await until(() => Number(view.state().title) > before + 2, 'the page is drawn');
    };
    await until(() => [one, two].every(view => Number(view!.state().title) > 0), 'both are there');
    await Promise.all([isDrawn(one!), isDrawn(two!)]);
    // Hiding one view must not stop the other, and the hidden one must draw again once it is
    // shown.
    one!.setVisible(false);
    await isDrawn(two!);
    one!.setVisible(true);
    await isDrawn(one!);
    // One request from each page, made by its script without a click, hence false. Since the pages
    // went on counting, the refusal did not stop their scripts.
    assert.deepEqual(asked, Array(2).fill(['mailto:ann@example.com', false]));
    for (const view of [one!, two!]) {
      window.removeView(view);
      view.destroy();
    }
    site.close();
    site.closeAllConnections();
  },

  async 'a tray without a picture is refused, and addresses that start programs are not opened'({ shell }) {
    assert.throws(
      () => shell.createTray({ file: join(tmpdir(), 'no-such-picture.png') }),
      /Tray icon could not be loaded/,
    );
    await assert.rejects(shell.openUrl('file:///etc/hosts'));
  },
};
