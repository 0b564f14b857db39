/*
 * Runs a small host program around ChromiumShell as a separate process on a virtual display and
 * judges it from outside: by the lines it prints, by the browser processes it leaves and by what
 * its control socket answers. `run` starts a host and gathers its output; `start` also waits until
 * the page has its title and the window is visible. The tests share one temporary folder, and
 * those that name no data folder share one browser profile, so what one test stores there is still
 * present in the next. Hosts are ended after each test, since a running one would make the next
 * host a second instance.
 */
import { execFileSync, spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { startVirtualDisplay } from '../../tools/machine.ts';
import { connectControl, type ControlClient } from './controlClient.ts';

// A small host of its own: what it prints and what its page does is all that these tests look at.
const HOST = `
import { ChromiumShell } from ${JSON.stringify(join(import.meta.dirname, 'chromiumShell.ts'))};
const [page, icon] = process.argv.slice(2);
const shell = new ChromiumShell();
const say = (...words) => console.log(...words);
const open = () => {
  const window = shell.createWindow({ title: 'Try', width: 1000, height: 640, minWidth: 960, minHeight: 600, background: '#0a0a0f' });
  window.onFirstPaint(() => window.show());
  window.onClose(cancel => { say('close asked'); cancel(); window.hide(); });
  window.onClosed(() => say('closed'));
  window.page.onKey('F12', () => say('F12'));
  window.page.onNewWindow(url => say('new window', url));
  void window.load(page).then(() => say('loaded'), () => {});
};
if (!shell.acquireSingleInstance(() => say('second instance'))) { say('not the first'); shell.quit(); }
else {
  open();
  shell.setAppMenu([{ label: 'View', submenu: [{ role: 'reload' }] }]);
  const tray = shell.createTray({ file: icon });
  const show = () => { const [window] = shell.windows(); if (window) { window.show(); window.focus(); } else open(); };
  tray.setTooltip('All is well');
  tray.setMenu([{ label: 'Open', click: show }, { type: 'separator' }, { label: 'Quit', click: () => shell.quit() }]);
  tray.onClick(show);
  shell.onRequest('account:export-yaml', () => shell.saveDialog(null, { title: 'Export', defaultPath: 'accounts.yaml', filters: [{ name: 'YAML', extensions: ['yaml'] }] }));
}`;

/**
 * The unique path has a second use: `browsers` recognises the processes of these tests by a
 * --user-data-dir that begins with it, so a browser of the developer is neither counted nor
 * killed.
 */
const folder = mkdtempSync(join(tmpdir(), 'tesvo-chromium-'));
const home = join(folder, 'home');
const downloads = join(home, 'Downloads');
const icon = join(folder, 'icon.png');
let display: Awaited<ReturnType<typeof startVirtualDisplay>>;
const started: ChildProcess[] = [];

beforeAll(async () => {
  display = await startVirtualDisplay();
  // It must exist before a host starts: the shell looks for it once, in its constructor, and falls
  // back to the home folder when it is missing. The file dialog test expects its proposal in here.
  mkdirSync(downloads, { recursive: true });
  mkdirSync(join(folder, 'page'));
  writeFileSync(join(folder, 'host.ts'), HOST);
  writeFileSync(
    join(folder, 'page', 'index.html'),
    '<!doctype html><title>Try</title><input><a href="https://docs.example/" target="_blank">Help</a>',
  );
  writeFileSync(
    icon,
    Buffer.from(
      'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
      'base64',
    ),
  );
});

afterEach(async () => {
  for (const child of started.splice(0)) {
    // A child ended by a signal keeps `exitCode` null and has `signalCode` set instead, so both
    // are looked at. Waiting for the exit of a child that is already gone would never finish, as
    // the event doesn't come twice.
    if (child.exitCode === null && child.signalCode === null) {
      child.kill('SIGTERM');
      await once(child, 'exit');
    }
  }
});

afterAll(() => {
  display.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

interface Host {
  child: ChildProcess;
  /** The lines that it has printed. */
  said: () => string[];
}

/**
 * The environment is built anew instead of inherited, so a language or XDG_CONFIG_HOME of the test
 * runner gets in only if the display's own variables bring it. Two hosts with the same `data` are
 * first and second instance of one program; the control socket's path is the same whatever `data`
 * is.
 */
function run(data = 'data'): Host {
  const child = spawn(process.execPath, [join(folder, 'host.ts'), join(folder, 'page', 'index.html'), icon], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      PATH: process.env['PATH'],
      HOME: home,
      ...display.environment,
      TESVO_USER_DATA: join(folder, data),
      TESVO_CONTROL: join(folder, 'control'),
    },
  });
  started.push(child);
  let output = '';
  child.stdout.on('data', (chunk: Buffer) => (output += chunk.toString()));
  // Output arrives in pieces that may end in the middle of a line, so it is joined first and split
  // anew at each call. The filter drops the empty piece after the last line break.
  return { child, said: () => output.split('\n').filter(Boolean) };
}

async function start(data?: string): Promise<Host & { control: ControlClient }> {
  const host = run(data);
  const control = await connectControl(join(folder, 'control'), { waitMs: 60_000 });
  await control.waitFor('document.title === "Try"');
  await expect.poll(() => control.call('window')).toMatchObject({ visible: true });
  return { ...host, control };
}

/** The browser's own processes, its helpers aside. */
const browsers = () =>
  execFileSync('ps', ['-eo', 'pid,args'], { encoding: 'utf8' })
    .split('\n')
    .filter(line => line.includes(`--user-data-dir=${folder}`) && !line.includes('--type='))
    .map(line => Number.parseInt(line, 10));

test('a second start is told to the first, touches nothing of it and ends', async () => {
  const first = await start();
  const second = run();
  expect(await once(second.child, 'exit')).toEqual([0, null]);
  expect(second.said()).toEqual(['not the first']);
  await expect.poll(first.said).toContain('second instance');
  expect(await first.control.evaluate('document.title')).toBe('Try');
  // The second host was given the same socket path. A new connection that still finds a window
  // shows that it didn't take the socket over.
  const other = await connectControl(join(folder, 'control'));
  expect(await other.call('window')).not.toBeNull();
  other.close();
});

test('without a language set, a page outlives its reload in a folder with any letters', async () => {
  const { control } = await start('Jörg 数据');
  // The reload is put off by a timer so that this call gets its answer before the document goes.
  // `window.before` dies with the old document while localStorage stays, so the two together tell
  // a finished reload from one that hasn't begun.
  await control.evaluate(
    "localStorage.setItem('kept', 'yes'); window.before = true; setTimeout(() => location.reload())",
  );
  await control.waitFor("!window.before && localStorage.getItem('kept') === 'yes'");
});

test('closed by the desktop, the window asks the host; its tray brings back the same page', async () => {
  const { said, control } = await start();
  // A variable lives only as long as its document. Finding 7 again after the tray click proves
  // that the window was hidden and shown, not closed and loaded anew.
  await control.evaluate('window.kept = 7');
  await control.cdp('Page.close');
  await expect.poll(said).toContain('close asked');
  await control.waitFor('document.visibilityState === "hidden"');
  expect(await control.call('tray')).toEqual({
    tooltip: 'All is well',
    menu: [
      { label: 'Open', enabled: true },
      { label: 'Quit', enabled: true },
    ],
  });
  // The tray's click and its Open entry both run the host's `show`. Here it finds the hidden
  // window still among `shell.windows()`; after a crash the list is empty and it opens a new one.
  await control.call('clickTray', {});
  await control.waitFor('document.visibilityState === "visible" && window.kept === 7');
});

test('when the browser dies the window is lost, the tray still opens another, and quitting leaves nothing', async () => {
  const { child, said, control } = await start();
  const [browser] = browsers();
  process.kill(browser!, 'SIGKILL');
  await expect.poll(said).toContain('closed');
  // The tray alone now.
  await expect.poll(() => browsers().length).toBe(1);
  await control.call('clickTray', { label: 'Open' });
  await control.waitFor('document.title === "Try" && innerWidth === 1000');
  child.kill('SIGTERM');
  await once(child, 'exit');
  // No polling is needed: on SIGTERM the shell exits only after its browsers have closed. A host
  // killed with SIGKILL runs no such code, so the next test has to wait for the browser to go by
  // itself.
  expect(browsers()).toEqual([]);
});

test('a host that is killed takes its browser along', async () => {
  const { child } = await start();
  child.kill('SIGKILL');
  await expect.poll(browsers).toEqual([]);
});

test('a browser profile from before the computer was renamed opens', async () => {
  // Chromium marks a profile in use by a link whose target is the computer's name and a process
  // number, here `old-name` and 4711. It refuses a profile that seems to be open on another
  // computer. The folder around the link comes from the earlier tests with the default data, so
  // this test can't run alone.
  const lock = join(folder, 'data', 'browser', 'SingletonLock');
  rmSync(lock, { force: true });
  symlinkSync('old-name-4711', lock);
  await start();
});

/** What the page shows and what lies over it. */
const allOf = async (control: ControlClient) =>
  JSON.stringify(await control.cdp('DOM.getDocument', { depth: -1, pierce: true }));

test('a key and a click that close the menu of F10 are none for the page, whose field has the focus again', async () => {
  const { control } = await start();
  await control.evaluate(`window.seen = []; document.querySelector('input').focus();
    for (const type of ['pointerdown', 'focusin']) document.addEventListener(type, () => seen.push(type));
    document.addEventListener('keydown', ({ key }) => seen.push(key), true)`);
  const closings = [
    () => control.press('Escape'),
    async () => {
      for (const type of ['mousePressed', 'mouseReleased'])
        await control.cdp('Input.dispatchMouseEvent', { type, x: 700, y: 500, button: 'left', clickCount: 1 });
    },
  ];
  for (const close of closings) {
    await control.press('F10');
    await expect.poll(() => allOf(control)).toContain('Reload');
    // Opening the menu may itself move the focus, so the list is emptied once the menu is there.
    // What it holds afterwards comes from the closing alone: one `focusin` as the field gets the
    // focus back, but no `Escape` and no `pointerdown`.
    await control.evaluate('seen.length = 0');
    await close();
    await expect.poll(() => allOf(control)).not.toContain('Reload');
    expect(await control.evaluate('[document.activeElement.tagName, ...seen]')).toEqual(['INPUT', 'focusin']);
  }
});

test('the file dialog proposes, asks before it replaces, and can be dismissed', async () => {
  const { control } = await start();
  writeFileSync(join(downloads, 'accounts.yaml'), 'old');
  const reports = join(downloads, 'Reports');
  mkdirSync(join(reports, 'Older'), { recursive: true });
  writeFileSync(join(reports, 'accounts.yaml'), 'old');
  // The promise settles only when the dialog is answered, so it is not awaited here; the page
  // notes the result instead. Starting from undefined keeps "not answered yet" apart from null,
  // which means dismissed.
  const ask = () =>
    control.evaluate('window.chosen = undefined; void qan.account.exportYaml().then(path => { chosen = path })');
  await ask();
  await expect
    .poll(() => control.call('dialogs'))
    .toMatchObject([{ mode: 'save', title: 'Export', proposed: join(downloads, 'accounts.yaml') }]);
  // The name has the focus. There is no such folder, so the dialog stays.
  await control.press('Home');
  // `accounts.yaml` becomes `2026/accounts.yaml`, whose folder is missing. The loop below sends
  // one Backspace for each of the five characters and so restores the name.
  await control.type('2026/');
  await control.press('Enter');
  await expect.poll(() => allOf(control)).toContain('ENOENT');
  for (const _ of '2026/') await control.press('Backspace');
  // The first Enter only leads to the question.
  await control.press('Enter');
  const shown = () => allOf(control);
  await expect.poll(shown).toContain('Replace it?');

  const click = async (text: string, clickCount = 1) => {
    // Searches the serialised document for an element whose first child is exactly this text. As
    // `[^{}]*` can't cross a brace, the number found is the id of the element that holds the text,
    // not of one further out.
    const button = new RegExp(`"nodeId":(\\d+)[^{}]*\\[\\{[^{}]*"nodeValue":"${text}"`);
    await expect.poll(shown).toMatch(button);
    const nodeId = Number(button.exec(await shown())![1]);
    const { model } = await control.cdp<{ model: { content: number[] } }>('DOM.getBoxModel', { nodeId });
    // The box comes as eight numbers, x and y of its four corners; the first two are the corner
    // where the text begins.
    const [x, y] = model.content;
    for (const type of ['mousePressed', 'mouseReleased'])
      await control.cdp('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount });
  };
  // Another folder's file of the same name is another question.
  await click('Reports/');
  // The second half of a double click neither goes further nor answers.
  await click('Older/', 2);
  // Still in Reports, since the double click on Older/ was ignored, so this asks about
  // Reports/accounts.yaml. The second half of a double click on Replace leaves the question open;
  // the single click answers it.
  await click('Save');
  await click('Replace', 2);
  await click('Replace');
  await control.waitFor(`window.chosen === ${JSON.stringify(join(reports, 'accounts.yaml'))}`);
  // The page closes its own dialogs at such events.
  await control.evaluate(`window.seen = [];
    document.addEventListener('pointerdown', () => seen.push('press'));
    document.addEventListener('keydown', ({ key }) => seen.push(key), true)`);
  await ask();
  await click('Reports/');
  await expect.poll(shown).toContain('Older/');
  await control.press('Escape');
  await control.waitFor('window.chosen === null');
  expect(await control.evaluate('seen')).toEqual([]);

  // Who types a name of their own gets a file that other programs know.
  await ask();
  await expect.poll(() => control.call('dialogs')).toHaveLength(1);
  await control.press('Control+a');
  // The name seems to have an extension already, `.2026`. As that is none of the filter's, `.yaml`
  // is added and not put in its place.
  await control.type('Accounts 11.2026');
  await control.press('Enter');
  await control.waitFor(`window.chosen === ${JSON.stringify(join(downloads, 'Accounts 11.2026.yaml'))}`);
});

test('a reload is no closing, whoever asks for it, and neither is a link', async () => {
  const { said, control } = await start();
  const reloads = [
    () => control.press('F5'),
    () => control.call('clickMenu', { label: 'Reload' }),
    // As the developer tools do it.
    () => control.cdp('Page.reload'),
  ];
  for (const reload of reloads) {
    await control.evaluate('window.before = 1');
    await reload();
    await control.waitFor('document.title === "Try" && !window.before');
  }
  await control.evaluate('location.href = "http://127.0.0.1:9/"');
  expect(said()).not.toContain('close asked');
  // A real closing does print the line, so its absence after the reloads and the link means
  // something.
  await control.cdp('Page.close');
  await expect.poll(said).toContain('close asked');
});

test('keys of the host and links to new windows are taken from the page', async () => {
  const { said, control } = await start();
  await control.evaluate('window.keys = []; addEventListener("keydown", event => keys.push(event.key), true)');
  await control.press('F12');
  // An ordinary key after F12 shows that the page does hear keys; without it an empty list could
  // also mean that none arrived.
  await control.press('a');
  await control.click('a', 'Help');
  await expect.poll(said).toEqual(expect.arrayContaining(['F12', 'new window https://docs.example/']));
  expect(await control.evaluate('keys')).toEqual(['a']);
});

test('a steered click presses nothing else when its button moves away in the last moment', async () => {
  const { control } = await start('click');
  // The empty div lies above the two buttons and grows by a button's height at the first mouse
  // move. Delete then stands where Keep was, and a click sent to the place measured before would
  // delete. With `once` the layout moves a single time, so a second look finds the buttons at
  // rest.
  await control.evaluate(`document.body.innerHTML = '<div></div><button style="display: block">Delete</button><button style="display: block">Keep</button>';
    window.pressed = [];
    addEventListener('click', event => window.pressed.push(event.target.textContent));
    addEventListener('mousemove', () => document.querySelector('div').style.height = document.querySelector('button').offsetHeight + 'px', { once: true });`);
  await control.click('button', 'Keep');
  expect(await control.evaluate('window.pressed')).toEqual(['Keep']);
});

test('the key that protects the secrets lies outside the user data, readable by its owner alone', async () => {
  const { control } = await start();
  await control.waitFor('document.title');
  const { secretStorage } = await import('./secrets.ts');
  const file = join(home, '.config', 'tesvo', 'try.key');
  const data = secretStorage(file).encrypt('word');
  expect(secretStorage(file).decrypt(data)).toBe('word');
  // The mode also holds the type of the file, which the mask removes; 0o600 lets the owner read
  // and write and gives others nothing.
  expect(statSync(file).mode & 0o777).toBe(0o600);
  // The host has the same home and set up its own secret storage, yet no other key file is here,
  // as it had nothing to encrypt.
  expect(readdirSync(join(home, '.config', 'tesvo'))).toEqual(['try.key']);
});
