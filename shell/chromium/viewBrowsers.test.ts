/*
 * Runs foreign pages in a real browser against a small local site, and checks downloads, mail
 * links, hanging pages and copying. Before each test, `beforeEach` makes a new folder, site and
 * browser with one page open in the storage `shop`, and returns the function that takes them down.
 * The first two tests drive that page directly; the last two build a `ChromiumView` on the same
 * storage. What the browsers ask or pass on is gathered in `questions` and `outside`, which the
 * tests poll.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, watch, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { ChromiumView } from './chromiumView.ts';
import type { ChromiumPage } from './chromiumPage.ts';
import type { Screens } from './screens.ts';
import { ViewBrowsers } from './viewBrowsers.ts';

/**
 * The handler is called once while the page loads, without an event, and leads to "unasked"; a
 * real click leads to "asked".
 */
const MAIL = `<body style="height: 100vh">
  <script>(document.body.onclick = event => (location.href = 'mailto:' + (event ? 'asked' : 'unasked') + '@shop.test?attach=a'))()</script>`;

/**
 * The loop starts 200 ms after the script ran, which leaves the page time to finish loading first.
 */
const HANGING = '<title>Hanging</title><script>setTimeout(() => { for (;;); }, 200)</script>';
const COPYING = `<title>Copying</title><body style="height: 100vh" onclick="navigator.clipboard.writeText('the key')">`;

let folder: string;
let browsers: ViewBrowsers;
let addressOf: (path: string) => string;
let visit: (path: string) => Promise<unknown>;
let page: Awaited<ReturnType<ViewBrowsers['open']>>;
const questions: { name: string; answer: (place: string | null) => void }[] = [];
const outside: string[] = [];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'tesvo-views-'));
  // Names ending in .csv come as downloads with the content "new". Any name without a page of its
  // own, the empty one too, gets the mail page.
  const site = createServer((request, response) => {
    const name = request.url!.slice(1);
    if (name.endsWith('.csv')) response.setHeader('content-disposition', `attachment; filename="${name}"`).end('new');
    else response.setHeader('content-type', 'text/html').end({ hanging: HANGING, copying: COPYING }[name] ?? MAIL);
  });
  await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
  // On most desktops the system's own goes straight to the mail program.
  const system = join(folder, 'system');
  mkdirSync(system);
  writeFileSync(join(system, 'xdg-email'), '#!/bin/sh\n', { mode: 0o755 });
  vi.stubEnv('PATH', `${system}:${process.env['PATH']}`);
  // Each question stays open until a test answers it with a path, or with null to turn the file
  // down.
  browsers = new ViewBrowsers(join(folder, 'views'), name => {
    const { promise, resolve } = Promise.withResolvers<string | null>();
    questions.push({ name, answer: resolve });
    return promise;
  });
  page = await browsers.open('shop', address => outside.push(address));
  addressOf = path => `http://127.0.0.1:${(site.address() as AddressInfo).port}/${path}`;
  visit = path => page.session.send('Page.navigate', { url: addressOf(path) });
  // Vitest runs the returned function after each test. The browsers close before their folder is
  // removed.
  return async () => {
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
    await browsers.close();
    site.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  };
});

