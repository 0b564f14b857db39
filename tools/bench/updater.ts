// Downloading an installer must not hold it in memory.
import { createHash, generateKeyPairSync, randomBytes, sign } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { DesktopUpdater } from '#main/updates/desktopUpdater.ts';
import type { BenchRow } from '../bench.ts';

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
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const file = 'Tesvo-9.0.0.exe';
  const url = `${base}/tesvo/releases/v9.0.0/${TARGET}/${file}`;
  const installers = [{ target: TARGET, file, url, size: SIZE_MB * MB, sha256: hash.digest('hex') }];
  const payload = Buffer.from(JSON.stringify({ schemaVersion: 1, product: 'Tesvo', version: '9.0.0', installers }));
  manifest = JSON.stringify({
    algorithm: 'Ed25519',
    payload: payload.toString('base64url'),
    signature: sign(null, payload, privateKey).toString('base64url'),
  });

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
    const before = process.memoryUsage.rss();
    let most = before;
    const sampling = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
    await updater.download();
    const { phase } = await updater.install();
    clearInterval(sampling);
    if (phase !== 'ready') throw new Error(`The download ended in phase "${phase}"`);
    const measured = (most - before) / MB;
    return [{ name: `host memory grown by a ${SIZE_MB} MB installer`, measured, bar: 100, unit: 'MB' }];
  } finally {
    delete process.env.TESVO_UPDATE_BASE;
    server.close();
    server.closeAllConnections();
    rmSync(directory, { recursive: true });
  }
}
