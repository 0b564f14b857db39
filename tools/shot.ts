// `npm run shot -- <route> --out file.png`: a picture of any view, from the running product or one of its own.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { connectControl } from '#shell/chromium/controlClient.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from '#tests/support/product.ts';
import { enterLocalWorkspace, openRoute, settled } from '#tests/support/steer.ts';
import { ensurePrograms } from './machine.ts';
import { ensurePage, root } from './page.ts';
import { controlAddress } from './product.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    out: { type: 'string', default: 'shot.png' },
    theme: { type: 'string' },
    lang: { type: 'string' },
    size: { type: 'string', default: '1760x960' },
    /** Runs an expression in the page before the picture is taken, for instance to open a menu. */
    run: { type: 'string' },
    /** "NAME=value" for a product of its own, for instance to see the sample engine fail. */
    env: { type: 'string', multiple: true, default: [] },
  },
});
const [route = '/'] = positionals;
const [width, height] = values.size.split('x').map(Number);
if (!width || !height) throw new Error(`--size takes a width and a height, such as 960x600, not ${values.size}`);
const view = { theme: values.theme, language: values.lang };
const gallery = route.startsWith('/gallery');

ensurePrograms();
const vite = gallery ? await (await import('vite')).createServer({ configFile: join(root, 'vite.config.ts') }) : null;
await vite?.listen();
if (!gallery) await ensurePage();

{
  const running = gallery ? null : await connectControl(controlAddress).catch(() => null);
  await using own = running
    ? null
    : await startProduct({
        kept: join(root, '.data', gallery ? 'gallery' : 'shots'),
        env: vite
          ? { TESVO_PAGE_ADDRESS: `${vite.resolvedUrls!.local[0]}gallery.html` }
          : {
              TESVO_DEMO_MODEL: `${(await startFakeVendor()).url}/v1`,
              ...Object.fromEntries(values.env.map(setting => setting.split(/=(.*)/s).slice(0, 2) as [string, string])),
            },
      });
  const control = running ?? own!.control;
  const before = await control.evaluate<string | null>("localStorage.getItem('qan.settings')");
  if (!gallery && route !== '/workspaces') await enterLocalWorkspace(control);
  await openRoute(control, route, view);
  await control.cdp('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor: 1, mobile: false });
  await settled(control);
  if (values.run) {
    await control.evaluate(values.run);
    await settled(control);
  }
  writeFileSync(values.out, await control.screenshot());
  await control.cdp('Emulation.clearDeviceMetricsOverride');
  if (running) {
    // The person who works with it gets back what was open.
    await control.evaluate(
      `localStorage.setItem('qan.settings', ${JSON.stringify(before ?? '{}')}); location.reload()`,
    );
  }
  control.close();
}
await vite?.close();
console.log(`${route}: ${values.out}`);
process.exit(0);
