// `npm run dev`: the product with live reload of the page.
import { join } from 'node:path';
import { createServer } from 'vite';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { ensureDisplay, ensurePrograms } from './machine.ts';
import { ensureToolServers, root } from './page.ts';
import { controlAddress, leaveToRunningProduct, spawnProduct } from './product.ts';

await leaveToRunningProduct();
ensurePrograms();
await ensureToolServers();
const server = await createServer({ configFile: join(root, 'vite.config.ts') });
await server.listen();
const address = server.resolvedUrls!.local[0]!;
console.log(`The page is served at ${address}; every control is shown at ${address}gallery.html`);
const display = await ensureDisplay();
const demoModel = await startFakeVendor();
const product = spawnProduct({
  ...display.environment,
  TESVO_CONTROL: controlAddress,
  TESVO_PAGE_ADDRESS: address,
  TESVO_DEMO_MODEL: `${demoModel.url}/v1`,
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => product.kill('SIGTERM'));
product.once('exit', code => {
  display.stop();
  void server.close().finally(() => process.exit(code ?? 0));
});
