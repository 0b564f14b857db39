// `npm start`: everything that a fresh clone needs, then the product with sample data.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { connectControl } from '#shell/chromium/controlClient.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { settled } from '#tests/support/steer.ts';
import { ensureDisplay, ensurePrograms } from './machine.ts';
import { ensurePage, root } from './page.ts';
import type { SampleTeam } from './sampleTeam.ts';
import { controlAddress, leaveToRunningProduct, spawnProduct, userData } from './product.ts';

await leaveToRunningProduct();
ensurePrograms();
await ensurePage();
const display = await ensureDisplay();
const demoModel = await startFakeVendor();
const product = spawnProduct({
  ...display.environment,
  TESVO_CONTROL: controlAddress,
  TESVO_DEMO_MODEL: `${demoModel.url}/v1`,
});
/**
 * Shared by the signal handler, the exit handler and the block at the end. It stays undefined
 * until the window has settled, hence the `?.` in both handlers.
 */
let team: SampleTeam | undefined;
let isEnding = false;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    isEnding = true;
    // Without this the team would tell of a window that is gone.
    void team?.stop();
    // Only the product is ended here; this process follows once the exit handler below has stopped
    // the team.
    product.kill('SIGTERM');
  });
}
product.once('exit', code => {
  display.stop();
  // `finally` ends this process even if stopping the team fails. A product that a signal ended has
  // null for its code, which becomes 0.
  void Promise.resolve(team?.stop()).finally(() => process.exit(code ?? 0));
});

// The product runs all the same without what comes now.
try {
  const control = await connectControl(controlAddress, { waitMs: 90_000 });
  // As long as there is no #root, `undefined > 0` is false and the wait goes on.
  await control.waitFor('document.querySelector("#root")?.childElementCount > 0', { timeoutMs: 90_000 });
  await settled(control);
  if (display.virtual) {
    const file = join(root, '.data', 'first-picture.png');
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, await control.screenshot());
    console.log(`This machine has no display: Tesvo runs on the virtual display ${display.name}.`);
    console.log(`Its first picture: ${file}. More: npm run shot -- /workspaces --out picture.png. Ctrl+C ends it.`);
  }
  const { startSampleTeam } = await import('./sampleTeam.ts');
  // A signal may arrive during the import above. Nothing is awaited between this check and the
  // assignment, so the handlers either find the team or keep it from starting.
  if (!isEnding) team = startSampleTeam(control, join(userData, 'sample-team'));
} catch (error) {
  if (!isEnding && product.exitCode === null && product.signalCode === null)
    console.warn('The window could not be reached:', error);
}
