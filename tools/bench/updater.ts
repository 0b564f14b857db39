// Downloading an installer must not hold it in memory.
import { createHash, generateKeyPairSync, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { listen } from '#main/testing/listen.ts';
import { signManifest } from '#main/testing/signManifest.ts';
import { DesktopUpdater } from '#main/updates/desktopUpdater.ts';
import type { BenchRow } from '../bench.ts';
import { memoryGrownBy } from './support/memoryGrownBy.ts';

const MB = 1024 * 1024;
const SIZE_MB = 300;
const TARGET = 'win-x64';

export async function rows(): Promise<BenchRow[]> {
  const block = randomBytes(MB);
  const blocks = function* () {
    for (let sent = 0; sent < SIZE_MB; sent++) yield block;
  };
  const hash = createHash('sha256');
  for (const data of blocks()) hash.update(data);

  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  let manifest = '';
  const server = createServer((request, response) => {
    if (request.url === '/tesvo/update.json') response.end(manifest);
    else Readable.from(blocks()).pipe(response);
  });
  const base = `http://127.0.0.1:${await listen(server)}`;
  const file = 'Tesvo-9.0.0.exe';
  const url = `${base}/tesvo/releases/v9.0.0/${TARGET}/${file}`;
  const installers = [{ target: TARGET, file, url, size: SIZE_MB * MB, sha256: hash.digest('hex') }];
  manifest = signManifest(privateKey, { version: '9.0.0', installers });

  const directory = mkdtempSync(join(tmpdir(), 'tesvo-bench-'));
  process.env.TESVO_UPDATE_BASE = base;
  const updater = new DesktopUpdater({
    version: '1.0.0',
    target: TARGET,
    publicKey: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    directory,
    notify: () => {},
    openInstaller: () => Promise.resolve(''),
  });
  try {
    await updater.check();
    const measured = await memoryGrownBy(async () => {
      await updater.download();
      const { phase } = await updater.install();
      if (phase !== 'ready') throw new Error(`The download ended in phase "${phase}"`);
    });
    return [{ name: `host memory grown by a ${SIZE_MB} MB installer`, measured, bar: 100, unit: 'MB' }];
  } finally {
    delete process.env.TESVO_UPDATE_BASE;
    server.close();
    server.closeAllConnections();
    rmSync(directory, { recursive: true });
  }
}
