import { expect, test } from 'vitest';
import { sampleCluster } from '#demo-engine/testing/sampleCluster.ts';
import { startDemoEngine } from '#demo-engine/testing/startDemoEngine.ts';
import { startPostgres } from '#demo-engine/testing/startPostgres.ts';
import { startBrowser } from './support/browser.ts';
import { startProduct } from './support/product.ts';
import { openRoute } from './support/steer.ts';

test('from the own machine to a remote engine, through its sign-in, its read-only guard, and back', async () => {
  const postgres = await startPostgres(await sampleCluster());
  const engine = await startDemoEngine(postgres);
  const browser = startBrowser();
  // Disposed when the function's block ends, which is after the finally below has run.
  await using product = await startProduct({ env: { PATH: browser.path } });
  const { control } = product;
  // Waits for the whole change of workspace: the page takes input again, the sidebar names the
  // workspace, and the navigation has more than four entries. Clicking earlier could hit the page
  // that is being replaced.
  const home = (name: string) =>
    control.waitFor(
      `!document.getElementById('root').inert && document.querySelector('aside')?.textContent.includes('${name}') &&
        document.querySelectorAll('nav li').length > 4`,
      { timeoutMs: 60_000 },
    );
  // The click on the label puts the focus into its field, and the typed text goes wherever the
  // focus is.
  const fill = async (label: string, text: string) => {
    await control.click('label', label);
    await control.type(text);
  };
  try {
    // The clicks below find their targets by English text. Later calls of openRoute leave the
    // language out, because it is merged over the stored settings and so stays.
    await openRoute(control, '/workspaces', { language: 'en' });
    await control.click('section[aria-label="Local"] button', 'Switch');
    await home('Local engine');

    await control.click('aside button[aria-haspopup="menu"]');
    await control.click('[role="menuitem"]', 'Manage workspaces');
    await control.click('button', 'Add workspace');
    await control.click('[role="menuitem"]', 'Remote Qan');
    await fill('Name', 'Fernhill');
    await fill('Console URL', `http://127.0.0.1:${engine.port}`);
    await control.click('[role="dialog"] button', 'Test connection');
    await control.waitFor(`document.querySelector('[role="dialog"] output')?.textContent === 'Reachable'`);
    await control.click('[role="dialog"] button', 'Add');

    await control.click('section[aria-label="Fernhill"] button', 'Sign in to workspace');
    await control.click('[role="dialog"] button', 'Sign in with browser');
    // This is the status of the page that the sign-in leads back to, not of the sign-in form
    // itself.
    expect(await browser.signIn('mara@fernhill.test')).toBe(200);
    await home('Fernhill');

    const write = () => {
      const request = { method: 'POST', path: '/v1/qan/exchange/currencies', body: {}, auth: true, mutation: true };
      return control.evaluate(`window.qan.api.request(${JSON.stringify(request)}).then(({ status }) => status)`);
    };
    // Counts what reached the engine, whatever the client reported about it.
    const writes = async () => {
      const requests = (await engine.control('GET', '/requests')) as { method: string; path: string }[];
      return requests.filter(({ method, path }) => method === 'POST' && path === '/v1/qan/exchange/currencies').length;
    };
    // The status alone could have come from the engine. Together with a count of zero it shows
    // that the client refused the write itself.
    expect(await write()).toBe(423);
    expect(await writes()).toBe(0);
    const id = await control.evaluate<string>('window.qan.workspace.getActive()');
    await openRoute(control, `/workspaces/${id}`);
    await control.click('label', 'Read-only protection');
    await control.click('form button', 'Save');
    await control.click('[role="dialog"] button', 'Confirm');
    await control.waitFor(`document.querySelector('form output')?.textContent === 'Saved'`);
    // The body is empty, so the engine may well reject it. What counts is that the guard no longer
    // answers.
    expect(await write()).not.toBe(423);
    // Exactly one: the refused write wasn't kept and sent later.
    expect(await writes()).toBe(1);

    // The engine forgets the session: who signs in again finds what they were typing.
    await openRoute(control, '/notifications');
    await control.click('main button', 'SlackBot');
    await fill('Name *', 'half a thought');
    // Revoked between two fields, so the form is half filled when its next request finds the
    // session gone.
    await engine.control('POST', '/revoke');
    await fill('Webhook URL *', 'https://chat.fernhill.test/hook');
    await control.click('[role="dialog"] button', 'Create');
    await control.click('main button', 'Sign in to Fernhill');
    await control.click('[role="dialog"] button', 'Sign in with browser');
    expect(await browser.signIn('mara@fernhill.test')).toBe(200);
    // The dialog has to be open again with its text, though signing in came between.
    await control.waitFor(`document.querySelector('[role="dialog"] input')?.value === 'half a thought'`);

    await engine.control('POST', '/revoke');
    await openRoute(control, '/');
    await control.click('main button', 'Back to workspaces');
    // Going back leaves the workspace in the list; it is only no longer the active one.
    await control.waitFor(`!!document.querySelector('section[aria-label="Fernhill"]')`);
    expect(await control.evaluate('window.qan.workspace.getActive()')).toBe('');
  } finally {
    browser.close();
    await engine.stop();
    await postgres.stop();
  }
});
