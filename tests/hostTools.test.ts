/*
 * Runs the product against one local server that is both its update source and the site in its
 * tabs. The key pair made here ties the update together: the private half signs the manifest, the
 * public half reaches the product through its environment. Sites are read through the control
 * connection's `views`, with the visible one in brackets, and the id of the first view is kept to
 * run code inside that site. The steps depend on their order, as the later ones expect the sites
 * that the earlier ones opened.
 */
import { createHash, generateKeyPairSync } from 'node:crypto';
import { createServer } from 'node:http';
import { expect, test } from 'vitest';
import { listen } from '#main/testing/listen.ts';
import { signManifest } from '#main/testing/signManifest.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace, openRoute } from './support/steer.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
/**
 * Size and hash in the manifest are taken from this same buffer, so they fit what the server
 * sends.
 */
const INSTALLER = Buffer.alloc(100_000, 'installer');

function signedManifest(base: string, version: string): string {
  const file = `Tesvo ${version}.exe`;
  // The file name holds a space: `Tesvo 99.0.0.exe` becomes `Tesvo%2099.0.0.exe` in the address.
  const url = `${base}/tesvo/releases/v${version}/win-x64/${encodeURIComponent(file)}`;
  const sha256 = createHash('sha256').update(INSTALLER).digest('hex');
  const installers = [{ target: 'win-x64', file, url, size: INSTALLER.length, sha256 }];
  return signManifest(privateKey, { version, installers });
}

/** An update server, and a site that refuses to be framed. */
async function startServer() {
  const server = createServer((request, response) => {
    const path = request.url!;
    // `base` is set further down, once the port is known; a request can't come earlier, as nobody
    // has the address yet.
    if (path === '/tesvo/update.json') response.end(signedManifest(base, '99.0.0'));
    else if (path.startsWith('/tesvo/releases/')) response.end(INSTALLER);
    else {
      response.writeHead(200, { 'content-type': 'text/html', 'x-frame-options': 'DENY' });
      response.end(`<title>Site ${path}</title><body style="height: 5000px">`);
    }
  });
  const base = `http://127.0.0.1:${await listen(server)}`;
  return {
    base,
    async [Symbol.asyncDispose]() {
      // Connections kept open would hold back the callback of `close`.
      server.closeAllConnections();
      await new Promise(resolve => server.close(resolve));
    },
  };
}

test('sites keep their place in their tabs and give way to menus; an update leads from the notice to its installer', async () => {
  // Declared before the product, so it is disposed after it and still answers while the product
  // quits.
  await using server = await startServer();
  await using product = await startProduct({
    env: {
      TESVO_UPDATE_BASE: server.base,
      TESVO_UPDATE_TARGET: 'win-x64',
      TESVO_UPDATE_KEY: publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    },
  });
  const { control } = product;
  await enterLocalWorkspace(control);
  const address = () => control.evaluate<string>(`document.querySelector('main input').value`);
  /** The titles of all sites, the shown one last and in brackets. */
  const sites = async () =>
    (await control.call('views'))
      .toSorted((one, other) => Number(one.visible) - Number(other.visible) || one.title.localeCompare(other.title))
      .map(({ title, visible }) => (visible ? `[${title}]` : title))
      .join(' ');

  const tabs = ['/one', '/other'].map(path => `/browser?url=${server.base}${path}`);
  await openRoute(control, tabs, { language: 'en' });
  // One title for two tabs: the second site has no view until its tab is shown.
  await expect.poll(sites).toBe('[Site /one]');
  const [first] = await control.call('views');
  await control.evaluate('scrollTo(0, 700)', first!.id);
  await control.click('main input');
  await control.type(`${server.base}/typed`);
  // The site moves on by itself while an address is being typed; the field must keep the typed
  // text.
  await control.evaluate(`location.href = '/two'`, first!.id);
  await expect.poll(sites).toBe('[Site /two]');
  expect(await address()).toBe(`${server.base}/typed`);
  await control.press('Enter');
  await expect.poll(sites).toBe('[Site /typed]');
  // A site has its title before it has its height.
  await expect.poll(() => control.evaluate('window.kept = true, scrollTo(0, 700), scrollY', first!.id)).toBe(700);

  await control.click('header [data-active="false"] button');
  await expect.poll(sites).toBe('Site /typed [Site /other]');
  await control.click('header [data-tab-id] button', 'Site /typed');
  await expect.poll(sites).toBe('Site /other [Site /typed]');
  expect(await control.evaluate('[scrollY, window.kept]', first!.id)).toEqual([700, true]);
  for (const menu of ['Help', 'Tasks', 'Switch language']) {
    // While jobs run, the tasks' button shows their number.
    await control.click(`header button[title="${menu}"]`);
    // No brackets: with a menu open neither site is visible, and the titles alone decide the
    // order.
    await expect.poll(sites, { message: menu }).toBe('Site /other Site /typed');
    await control.press('Escape');
    await expect.poll(sites, { message: menu }).toBe('Site /other [Site /typed]');
  }
  // Neither the desktop's dialog nor the page's message lies under the site.
  await control.click('header button', 'Help');
  await control.click('[role="menuitem"]', 'Export diagnostics package');
  await expect.poll(() => control.call('dialogs')).toHaveLength(1);
  await control.press('Enter');
  await control.click('output button', 'Close');
  await control.press('F5');
  // The reload drops the view of the tab that is not shown.
  await expect.poll(sites).toBe('[Site /typed]');

  await control.evaluate('window.qan.updates.check()');
  await control.click('aside button', 'Updates');
  await control.click('[role="dialog"] button', 'Download update');
  await control.waitFor(`document.querySelector('[role="dialog"]').textContent.includes('Ready to install')`);
  // The dialog is still open, so the site stays hidden.
  expect(await sites()).toBe('Site /typed');
});
