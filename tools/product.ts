// Starts the product from this checkout and finds one that already runs.
import { spawn, type ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connectControl } from '#shell/chromium/controlClient.ts';
import { root } from './page.ts';

/** Where tools steer the running product of this checkout; short, since the names of sockets have a limit. */
export const controlAddress =
  process.platform === 'win32'
    ? `\\\\.\\pipe\\tesvo-${createHash('sha256').update(root).digest('hex').slice(0, 12)}`
    : join(tmpdir(), `tesvo-${createHash('sha256').update(root).digest('hex').slice(0, 12)}.sock`);

export function spawnProduct(environment: NodeJS.ProcessEnv, stdio: 'inherit' | 'ignore' = 'inherit'): ChildProcess {
  return spawn(process.execPath, [join(root, 'shell', 'chromium', 'start.ts')], {
    cwd: root,
    stdio: ['ignore', stdio, stdio],
    env: { ...process.env, ...environment },
  });
}

/** Ends this process when the product runs from this checkout already; its window comes to the front. */
export async function leaveToRunningProduct(): Promise<void> {
  const running = await connectControl(controlAddress).catch(() => undefined);
  if (!running) return;
  running.close();
  // The running one is told of every further start.
  await once(spawnProduct({}), 'exit');
  console.log('Tesvo runs already. Its window is in front now.');
  process.exit(0);
}
