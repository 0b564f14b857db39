/*
 * Makes a self-signed certificate part of the system's list and checks that its server is refused
 * before the authorities are added and accepted afterwards.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { trustSystemAuthorities } from './systemAuthorities.ts';
import { selfSigned } from './testing/selfSigned.ts';
import { startHttpServer } from './testing/startHttpServer.ts';

// Linux alone has a system's list that a test can give.
test.runIf(process.platform === 'linux')("a server whose authority the system trusts is the host's, too", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-authorities-'));
  const server = await startHttpServer(() => ({}), { tls: selfSigned });
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
    await server.stop();
  });
  writeFileSync(join(folder, 'company.pem'), selfSigned.cert);
  // Must be set before the authorities are read: the reading thread copies the environment when it
  // is made, and the module reads once per process.
  vi.stubEnv('SSL_CERT_FILE', join(folder, 'company.pem'));
  await expect(fetch(server.url)).rejects.toThrow();
  await trustSystemAuthorities();
  expect((await fetch(server.url)).status).toBe(200);
});
