import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { isProcessAlive } from './isProcessAlive.ts';

test.skipIf(process.platform === 'win32')('with a host that was killed its programs end, and not before', async () => {
  const program = `
    import { spawn } from 'node:child_process';
    import { endWithHost } from ${JSON.stringify(join(import.meta.dirname, 'endWithHost.ts'))};
    const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'ignore' });
    endWithHost(child);
    console.log(child.pid);`;
  const host = spawn(process.execPath, ['--input-type=module-typescript', '-e', program], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const [printed] = (await once(host.stdout, 'data')) as [Buffer];
  const child = Number(printed.toString());
  await new Promise(resolve => setTimeout(resolve, 300));
  expect(isProcessAlive(child)).toBe(true);
  host.kill('SIGKILL');
  await expect.poll(() => isProcessAlive(child)).toBe(false);
});
