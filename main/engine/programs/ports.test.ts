/*
 * Checks `startOnFreePort` with a real rival server: a port that is lost once leads to a second
 * try, while any other failure is passed on at once.
 */
import { createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { startOnFreePort } from './ports.ts';

test('a server whose port another program took is started once more, on a port that nobody gets by chance', async () => {
  const tried: number[] = [];
  const port = await startOnFreePort(async chosen => {
    tried.push(chosen);
    // The second call succeeds; only the first one loses its port.
    if (tried.length > 1) return;
    const faster = createServer();
    await new Promise<void>(listening => faster.listen(chosen, '127.0.0.1', listening));
    onTestFinished(() => void faster.close());
    throw new Error('EADDRINUSE');
  });
  expect(tried).toEqual([expect.any(Number), port]);
  // By default Linux takes the ports for outgoing connections from 32768 upwards.
  expect(port).toBeLessThan(32_768);

  const fail = async (chosen: number) => {
    tried.push(chosen);
    throw new Error('No right to start');
  };
  await expect(startOnFreePort(fail)).rejects.toThrow('No right to start');
  // Two tries from above and one from here: this error wasn't retried.
  expect(tried).toHaveLength(3);
});
