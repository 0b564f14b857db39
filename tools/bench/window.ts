// The window: how soon it shows the page, what the bridge adds to a call, and what the idle host holds.
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { connectControl, type ControlClient } from '#shell/chromium/controlClient.ts';
import { launchBrowser } from '#shell/chromium/launchBrowser.ts';
import type { BenchRow } from '../bench.ts';
import { startVirtualDisplay } from '../machine.ts';
import { ensurePage, root } from '../page.ts';
import { HOST_ENVIRONMENT } from '../product.ts';
import { median } from './support/median.ts';

const STARTS = 9;
const CALLS = 1500;
const IDLE_MS = 8000;

/** When the page painted first, by the clock. */
const PAINTED = `new Promise(resolve => new PerformanceObserver(list =>
  resolve(performance.timeOrigin + list.getEntries()[0].startTime)).observe({ type: 'paint', buffered: true }))`;

async function startHost(
  folder: string,
  display: Record<string, string>,
): Promise<{ host: ChildProcess; control: ControlClient; begun: number }> {
  const address = join(folder, 'control');
  // Tells the time right before the host's own first line.
  const clock = 'data:text/javascript,console.log(Date.now())';
  const host = spawn(process.execPath, ['--import', clock, join(root, 'shell', 'chromium', 'start.ts')], {
    stdio: ['ignore', 'pipe', 'ignore'],
    env: {
      PATH: process.env.PATH,
      HOME: folder,
      ...display,
      ...HOST_ENVIRONMENT,
      TESVO_USER_DATA: join(folder, 'data'),
      TESVO_CONTROL: address,
    },
  });
  const [begun] = (await once(host.stdout, 'data')) as [Buffer];
  return {
    host,
    begun: Number.parseInt(begun.toString(), 10),
    control: await connectControl(address, { waitMs: 20_000 }),
  };
}

/** What the same browser takes to paint an empty page in such a window. */
async function paintEmptyPage(folder: string): Promise<number> {
  const begun = Date.now();
  const browser = launchBrowser(join(folder, 'empty'), ['--app=data:text/html,<body>.', '--window-size=1760,960']);
  const { root: devtools } = browser.devtools;
  const attached = new Promise<string>(resolve =>
    devtools.on('Target.attachedToTarget', ({ sessionId }: { sessionId: string }) => resolve(sessionId)),
  );
  const filter = [{ type: 'page' }];
  devtools.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true, filter });
  const session = browser.devtools.session(await attached);
  // Asked too early, the question is lost with the document that comes before the page.
  let painted: number | undefined;
  while (painted === undefined) painted = await session.evaluate<number>(PAINTED).catch(() => undefined);
  await browser.close();
  return painted - begun;
}

export async function rows(): Promise<BenchRow[]> {
  await ensurePage();
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-bench-window-'));
  mkdirSync(join(folder, 'data'));
  const display = await startVirtualDisplay();
  Object.assign(process.env, display.environment);
  /** Each start against the empty page opened just before it, so that a busy moment weighs on both. */
  const starts: number[] = [];
  const bare: number[] = [];
  const bridge: number[] = [];
  let memory = 0;
  try {
    // The first start of each fills caches that every later one finds.
    for (let round = 0; round <= STARTS; round++) {
      const emptyPage = await paintEmptyPage(folder);
      const { host, control, begun } = await startHost(folder, display.environment);
      await control.waitFor(`!!document.querySelector('#root > *')`);
      const painted = await control.evaluate<number>(PAINTED);
      if (round > 0) starts.push((painted - begun) / emptyPage);
      if (round === STARTS) {
        for (let call = 0; call < CALLS; call++) {
          const started = performance.now();
          await control.evaluate('1');
          const between = performance.now();
          await control.evaluate('window.qan.app.getCloseBehavior()');
          bare.push(between - started);
          bridge.push(performance.now() - between);
        }
        await sleep(IDLE_MS);
        const status = readFileSync(`/proc/${host.pid}/status`, 'utf8');
        memory = Number(/VmRSS:\s+(\d+)/.exec(status)![1]) / 1024;
      }
      control.close();
      host.kill('SIGTERM');
      await once(host, 'exit');
    }
  } finally {
    display.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
  return [
    { name: 'first paint, against an empty page', measured: median(starts), bar: 1.5, unit: 'times' },
    { name: 'bridge round trip, above a bare call', measured: median(bridge) - median(bare), bar: 1, unit: 'ms' },
    { name: 'memory of the idle host', measured: memory, bar: 100, unit: 'MB' },
  ];
}
