// `npm start`: everything that a fresh clone needs, then the product with sample data.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { connectControl } from '#shell/chromium/controlClient.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { settled } from '#tests/support/steer.ts';
import { ensureBrowser, ensureDisplay } from './machine.ts';
import { ensurePage, root } from './page.ts';
import { controlAddress, leaveToRunningProduct, spawnProduct } from './product.ts';

await leaveToRunningProduct();
ensureBrowser();
await ensurePage();
const display = await ensureDisplay();
const demoModel = await startFakeVendor();
const product = spawnProduct({
  ...display.environment,
  TESVO_CONTROL: controlAddress,
  TESVO_DEMO_MODEL: `${demoModel.url}/v1`,
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => product.kill('SIGTERM'));
product.once('exit', code => {
  display.stop();
  process.exit(code ?? 0);
});

if (display.virtual) {
  console.log(`This machine has no display: Tesvo runs on the virtual display ${display.name}.`);
  const file = join(root, '.data', 'first-picture.png');
  takePicture(file).then(
    () =>
      console.log(`Its first picture: ${file}. More: npm run shot -- /workspaces --out picture.png. Ctrl+C ends it.`),
    // The product runs all the same.
    (error: unknown) => console.warn('It could not be pictured:', error),
  );
}

async function takePicture(file: string): Promise<void> {
  const control = await connectControl(controlAddress, { waitMs: 90_000 });
  await control.waitFor('document.querySelector("#root")?.childElementCount > 0', { timeoutMs: 90_000 });
  await settled(control);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, await control.screenshot());
  control.close();
}
