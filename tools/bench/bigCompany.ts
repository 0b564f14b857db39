// At a company with 300 cloud accounts a page may take little longer than its requests do. A quarter of that company is
// tried; SCALE=1 has all of it, and takes minutes and gigabytes.
import { readFileSync } from 'node:fs';
import type { RecordedRequest } from '#demo-engine/requestLog.ts';
import type { TestEngine } from '#demo-engine/testing/startDemoEngine.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';
import { openRoute, settled } from '../../tests/support/steer.ts';
import { startTeam } from '../../tests/support/team.ts';
import type { BenchRow } from '../bench.ts';
import { addBigCompany } from './support/bigCompany.ts';
import { median } from './support/median.ts';

const ROUNDS = 5;

const PAGES = {
  home: '/',
  'all accounts': '/bills/accounts',
  'all accounts, explorer': '/bills/accounts?tab=explorer',
  organisation: '/bills/domain/org-big',
  'organisation, explorer': '/bills/domain/org-big?tab=explorer',
  'explorer of 60,000 resources': '/bills/account/big-giant?tab=explorer',
  'explorer of 3,000 groups': '/bills/account/big-giant?tab=explorer&groupBy=project',
  'dashboard of 40 panels': '/dashboard/big-dash',
  'virtual tag of 5,000 values': '/vtags?key=big-vt',
};

/** Notes in each document when it changed last, and its longest task. */
const WATCH = `if (window === top) {
  window.seen = { painted: 0, longest: 0 };
  new MutationObserver(() => { seen.painted = performance.now(); })
    .observe(document, { subtree: true, childList: true, characterData: true });
  new PerformanceObserver(list => { seen.longest = Math.max(seen.longest, ...list.getEntries().map(({ duration }) => duration)); })
    .observe({ type: 'longtask', buffered: true });
}`;

async function open(control: ControlClient, route: string): Promise<{ painted: number; longest: number }> {
  await openRoute(control, route, { language: 'en' });
  await settled(control, 1500);
  return control.evaluate('window.seen');
}

/** Makes the requests of a page once more, all at once, and parses their answers. */
async function makeDirectly(engine: TestEngine, requests: readonly RecordedRequest[]): Promise<number> {
  const started = performance.now();
  await Promise.all(
    requests.map(({ method, path, query, body, accessId }) =>
      engine.call(method, query ? `${path}?${query}` : path, body, accessId ? { 'x-rbac-access-id': accessId } : {}),
    ),
  );
  return performance.now() - started;
}

export async function* rows(): AsyncGenerator<BenchRow> {
  await using team = await startTeam();
  await addBigCompany(team.postgres, Number(process.env['SCALE'] || 0.25));
  const { engine } = team;
  const { control, pid } = await team.connect();
  await engine.signIn('nora.halvorsen@larkfield.example');
  await control.cdp('Page.addScriptToEvaluateOnNewDocument', { source: WATCH });
  // Charts that move into place are there already.
  const calm = { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] };
  await control.cdp('Emulation.setEmulatedMedia', calm);

  const memory = () => Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))![1]) / 1024;
  let most = 0;
  const sampling = setInterval(() => (most = Math.max(most, memory())), 50);
  for (const [name, route] of Object.entries(PAGES)) {
    const ratios: number[] = [];
    const longest: number[] = [];
    // The first round loads the page's code and fills the database's caches.
    for (let round = 0; round <= ROUNDS; round++) {
      const empty = await open(control, '/analysis');
      await engine.control('DELETE', '/requests');
      const page = await open(control, route);
      const requests = (await engine.control('GET', '/requests')) as RecordedRequest[];
      const floor = await makeDirectly(engine, requests);
      if (round === 0) continue;
      ratios.push((page.painted - empty.painted) / floor);
      longest.push(page.longest);
    }
    yield { name: `${name}: painted, to its requests alone`, measured: median(ratios), bar: 1.5, unit: 'x' };
    yield { name: `${name}: longest task`, measured: median(longest), bar: 100, unit: 'ms' };
  }
  clearInterval(sampling);
  yield { name: 'the host at a big company', measured: most, bar: 300, unit: 'MB' };
}
