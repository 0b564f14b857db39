/*
 * Starts the whole host on a fake desktop and checks what shows from outside: window, tray,
 * removed leftovers, a second instance, a missing icon. The tests share one helper, which builds
 * the desktop, lets the test alter it, awaits the start and registers the undoing of process-wide
 * changes. Removing leftovers goes on after the awaited start, so its results are polled for.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setImmediate as tick } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { app } from '#bridge/app.ts';
import { unanswered } from './handle.ts';
import { startHost } from './start.ts';
import { FakeShell, temporaryFolder } from './testing/fakeShell.ts';

/** No process has a number as high. */
const GONE = 2 ** 30;

/**
 * `prepare` gets the finished desktop before the host does, so a test can lay files in its user
 * data or set a fault.
 */
async function start(prepare: (shell: FakeShell) => void = () => {}, firstInstance = true) {
  // Copied before the spy is set, so putting it back undoes the spy and whatever the start puts in
  // place of console methods.
  const printed = { ...console };
  const heard = process.listeners('uncaughtException');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const shell = new FakeShell({ firstInstance });
  prepare(shell);
  await startHost(shell);
  onTestFinished(() => {
    Object.assign(console, printed);
    // Those of the test runner stay.
    for (const own of process.listeners('uncaughtException').filter(listener => !heard.includes(listener))) {
      process.off('uncaughtException', own);
    }
  });
  return shell;
}

test('one window, one tray; a second start brings the window forward', async () => {
  const shell = await start();
  const window = shell.created[0]!;
  expect([window.visible, window.page.did, shell.trays.length]).toEqual([true, ['resetZoom'], 1]);
  expect(window.loaded?.query?.identity).toContain('@');
  expect(unanswered()).toEqual([]);
  window.minimize();
  shell.secondInstance.emit();
  expect([window.minimized, window.focusCount, shell.created.length]).toEqual([false, 1, 1]);

  window.hide();
  shell.trays[0]!.choose('Settings');
  expect([window.visible, window.page.pushed(app.onOpenSettings).length]).toEqual([true, 1]);
  shell.trays[0]!.choose('Quit Tesvo');
  await expect.poll(() => shell.ended).toBe(true);
});

test('drafts and downloads that a killed host has left are removed, and nothing behind a link', async () => {
  const elsewhere = temporaryFolder();
  const foreign = join(elsewhere, 'notes.0a1b2c3d.tmp');
  writeFileSync(foreign, 'own');
  // One second after the epoch: the file is so old that its age can't be what spares it.
  utimesSync(foreign, 1, 1);
  const names = ['agent/providers.dat.0a1b2c3d.tmp', 'identity.json.0a1b2c3d.tmp', 'transfers/download-x/content'];
  const { userData } = await start(shell => {
    for (const file of names.map(name => join(shell.userData, name))) {
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, 'key');
      // Dated after the write, which gives file and folder the current time.
      for (const path of [file, dirname(file)]) utimesSync(path, 1, 1);
    }
    // Following this link would lead to a file that has the name and age of a leftover.
    symlinkSync(elsewhere, join(shell.userData, 'agent', 'linked'));
  });
  await expect.poll(() => names.filter(name => existsSync(join(userData, name)))).toEqual([]);
  expect(existsSync(foreign)).toBe(true);
});

test('documents that a killed host gave to a coding tool are removed, those of a running one stay', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-turns-'));
  vi.stubEnv('TMPDIR', folder);
  const of = (host: number) => `codex-attach-${host}-x`;
  // The parent of the test process is alive throughout the test, so it can play the running host.
  for (const host of [GONE, process.ppid]) {
    mkdirSync(join(folder, of(host)));
    utimesSync(join(folder, of(host)), 1, 1);
  }
  await start();
  const left = () => readdirSync(folder).filter(name => name.startsWith('codex'));
  await expect.poll(left).toEqual([of(process.ppid)]);
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test('the second instance ends without a window', async () => {
  const shell = await start(undefined, false);
  // One turn of the event loop, so that a window or tray begun late would still be counted.
  await tick();
  expect([shell.ended, shell.created.length, shell.trays.length]).toEqual([true, 0, 0]);
});

test('without its icon the host runs without a tray, and tells the log', async () => {
  const shell = await start(fake => (fake.trayError = new Error('Tray icon could not be loaded')));
  expect(shell.created[0]!.visible).toBe(true);
  const log = readFileSync(join(shell.userData, 'logs', 'tesvo.log'), 'utf8');
  expect(log).toContain('The tray could not be prepared: Error: Tray icon could not be loaded');
});
