/*
 * Runs the update code against a local HTTP server that serves a manifest and an installer body,
 * both replaceable by each test. Most cases go through the page's calls on a fake shell; the last
 * one drives DesktopUpdater directly to reach silent checks and a short stall limit. Manifests are
 * signed with a key pair made for this run, whose public half reaches the updater through stubbed
 * environment variables.
 */
import { createHash, generateKeyPairSync, type KeyObject } from 'node:crypto';
import { readdirSync, statSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { updates, type UpdateState } from '#bridge/updates.ts';
import { type FakeShellOptions, startFakeShell } from '../testing/fakeShell.ts';
import { listen } from '../testing/listen.ts';
import { signManifest } from '../testing/signManifest.ts';
import { DesktopUpdater } from './desktopUpdater.ts';
import { newerVersion } from './newerVersion.ts';
import { registerDesktopUpdates } from './registerDesktopUpdates.ts';
import { verifyManifest, type Installer } from './verifyManifest.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
const pem = (key: KeyObject) => key.export({ type: 'spki', format: 'pem' }).toString();
const sha256 = (data: string | Buffer) => createHash('sha256').update(data).digest('hex');
const BODY = Buffer.alloc(300_000, 'installer');

let base = '';
let manifest = '';
/**
 * Tests replace this to break, stall or shorten the answer.
 */
let serveInstaller = (response: ServerResponse) => void response.end(BODY);
/**
 * The word `redirect` in place of a manifest makes the server answer 302.
 */
const server = createServer((request, response) => {
  if (request.url === '/tesvo/update.json') {
    if (manifest === 'redirect') response.writeHead(302, { location: '/elsewhere' }).end();
    else response.end(manifest);
  } else if (request.url?.startsWith('/tesvo/releases/')) serveInstaller(response);
  else response.end(manifest);
});

/**
 * Reads `base`, which is set only in `beforeEach`, so it must be called inside a running test;
 * that is why the tables below hold functions. `patch` comes last and leaves the rest alone: a
 * patched `file` keeps the URL of the old name.
 */
function installer(version: string, patch: Partial<Installer> = {}): Installer {
  const file = `Tesvo ${version}.exe`;
  const url = `${base}/tesvo/releases/v${version}/win-x64/${encodeURIComponent(file)}`;
  return { target: 'win-x64', file, url, size: BODY.length, sha256: sha256(BODY), ...patch };
}

const signed = (version: string, installers = [installer(version)], more: object = {}) =>
  signManifest(privateKey, { version, installers, ...more });

// The address is needed first, because installer URLs must have the same origin as the update
// base.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  base = `http://127.0.0.1:${await listen(server)}`;
  vi.stubEnv('TESVO_UPDATE_BASE', base);
  vi.stubEnv('TESVO_UPDATE_KEY', pem(publicKey));
  vi.stubEnv('TESVO_UPDATE_TARGET', 'win-x64');
  serveInstaller = response => void response.end(BODY);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  // Some tests leave an answer unfinished, and `close` calls back only after every connection has
  // ended.
  server.closeAllConnections();
  await new Promise(resolve => server.close(resolve));
});

function start(options?: FakeShellOptions) {
  const shell = startFakeShell(options);
  const quitting: (() => void)[] = [];
  registerDesktopUpdates(listener => void quitting.push(listener));
  const folder = join(shell.userData, 'updates');
  const changed = (fits: (state: UpdateState) => boolean) => shell.page.waitForPush(updates.onChanged, fits);
  return { shell, folder, changed, quitting };
}

// Part by part, 10 beats 9 although "10" sorts before "9" as text. The last pair needs BigInt: as
// ordinary numbers both would round to the same value. A `v`, a missing part or a `+build` suffix
// doesn't parse, and then the answer is false.
test.each([
  ['1.10.0', '1.9.9', true],
  ['1.4.0', '1.4.0-rc.1', true],
  ['1.4.0', '1.4.0', false],
  ['2.0.0', '1.4.0+build', false],
  ['v2.0.0', '1.4.0', false],
  ['2.0', '1.4.0', false],
  ['99999999999999999999.0.0', '99999999999999999998.0.0', true],
])('%s newer than %s: %s', (next, current, newer) => expect(newerVersion(next, current)).toBe(newer));

