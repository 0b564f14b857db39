import { expect, test } from 'vitest';
import { isWriteRoute } from '#common/isWriteRoute.ts';
import { fakeEngine } from './fakeEngine.ts';

const modules = import.meta.glob<Record<string, object>>('./*Service.ts', { eager: true });

/** Makes every call that the services offer. Any text will do as an id or a request. */
async function callAll(text = ''): Promise<void> {
  const services = Object.values(modules).flatMap(module => Object.values(module));
  for (const call of services.flatMap(service => Object.values(service))) {
    if (typeof call !== 'function') continue;
    const given = ['a', 'b', 'c', 'd'].map(each => each + text);
    await (async () => call(...given) as unknown)().catch(() => {});
  }
}

test('the host knows every route by which a service writes, and takes no question for one', async () => {
  const engine = fakeEngine();
  await callAll();
  const posts = engine.requests.filter(({ method }) => method === 'POST');
  expect(posts.length).toBeGreaterThan(80);
  const differing = posts.filter(({ path, mutation = false }) => isWriteRoute(path) !== mutation);
  expect(differing.map(({ path, mutation }) => ({ path, mutation }))).toEqual([]);
});

test('an id stays one part of a path, so that the address of a view can’t lead its reads to another call', async () => {
  const engine = fakeEngine();
  await callAll('/bills/purge?');
  expect(engine.requests.length).toBeGreaterThan(150);
  expect(engine.requests.filter(({ path }) => path.includes('/bills/purge?'))).toEqual([]);
});
