/*
 * Runs an agent in the started product against a fake model vendor on this machine. The provider
 * and the session are set up through the page's own bridge, and the questions that follow share
 * that session. The vendor's record shows what was sent out, while the provider list and the user
 * data show that the key isn't given away.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace } from './support/steer.ts';

const KEY = 'sk-never-written-in-the-clear';

test('a question is answered from the bills of the open workspace, and the key stays where it is', async () => {
  const vendor = await startFakeVendor();
  await using product = await startProduct();
  const { control, userData } = product;
  await enterLocalWorkspace(control);
  const provider = {
    presetId: 'openai-compat',
    name: 'Model',
    channel: 'openai',
    region: 'intl',
    apiKey: KEY,
    baseUrl: `${vendor.url}/v1`,
    models: ['demo-model'],
  };
  // Saving the provider answers the value that becomes the default engine, so it has to come
  // before `setDefaults`. The session's id is kept for the questions below.
  const sessionId = await control.evaluate<string>(`(async () => {
    const { providers, engines, sessions } = window.qan.agent;
    const engine = await providers.save(${JSON.stringify(provider)});
    await engines.setDefaults({ engine, model: '', webSearch: true });
    return (await sessions.create('Accounts')).id;
  })()`);
  // A failed turn answers its error text instead of throwing, so the reason appears in the failed
  // expectation.
  const ask = (prompt: string) =>
    control.evaluate<string>(`(async () => {
      const { send, sessions } = window.qan.agent;
      const turn = { runId: 'run_' + Math.random(), sessionId: '${sessionId}', prompt: '${prompt}', language: 'ja' };
      const result = await send(turn);
      return result.ok ? (await sessions.get(turn.sessionId)).at(-1).content : result.error;
    })()`);

  expect(await ask('call qan_accounts')).toContain('Larkfield Shop');
  // Renamed between two equal questions: the second answer must come from the current data, not
  // from the first one.
  await control.evaluate(`window.qan.api.request({
    method: 'POST', path: '/v1/qan/prov/account/acc-aws-shop', body: { name: 'Renamed Shop' }, auth: true })`);
  expect(await ask('call qan_accounts')).toContain('Renamed Shop');
  expect(vendor.questions()[0]?.system).toContain('Reply in Japanese');
  expect(vendor.requests[0]?.headers.authorization).toBe(`Bearer ${KEY}`);

  const listed = await control.evaluate('window.qan.agent.providers.list()');
  expect(JSON.stringify(listed)).not.toContain(KEY);
  // `grep` ends with status 1 when nothing matches, and `execFileSync` throws for that.
  expect(() => execFileSync('grep', ['-r', '-l', KEY, userData])).toThrow();
  await vendor.stop();
});
