/*
 * Works the window through `window.qan`: the dialog on closing, the end of the product's
 * processes, and views that show outside sites. The second test serves its own pages and follows a
 * view through a listener that pushes into `window.states`. That list dies with its page, so after
 * a reload the listener is registered again.
 */
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { listen } from '#main/testing/listen.ts';
import { processesWith } from '#main/testing/processesWith.ts';
import { startProduct } from './support/product.ts';

test('closing asks; the choice is remembered only when ticked, and quitting mid-start leaves nothing running', async () => {
  await using product = await startProduct();
  const { control, userData } = product;
  const closeWindow = () => control.evaluate('window.qan.win.close()');
  await closeWindow();
  await control.waitFor(`!!document.querySelector('[role="dialog"]')`);
  await control.press('Escape');
  // Otherwise the next look for a dialog could find the one that is still closing.
  await control.waitFor(`!document.querySelector('[role="dialog"]')`);

  // A reload takes the dialog along; the window can be closed all the same.
  await closeWindow();
  await control.waitFor(`!!document.querySelector('[role="dialog"]')`);
  await control.evaluate('setTimeout(() => location.reload()); true');
  // A page that is still loading has no dialog either, hence the second condition.
  await control.waitFor(`!document.querySelector('[role="dialog"]') && !!document.querySelector('#root > *')`);

  await control.evaluate(`window.qan.workspace.setActive('local')`);
  // Quitting has to fall into the start, so the test goes on as soon as the phase is `starting`.
  await control.waitFor(`window.qan.localEngine.getStatus().then(({ phase }) => phase === 'starting')`);
  await closeWindow();
  await control.waitFor(`!!document.querySelector('[role="dialog"] [type="checkbox"]')`);
  await control.click('[role="dialog"] [type="checkbox"]');
  // The connection may break while the product quits, so a failed click is ignored; the poll for
  // processes decides.
  await control.click('[role="dialog"] button', '退出').catch(() => {});
  // Host, browser, engine and database.
  await expect.poll(() => processesWith(userData)).toEqual([]);
  // Read after the processes have ended, when none of them can still write it.
  expect(JSON.parse(readFileSync(join(userData, 'lifecycle.json'), 'utf8'))).not.toHaveProperty('closeBehavior');
});

test('a site that refuses to be framed shows in the window, and ends with the page that placed it', async () => {
  const site = createServer((request, response) => {
    response.writeHead(200, { 'content-type': 'text/html', 'x-frame-options': 'DENY' });
    // The path as title tells the states of the pages apart.
    response.end(`<title>${request.url}</title><body style="height: 5000px">`);
  });
  const base = `http://127.0.0.1:${await listen(site)}`;
  await using product = await startProduct();
  const { control } = product;
  const place = '{ x: 300, y: 200, width: 600, height: 400 }';
  // Looks at the newest state; before the first one arrives there is none, and the wait goes on.
  const last = (condition: string) => control.waitFor(`(state => state && ${condition})(window.states.at(-1))`);
  await control.evaluate(`window.states = []; window.qan.browserView.onState(state => states.push(state)); true`);
  await control.evaluate(`window.qan.browserView.attach('a', '${base}/one', ${place}); true`);
  await last(`state.title === '/one' && !state.loading`);
  await control.evaluate(`window.qan.browserView.navigate('a', { type: 'url', url: '${base}/two' }); true`);
  await last(`state.title === '/two' && state.canGoBack`);
  await control.evaluate(`window.qan.browserView.setVisible('a', false); true`);
  // The id is in use, so its page stays: still `/two` with its history, not `/three`.
  await control.evaluate(`window.qan.browserView.attach('a', '${base}/three', ${place}); true`);
  await last(`state.url === '${base}/two' && state.canGoBack`);

  await control.evaluate('setTimeout(() => location.reload()); true');
  await control.waitFor(`!window.states && !!document.querySelector('#root > *')`);
  await control.evaluate(`window.states = []; window.qan.browserView.onState(state => states.push(state)); true`);
  await control.evaluate(`window.qan.browserView.attach('a', '${base}/four', ${place}); true`);
  // After the reload the same id begins afresh, with `/four` and no way back.
  await last(`state.title === '/four' && !state.canGoBack`);
  site.close();
  site.closeAllConnections();
});
