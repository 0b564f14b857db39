/*
 * Runs EngineClient against a stubbed global fetch, so that no engine is needed and the test
 * itself decides what is answered.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { EngineClient } from './engineClient.ts';

afterEach(() => vi.unstubAllGlobals());

test('what several parts of an answer need is asked once, and anew for the next one', async () => {
  const answers = [{ total: 1 }, { total: 2 }];
  // Each request takes the next answer off the array, so a total tells which request it came from.
  const asked = vi.fn(async (_url: string) => Response.json({ code: 0, data: answers.shift() }));
  vi.stubGlobal('fetch', asked);
  const engine = new EngineClient('http://engine', 'secret');
  const read = () => engine.query('prov/bills', { month: '2026-11' });
  expect(await Promise.all([read(), read()])).toEqual([{ total: 1 }, { total: 1 }]);
  expect(await read()).toEqual({ total: 2 });
  expect(asked).toHaveBeenCalledTimes(2);
});
