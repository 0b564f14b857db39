// Starts the product from this checkout and finds one that already runs.
import { spawn, type ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { connectControl } from '#shell/chromium/controlClient.ts';
import { root } from './page.ts';

/** The user data of this checkout. */
export const userData = resolve(process.env.TESVO_USER_DATA || join(root, '.data'));
const name = `tesvo-${createHash('sha256').update(userData).digest('hex').slice(0, 12)}`;
/** Where tools steer the product that runs on this user data; short, since the names of sockets have a limit. */
export const controlAddress = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);

/** Each thread's own reserve of memory would cost the host some 6 MB. */
export const HOST_ENVIRONMENT = { MALLOC_ARENA_MAX: '1' };

export function spawnProduct(environment: NodeJS.ProcessEnv, stdio: 'inherit' | 'ignore' = 'inherit'): ChildProcess {
  return spawn(process.execPath, [join(root, 'shell', 'chromium', 'start.ts')], {
    cwd: root,
    stdio: ['ignore', stdio, stdio],
    env: { ...process.env, ...HOST_ENVIRONMENT, ...environment },
  });
}

/** Ends this process when the product runs on this user data already; its window comes to the front. */
export async function leaveToRunningProduct(): Promise<void> {
  const running = await connectControl(controlAddress).catch(() => undefined);
  if (!running) return;
  running.close();
  // The running one is told of every further start.
  await once(spawnProduct({}), 'exit');
  console.log('Tesvo runs already. Its window is in front now.');
  process.exit(0);
}
