/*
 * Finds free ports by listening on them briefly. The answer holds only for that moment: the port
 * is released before it is returned, so another program can still take it before the caller does.
 */
import { randomInt } from 'node:crypto';
import { createServer } from 'node:net';

/** Listens for a moment: the port that was taken, 0 for one that the system chooses. */
function tryPort(port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer().unref();
    server.once('error', reject);
    server.listen({ port, host: '127.0.0.1', exclusive: true }, () => {
      const address = server.address();
      // Resolves only once the server has closed, so that the caller can listen on the port
      // straight away.
      server.close(() => {
        if (address && typeof address === 'object') resolve(address.port);
        else reject(new Error('Failed to allocate a free port'));
      });
    });
  });
}

const osAssignedPort = (): Promise<number> => tryPort(0);

export async function isPortAvailable(port: number): Promise<boolean> {
  return tryPort(port).then(
    () => true,
    () => false,
  );
}

/** A port on 127.0.0.1 that nothing listens on now, outside `exclude`. */
export async function getFreePort(min = 49_152, max = 65_535, exclude: number[] = []): Promise<number> {
  for (let attempt = 0; attempt < 50; attempt++) {
    // The upper bound of `randomInt` is exclusive; with `+ 1`, 65535 can be drawn too.
    const port = randomInt(min, max + 1);
    if (!exclude.includes(port) && (await isPortAvailable(port))) return port;
  }
  // After 50 misses the system chooses. Its port may lie outside `min` and `max`, but `exclude`
  // still holds.
  for (let attempt = 0; attempt < 5; attempt++) {
    const port = await osAssignedPort();
    if (!exclude.includes(port)) return port;
  }
  throw new Error('Failed to allocate a free port');
}