test('a file from a page goes where the user says, and nowhere else', async () => {
  const arriving = () => readdirSync(join(folder, 'views', 'shop', 'Arriving files'));

  const place = join(folder, 'bill.csv');
  writeFileSync(place, 'old');
  void visit('bill.csv');
  await expect.poll(() => questions.map(({ name }) => name)).toEqual(['bill.csv']);
  // The file arrives in the browser's own folder while the question is open, so the old bill is
  // still untouched below.
  await expect.poll(arriving).toHaveLength(1);
  expect(readFileSync(place, 'utf8')).toBe('old');
  questions[0]!.answer(place);
  await expect.poll(() => readFileSync(place, 'utf8')).toBe('new');

  void visit('next.csv');
  await expect.poll(() => questions.map(({ name }) => name)).toEqual(['bill.csv', 'next.csv']);
  questions[1]!.answer(null);
  await expect.poll(arriving).toEqual([]);
  // The refused file left nothing beside the chosen place.
  expect(readdirSync(folder).sort()).toEqual(['bill.csv', 'system', 'views']);

  // Turned down, a page asks again only once it was touched.
  await page.session.send('Page.enable');
  // Listens before the visit, so the event can't be missed.
  const began = new Promise(resolve => page.session.on('Page.downloadWillBegin', resolve));
  void visit('flood.csv');
  await began;
  // A round trip to the page, so that the touch comes after the beginning of flood.csv has been
  // reported and can't count for it.
  await page.session.evaluate('0');
  page.touched();
  void visit('wanted.csv');
  // Skips the two questions answered above; flood.csv must have raised none.
  await expect.poll(() => questions.slice(2).map(({ name }) => name)).toEqual(['wanted.csv']);
  questions[2]!.answer(null);
  await expect.poll(arriving).toEqual([]);
});

test('a page that leads to a mail address is heard only after a touch', async () => {
  // How long the system takes to hand an address over says nothing about the touch.
  vi.spyOn(performance, 'now').mockReturnValue(0);
  const addresses = join(folder, 'views', 'shop', 'Addresses');
  // The watch begins before the visit, since the address may be written and taken away quickly.
  const came = once(watch(addresses), 'change');
  await visit('');
  await came;
  await expect.poll(() => readdirSync(addresses)).toEqual([]);
  // It is judged a moment after its file is gone.
  await delay(100);
  page.touched();
  // A real click runs the page's handler, whereas `touched` only tells the shell of a touch.
  for (const type of ['mousePressed', 'mouseReleased']) {
    await page.session.send('Input.dispatchMouseEvent', { type, x: 20, y: 20, button: 'left', clickCount: 1 });
  }
  // The exact list also proves that the "unasked" address was never passed on.
  await expect.poll(() => outside).toEqual(['mailto:asked@shop.test?attach=a']);
});

test('a page that hangs can be loaded anew and left', async () => {
  const view = new ChromiumView(browsers.open, { pixelRatio: 1 } as Screens, { storage: 'shop', background: '#fff' });
  let loads = 0;
  view.onLoaded(() => loads++);
  view.load(addressOf('hanging'));
  await expect.poll(() => loads).toBe(1);
  // Longer than the page's 200 ms, so the loop is running when the reload comes.
  await delay(300);
  view.reload();
  await expect.poll(() => loads, { timeout: 10_000 }).toBe(2);
  await delay(300);
  view.load(addressOf('next'));
  await expect.poll(() => loads, { timeout: 10_000 }).toBe(3);
  // An answer from the page shows that the new document runs and is not stuck behind the loop.
  expect(await view.evaluate('location.pathname')).toBe('/next');
});

test('what a page copies upon a click reaches the user’s clipboard', async () => {
  const view = new ChromiumView(browsers.open, { pixelRatio: 1 } as Screens, { storage: 'shop', background: '#fff' });
  const copied: unknown[] = [];
  // Stands in for the desktop page and records only calls named `copy`.
  const callDesktop = (name: string, text: unknown) => name === 'copy' && copied.push(text);
  view.attach({ callDesktop, offer: () => '' } as unknown as ChromiumPage, () => {});
  // The click at 20, 20 has to fall within these bounds.
  view.setBounds({ x: 0, y: 0, width: 400, height: 300 });
  let loads = 0;
  view.onLoaded(() => loads++);
  view.load(addressOf('copying'));
  await expect.poll(() => loads, { timeout: 10_000 }).toBe(1);
  // Written without a click, so it must be missing from the list checked at the end.
  await view.evaluate("navigator.clipboard.writeText('unasked')");
  for (const type of ['mousePressed', 'mouseReleased'])
    view.input({ do: 'mouse', params: { type, x: 20, y: 20, button: 'left', clickCount: 1 } });
  await expect.poll(() => copied, { timeout: 10_000 }).toEqual(['the key']);
});
