// The frame: what the first paint has to load, how soon a tab answers a click, and what an open tab holds.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type Product, startProduct } from '../../tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '../../tests/support/steer.ts';
import type { BenchRow } from '../bench.ts';
import { ensurePage, root } from '../page.ts';
import { median } from './support/median.ts';

type Control = Product['control'];

const ROUNDS = 9;
const TABS = 20;

/** Pages, each with a text that it alone shows and reads from the engine. */
const PAGES = [
  { route: '/', shows: 'Larkfield Group' },
  { route: '/bills/account/acc-aws-shop', shows: 'Amazon EC2' },
  { route: '/accounts', shows: 'acc-aws-staging' },
];

const tabAt = (index: number) => `[data-tab-id]:nth-child(${index + 1})`;

/** The scripts that the document names, which are all that run before the first paint. */
function firstScripts(): Buffer[] {
  const folder = join(root, 'dist', 'renderer');
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const files = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, file]) => file!);
  return files.filter(file => !file.includes('catalogues')).map(file => readFileSync(join(folder, file)));
}

const kilobytes = (scripts: Buffer[]) => scripts.reduce((sum, script) => sum + gzipSync(script).length, 0) / 1024;

/** Texts by which the libraries that draw the agent's answers are known: markdown, formulas, colours in code, diagrams. */
const ANSWER_LIBRARIES = ['footnoteReference', 'KaTeX parse error', 'hljs-', 'Syntax error in text'];

/** Milliseconds from a click on a tab to the frame that marks it, and to the one that shows its page. */
async function switchTo(control: Control, index: number): Promise<{ marked: number; stands: number }> {
  await control.evaluate(`window.switched = new Promise((resolve, reject) => {
    setTimeout(() => reject(new Error('The page of the tab did not come')), 10_000);
    let clicked, marked;
    addEventListener('click', event => { clicked = event.timeStamp; }, { capture: true, once: true });
    const look = () => {
      const now = performance.now() - clicked;
      if (!marked && document.querySelector('${tabAt(index)}').dataset.active === 'true') marked = now;
      if (marked && [...document.querySelectorAll('main')].find(page => page.checkVisibility())?.textContent.includes('${PAGES[index]!.shows}')) resolve({ marked, stands: now });
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  }); true`);
  await control.click(`${tabAt(index)} button`);
  const times = await control.evaluate<{ marked: number; stands: number }>('window.switched');
  await settled(control, 200);
  return times;
}

/** Two accounts of the scope tree, each with a service that it alone pays for. */
const ACCOUNTS = [
  { name: 'Larkfield Office IT', shows: 'Virtual Machines' },
  { name: 'Larkfield Shop', shows: 'Amazon EC2' },
];

/** Milliseconds from a click in the scope tree to the bill of an account that was looked at a moment ago, painted. */
async function backTo(control: Control, { name, shows }: (typeof ACCOUNTS)[number]): Promise<number> {
  await control.evaluate(`window.painted = new Promise((resolve, reject) => {
    setTimeout(() => reject(new Error('The bill of ${name} did not come')), 10_000);
    let clicked;
    addEventListener('click', event => { clicked = event.timeStamp; }, { capture: true, once: true });
    const look = () => {
      if (!clicked || !document.querySelector('main table')?.textContent.includes('${shows}')) return requestAnimationFrame(look);
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now() - clicked);
      port2.postMessage(0);
    };
    requestAnimationFrame(look);
  }); true`);
  await control.click('main aside a', name);
  const time = await control.evaluate<number>('window.painted');
  await settled(control, 200);
  return time;
}

/** Megabytes that the page holds once it has put away what nobody needs any more. */
async function heldByPage(control: Control): Promise<number> {
  await control.cdp('HeapProfiler.collectGarbage');
  const held =
    await control.cdp<Record<'usedSize' | 'embedderHeapUsedSize' | 'backingStorageSize', number>>(
      'Runtime.getHeapUsage',
    );
  return (held.usedSize + held.embedderHeapUsedSize + held.backingStorageSize) / 1024 ** 2;
}

/** Every tab has been looked at: the pages' data stay in the cache. */
async function visitAll(control: Control, count: number): Promise<void> {
  for (let index = 0; index < count; index++) {
    await control.click(`${tabAt(index)} button`);
    await settled(control, 200);
  }
}

export async function rows(): Promise<BenchRow[]> {
  await ensurePage();
  await using product = await startProduct();
  const { control } = product;
  await enterLocalWorkspace(control);
  await openRoute(
    control,
    PAGES.map(page => page.route),
    { language: 'en' },
  );
  await settled(control);
  await visitAll(control, PAGES.length);

  const marked: number[] = [];
  const stands: number[][] = PAGES.map(() => []);
  for (let round = 0; round < ROUNDS; round++) {
    for (const index of PAGES.keys()) {
      const times = await switchTo(control, index);
      marked.push(times.marked);
      stands[index]!.push(times.stands);
    }
  }

  await openRoute(control, '/bills/account/acc-aws-shop?tab=explorer');
  await settled(control);
  const back: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    // The first round reads the bills.
    for (const account of ACCOUNTS) back.push(await backTo(control, account));
  }

  const routes = Array.from({ length: TABS }, (_, index) => PAGES[index % PAGES.length]!.route);
  await openRoute(control, routes.slice(0, 1));
  await settled(control);
  const one = await heldByPage(control);
  await openRoute(control, routes);
  await settled(control);
  await visitAll(control, TABS);
  await control.click(`${tabAt(0)} button`);
  await settled(control);
  const all = await heldByPage(control);

  const scripts = firstScripts();
  return [
    { name: 'script that the first paint waits for, compressed', measured: kilobytes(scripts), bar: 300, unit: 'KB' },
    {
      name: "libraries of the agent's answers among it",
      measured: ANSWER_LIBRARIES.filter(text => scripts.some(script => script.includes(text))).length,
      bar: 0,
      unit: '',
    },
    { name: 'a clicked tab marked, in the next frame', measured: median(marked), bar: 16.67, unit: 'ms' },
    {
      name: 'the page of a clicked tab, from the cache',
      measured: Math.max(...stands.map(median)),
      bar: 200,
      unit: 'ms',
    },
    {
      name: 'back to the bill of an account seen a moment ago',
      measured: median(back.slice(ACCOUNTS.length)),
      bar: 100,
      unit: 'ms',
    },
    { name: `memory of each of ${TABS} tabs`, measured: (all - one) / (TABS - 1), bar: 10, unit: 'MB' },
  ];
}
