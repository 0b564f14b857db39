import { expect, test } from 'vitest';
import { isWriteRoute } from '#common/isWriteRoute.ts';
import { fakeEngine } from './fakeEngine.ts';

const modules = import.meta.glob<Record<string, object>>('./*Service.ts', { eager: true });

test('the host knows every route by which a service writes, and takes no question for one', async () => {
  const engine = fakeEngine();
  const services = Object.values(modules).flatMap(module => Object.values(module));
  for (const call of services.flatMap(service => Object.values(service))) {
    if (typeof call !== 'function') continue;
    // Any text will do as an id or a request.
    await (async () => call('a', 'b', 'c', 'd') as unknown)().catch(() => {});
  }
  const posts = engine.requests.filter(({ method }) => method === 'POST');
  expect(posts.length).toBeGreaterThan(80);
  const differing = posts.filter(({ path, mutation = false }) => isWriteRoute(path) !== mutation);
  expect(differing.map(({ path, mutation }) => ({ path, mutation }))).toEqual([]);
});
