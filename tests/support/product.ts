// A whole product for one test: its own display, user data, home and ports.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, openSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleCluster } from '#demo-engine/testing/sampleCluster.ts';
import { copyCluster } from '#demo-engine/testing/startPostgres.ts';
import { connectControl, type ControlClient } from '#shell/chromium/controlClient.ts';
import { startVirtualDisplay } from '../../tools/machine.ts';
import { watch } from './lastSight.ts';

const root = join(import.meta.dirname, '..', '..');

export interface Product {
  control: ControlClient;
  userData: string;
  /** The host's process. */
  pid: number;
  /** Ends the host if it still runs, and removes all that it left. */
  [Symbol.asyncDispose](): Promise<void>;
}

export interface ProductOptions {
  env?: Record<string, string>;
  /** Its user data and home, to go on with and to keep. Without the home's key nobody could read the data's secrets. */
  kept?: string;
}

export async function startProduct({ env = {}, kept }: ProductOptions = {}): Promise<Product> {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-'));
  const data = join(kept ?? folder, 'data');
  const home = join(kept ?? folder, 'home');
  mkdirSync(home, { recursive: true });
  const cluster = join(data, 'local-engine', 'pg-data');
  if (!existsSync(cluster)) copyCluster(await sampleCluster(env), cluster);
  const display = await startVirtualDisplay();
  const address = join(folder, 'control');
  const log = join(folder, 'output');
  const file = openSync(log, 'w');
  const host = spawn(process.execPath, [join(root, 'shell', 'chromium', 'start.ts')], {
    cwd: root,
    stdio: ['ignore', file, file],
    // Nothing of the caller's environment but the way to the programs reaches the product.
    env: {
      PATH: process.env.PATH,
      HOME: home,
      LANG: 'C.UTF-8',
      ...display.environment,
      TESVO_USER_DATA: data,
      TESVO_CONTROL: address,
      // Claude Code comes with its library; from here it reports to nobody.
      CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
      ...env,
    },
  });
  const ended = once(host, 'exit');
  const stop = async () => {
    if (host.exitCode === null && host.signalCode === null) host.kill('SIGTERM');
    await ended;
    display.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    const control = await connectControl(address, { waitMs: 90_000 });
    await control.waitFor("!!document.querySelector('#root > *')", { timeoutMs: 90_000 });
    const lookOnce = watch(control);
    return {
      control,
      userData: data,
      pid: host.pid!,
      async [Symbol.asyncDispose]() {
        await lookOnce();
        await stop();
      },
    };
  } catch (error) {
    const said = readFileSync(log, 'utf8');
    await stop();
    throw new Error(`The product did not start. It printed:\n${said}`, { cause: error });
  }
}
