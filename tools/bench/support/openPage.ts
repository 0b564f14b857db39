import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { build } from 'vite';
import { listen } from '#main/testing/listen.ts';
import type { DevToolsSession } from '#shell/chromium/devtools.ts';
import { launchBrowser } from '#shell/chromium/launchBrowser.ts';
import { root } from '../../page.ts';

const TYPES: Record<string, string> = { '.js': 'text/javascript', '.css': 'text/css' };

/** Builds benchmarks of the page as the product is built, and opens them in a browser without a window. */
export async function openPage(
  benchmarks = 'benchmarks.tsx',
): Promise<{ page: DevToolsSession; close(): Promise<void> }> {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-bench-page-'));
  const files = join(folder, 'page');
  await build({
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'error',
    build: {
      outDir: files,
      rolldownOptions: {
        input: join(root, 'renderer/src/gallery', benchmarks),
        output: { entryFileNames: 'benchmarks.js' },
      },
    },
  });
  const styles = readdirSync(join(files, 'assets')).filter(file => file.endsWith('.css'));
  const html = `<!doctype html><meta charset="utf-8">${styles.map(file => `<link rel="stylesheet" href="assets/${file}">`).join('')}<script type="module" src="benchmarks.js"></script>`;

  const server = createServer((request, response) => {
    if (request.url === '/') return void response.setHeader('content-type', 'text/html').end(html);
    try {
      const content = readFileSync(join(files, new URL(request.url!, 'http://page').pathname));
      response.setHeader('content-type', TYPES[extname(request.url!)] ?? 'application/octet-stream').end(content);
    } catch {
      response.writeHead(404).end();
    }
  });
  const url = `http://127.0.0.1:${await listen(server)}/`;

  const browser = launchBrowser(join(folder, 'browser'), ['--headless=new', '--window-size=1400,900']);
  const { root: tools } = browser.devtools;
  const { targetId } = await tools.send<{ targetId: string }>('Target.createTarget', { url });
  const target = { targetId, flatten: true };
  const { sessionId } = await tools.send<{ sessionId: string }>('Target.attachToTarget', target);
  const page = browser.devtools.session(sessionId);
  for (let tries = 0; !(await page.evaluate<boolean>('"benchmarks" in window')); tries++) {
    if (tries > 200) throw new Error('The benchmarks of the page did not load');
    await new Promise(resolve => setTimeout(resolve, 50));
  }
  return {
    page,
    close: async () => {
      await browser.close();
      server.closeAllConnections();
      server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