describe('a manifest', () => {
  // Changes a single bit and encodes the bytes again, so the envelope stays well formed and only
  // the signature check can fail.
  const flip = (text: string, field: 'payload' | 'signature') => {
    const envelope = JSON.parse(text) as Record<string, string>;
    const bytes = Buffer.from(envelope[field]!, 'base64url');
    bytes[20]! ^= 1;
    return JSON.stringify({ ...envelope, [field]: bytes.toString('base64url') });
  };
  const withInstaller = (patch: Partial<Installer>) => () => signed('2.0.0', [installer('2.0.0', patch)]);
  test.each([
    {
      case: 'one changed payload byte',
      text: () => flip(signed('2.0.0'), 'payload'),
      error: 'Invalid update signature',
    },
    {
      case: 'one changed signature byte',
      text: () => flip(signed('2.0.0'), 'signature'),
      error: 'Invalid update signature',
    },
    { case: 'no envelope', text: () => '{"version":"2.0.0"}', error: 'Invalid update signature envelope' },
    {
      case: 'another product',
      text: () => signed('2.0.0', undefined, { product: 'Other' }),
      error: 'Invalid update manifest',
    },
    {
      case: 'a target twice',
      // Each entry is valid by itself; the second fails because its target was already seen.
      text: () => signed('2.0.0', [installer('2.0.0'), installer('2.0.0')]),
      error: 'Invalid installer target',
    },
    { case: 'a path as file name', text: withInstaller({ file: '../2.0.0.exe' }), error: 'Invalid installer name' },
    {
      case: 'another server',
      text: withInstaller({ url: 'https://evil.test/tesvo/releases/v2.0.0/win-x64/Tesvo%202.0.0.exe' }),
      error: 'Invalid installer URL',
    },
    {
      case: 'a query',
      // Only the added `?x` is wrong here, as origin and path still fit.
      text: () => signed('2.0.0', [installer('2.0.0', { url: `${installer('2.0.0').url}?x` })]),
      error: 'Invalid installer URL',
    },
    { case: 'more than 2 GiB', text: withInstaller({ size: 2 ** 31 + 1 }), error: 'Invalid installer digest' },
    {
      case: 'too much text',
      // 300,000 characters exceed the limit of 262,144 bytes, so the text is refused before it is
      // parsed.
      text: () => signed('2.0.0', undefined, { notes: 'x'.repeat(300_000) }),
      error: 'Update manifest too large',
    },
  ])('with $case is refused', ({ text, error }) => {
    // An Error object compares the whole message, while a string, as in the next test, needs only
    // a part of it.
    expect(() => verifyManifest(text(), pem(publicKey))).toThrow(new Error(error));
  });

  test('signed by somebody else is refused, and ours is read', () => {
    expect(() => verifyManifest(signed('2.0.0'), pem(generateKeyPairSync('ed25519').publicKey))).toThrow('signature');
    expect(verifyManifest(signed('2.0.0'), pem(publicKey))).toEqual({
      version: '2.0.0',
      installers: [installer('2.0.0')],
    });
  });
});

test('an update is found, fetched, verified and opened, again and again', async () => {
  const { shell, folder } = start();
  manifest = signed('2.0.0');
  expect(await shell.ask(updates.check)).toMatchObject({ phase: 'available', latest: '2.0.0', current: '1.4.0' });
  writeFileSync(join(shell.userData, 'unrelated.exe'), '');
  expect(await shell.ask(updates.download)).toMatchObject({ phase: 'ready', progress: 1 });
  expect(readdirSync(folder)).toEqual(['Tesvo 2.0.0.exe']);
  // The draft is created with mode 0600, and the move into place must keep it.
  expect(statSync(join(folder, 'Tesvo 2.0.0.exe')).mode & 0o777).toBe(0o600);
  await shell.ask(updates.install);
  // Opening leaves the phase at `ready`, so the user can start the same installer again.
  expect(await shell.ask(updates.install)).toMatchObject({ phase: 'ready' });
  expect(shell.opened).toHaveLength(2);

  // `install` reads the file anew each time. Seven bytes instead of 300,000 fail the comparison
  // before the file is opened, so the count stays at two.
  writeFileSync(join(folder, 'Tesvo 2.0.0.exe'), 'changed');
  expect(await shell.ask(updates.install)).toMatchObject({ phase: 'error', error: 'install' });
  expect(shell.opened).toHaveLength(2);
  // The failed install forgets the path but keeps the offer, so a download works without another
  // check.
  expect(await shell.ask(updates.download)).toMatchObject({ phase: 'ready' });
});

