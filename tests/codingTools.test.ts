/*
 * Checks that a prompt sent through the page's agent interface is answered both by a command line
 * tool and by a configured API provider. A stub script takes the place of the Codex program and a
 * local fake vendor that of the API. Both are set up before the product starts, and both must
 * outlive it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { EngineInfo } from '#bridge/agent.ts';
import { startFakeVendor } from '#main/agent/testing/fakeVendor.ts';
import { startProduct } from './support/product.ts';
import { enterLocalWorkspace } from './support/steer.ts';

const STUB = join(import.meta.dirname, '..', 'main', 'agent', 'codex', 'testing', 'stubCodex.ts');

test('signed-in tools answer as the API providers do, Claude Code from the bills too', async () => {
  const vendor = await startFakeVendor();
  const kept = mkdtempSync(join(tmpdir(), 'tesvo-tools-'));
  const codex = join(kept, 'codex');
  // The wrapper makes the TypeScript stub startable as a single executable file: exec replaces the
  // shell with the current Node binary, and the mode sets the execute bits.
  writeFileSync(codex, `#!/bin/sh\nexec '${process.execPath}' '${STUB}'\n`, { mode: 0o755 });
  mkdirSync(join(kept, 'home', '.codex'), { recursive: true });
  writeFileSync(join(kept, 'home', '.codex', 'auth.json'), '{}');
  // The block ends the product's life: it is disposed of at the closing brace, before its folder
  // is deleted and the vendor stops.
  {
    await using product = await startProduct({ kept, env: { QAN_CODEX_PATH: codex } });
    const { control } = product;
    await enterLocalWorkspace(control);
    const engines = await control.evaluate<EngineInfo[]>('window.qan.agent.engines.list()');
    expect(engines.map(({ id, available }) => `${id} ${available}`)).toEqual([
      'claude false',
      'codex true',
      'codebuddy false',
    ]);
    // The engine is inserted as JavaScript source, not as a string. It can therefore be a quoted
    // id or an awaited call that saves a provider and yields the engine to use. Each question gets
    // a new session, whose last message is the answer; a failed run returns its error text
    // instead.
    const ask = (engine: string, prompt: string) =>
      control.evaluate<string>(`(async () => {
        const { engines, send, sessions } = window.qan.agent;
        await engines.setDefaults({ engine: ${engine}, model: '', webSearch: false });
        const sessionId = (await sessions.create('Accounts')).id;
        const result = await send({ runId: 'run_' + Math.random(), sessionId, prompt: '${prompt}', language: 'en' });
        return result.ok ? (await sessions.get(sessionId)).at(-1).content : result.error;
      })()`);
    expect(await ask("'codex'", 'answer From Codex')).toBe('From Codex!');
    const provider = {
      presetId: 'anthropic-compat',
      name: 'Claude elsewhere',
      channel: 'anthropic',
      region: 'intl',
      apiKey: 'key',
      baseUrl: vendor.url,
      models: ['large'],
    };
    const saved = `await window.qan.agent.providers.save(${JSON.stringify(provider)})`;
    expect(await ask(saved, 'call qan_accounts')).toContain('Larkfield Shop');
  }
  rmSync(kept, { recursive: true, force: true });
  await vendor.stop();
});