test.each([
  {
    case: 'one byte too many',
    send: (response: ServerResponse) => void response.end(Buffer.concat([BODY, Buffer.alloc(1)])),
  },
  {
    case: 'one byte flipped',
    // Byte 9 turns from `i` into `x` while the size stays right, so only the hash can notice it.
    send: (response: ServerResponse) => void response.end(Buffer.from(BODY).fill('x', 9, 10)),
  },
  {
    case: 'a broken connection',
    // The connection is cut in the write's callback, after the first nine bytes were handed over.
    send: (response: ServerResponse) => void response.write(BODY.subarray(0, 9), () => response.destroy()),
  },
  { case: 'a redirect', send: (response: ServerResponse) => void response.writeHead(302, { location: '/x' }).end() },
])('a download with $case fails and leaves nothing behind', async ({ send }) => {
  const { shell, folder } = start();
  manifest = signed('2.0.0');
  await shell.ask(updates.check);
  serveInstaller = send;
  expect(await shell.ask(updates.download)).toMatchObject({ phase: 'error', error: 'download' });
  // The folder exists even after a redirect, since it is made before the request is sent.
  expect(readdirSync(folder)).toEqual([]);
});

test('an installed program trusts no key but the one that it was built with', async () => {
  const { shell, quitting } = start({ packaged: true });
  manifest = signed('2.0.0');
  // The stubbed key counts only in an unpackaged program, so a manifest signed with it fails here.
  // The state says just `check`; the reason goes to the console.
  expect(await shell.ask(updates.check)).toMatchObject({ phase: 'error', error: 'check' });
  expect(console.warn).toHaveBeenCalledWith('[updates] Check failed:', 'Invalid update signature');
  // A packaged program has started its timers, which must be cleared.
  for (const stop of quitting) stop();
});

test('a cancelled download is gone at once, and the next one runs', async () => {
  const { shell, folder, changed } = start();
  manifest = signed('2.0.0');
  await shell.ask(updates.check);
  // Without `end` the download hangs at a third of its size until it is cancelled.
  serveInstaller = response => void response.write(BODY.subarray(0, 100_000));
  const cancelled = shell.ask(updates.download);
  await changed(state => (state.progress ?? 0) > 0);
  expect(await shell.ask(updates.cancel)).toMatchObject({ phase: 'available' });

  serveInstaller = response => void response.end(BODY);
  const [late, next] = await Promise.all([cancelled, shell.ask(updates.download)]);
  // The cancelled call answers with the state at the time it ends. The next download has by then
  // set `downloading`, but waits for the cancelled one to tidy up before it touches the folder.
  expect([late.phase, next.phase]).toEqual(['downloading', 'ready']);
  expect(readdirSync(folder)).toEqual(['Tesvo 2.0.0.exe']);
});

test('checks: redirects fail, a skipped version returns only when asked for, the switch is kept', async () => {
  const { shell, quitting } = start();
  manifest = 'redirect';
  expect(await shell.ask(updates.check)).toMatchObject({ phase: 'error', error: 'check' });
  manifest = signed('1.4.0');
  expect(await shell.ask(updates.check)).toMatchObject({ phase: 'idle', checkedAt: expect.any(Number) });
  manifest = signed('2.0.0');
  await shell.ask(updates.check);
  // A newer version exists but isn't offered, so no time may suggest that the program is up to
  // date.
  expect(await shell.ask(updates.skip)).not.toHaveProperty('checkedAt');
  expect(await shell.ask(updates.check)).toMatchObject({ phase: 'available' });
  await shell.ask(updates.setEnabled, false);
  expect(quitting).toHaveLength(1);

  // A second registration builds a new updater: `idle` shows that it is fresh, and `enabled:
  // false` can only come from the stored file.
  registerDesktopUpdates(() => {});
  expect(await shell.ask(updates.state)).toMatchObject({ enabled: false, phase: 'idle' });
});

test('checks that nobody asked for respect what the user put off, and change nothing when they fail', async () => {
  const updater = new DesktopUpdater({
    version: '1.4.0',
    target: 'win-x64',
    publicKey: pem(publicKey),
    directory: join(startFakeShell().userData, 'updates'),
    notify: () => {},
    openInstaller: () => Promise.resolve(''),
    stallLimit: 100,
  });
  manifest = signed('2.0.0');
  expect(await updater.check(false)).toMatchObject({ phase: 'available' });
  updater.skip();
  // The silent check still reports `latest`, but neither offers 2.0.0 nor sets `checkedAt`.
  expect(await updater.check(false)).toEqual({ phase: 'idle', current: '1.4.0', enabled: true, latest: '2.0.0' });

  // The silent check dropped the offer; a manual one ignores the skip and brings it back.
  await updater.check();
  // After nine bytes nothing follows, so the stall timer aborts after 100 ms. That is no
  // cancellation, hence the error state.
  serveInstaller = response => void response.write(BODY.subarray(0, 9));
  const stalled = await updater.download();
  expect(stalled).toMatchObject({ phase: 'error', error: 'download' });
  manifest = 'redirect';
  expect(await updater.check(false)).toEqual(stalled);
});
