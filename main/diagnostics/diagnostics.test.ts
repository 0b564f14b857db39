import { mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { expect, onTestFinished, test, vi } from 'vitest';
import { diagnostics } from '#bridge/diagnostics.ts';
import type { Workspace } from '#bridge/workspace.ts';
import { startFakeShell, type FakeShellOptions } from '../testing/fakeShell.ts';
import { registerDiagnosticsIpc } from './registerDiagnosticsIpc.ts';

const workspaces: Workspace[] = [
  { id: 'local', name: 'Local', type: 'local' },
  {
    id: 'b1',
    name: 'Head office',
    type: 'remote',
    baseUrl: 'https://mara:hidden-1@costs.fernhill.test',
    readOnly: true,
    proxy: { kind: 'ssh', host: 'bastion', username: 'hidden-2' },
  },
  { id: 'c1', name: 'Team', type: 'shared', sharedDb: { host: 'hidden-3', port: 1, user: 'u', database: 'd' } },
];

function start(options?: FakeShellOptions) {
  const shell = startFakeShell(options);
  const state = { active: 'local', relaunches: 0 };
  registerDiagnosticsIpc(
    {
      localEngineStatus: () => ({ phase: 'running', message: 'Running', qanPort: 4100 }),
      activeWorkspaceId: () => state.active,
      workspaces: () => workspaces,
      sharedStatus: id => ({ id, phase: 'error', error: 'connect postgres://u:hidden-4@db' }),
    },
    () => state.relaunches++,
  );
  const write = (name: string, content: string) => {
    mkdirSync(dirname(join(shell.userData, name)), { recursive: true });
    writeFileSync(join(shell.userData, name), content);
  };
  return { shell, state, write };
}

test('a failed request shows its own log lines, as a whole word', async () => {
  const { shell, state, write } = start();
  expect(await shell.ask(diagnostics.engineErrors, 'req-1')).toBeNull();
  const noise = Array.from({ length: 100 }, (_, index) => `level=error line ${index}`).join('\r\n');
  write(
    'local-engine/qan.log',
    `${noise}\nPANIC: x\nerrors: 0\nrequest_id=req-1 a\nreq-12\nxreq-1\nreq-1 token=hidden\n`,
  );
  expect(await shell.ask(diagnostics.engineErrors, 'req-1')).toBe('request_id=req-1 a\nreq-1 token=[redacted]');
  const recent = (await shell.ask(diagnostics.engineErrors))!.split('\n');
  expect([recent.length, recent[0], recent.at(-1)]).toEqual([60, 'level=error line 41', 'PANIC: x']);
  expect(await shell.ask(diagnostics.engineErrors, 'req.*')).toBeNull();
  state.active = 'b1';
  expect(await shell.ask(diagnostics.engineErrors, 'req-1')).toBeNull();
});

test('the support archive holds every log and no secret', async () => {
  const { shell, write } = start();
  write('logs/tesvo.log', 'WARN token=hidden-5\n');
  write('logs/tesvo.2.log', 'older');
  write('local-engine/qan.log', `dropped token=${'hidden'.repeat(1024 * 1024)}\nkept`);
  write('local-engine/shared-c1.log', 'Authorization: Bearer hidden-6');
  write('local-engine/shared-c1.1.log', 'rotated');
  expect(await shell.ask(diagnostics.export, '2.3')).toEqual({ ok: false, canceled: true });
  expect(shell.dialogs[0]!.defaultPath).toMatch(/downloads.tesvo-diagnostics-\d{8}-\d{6}\.zip$/);

  shell.pick = join(shell.userData, 'support.zip');
  expect(await shell.ask(diagnostics.export, 'v'.repeat(100))).toEqual({ ok: true, path: shell.pick });
  const files = unzipSync(readFileSync(shell.pick));
  expect(Object.keys(files)).toEqual([
    'info.json',
    'logs/tesvo.log',
    'logs/tesvo.2.log',
    'logs/local-engine.log',
    'logs/shared-c1.log',
  ]);
  const all = Object.values(files)
    .map(file => strFromU8(file))
    .join('\n');
  expect(all).not.toMatch(/hidden|dropped/);
  expect(strFromU8(files['logs/local-engine.log']!)).toBe('kept');
  expect(JSON.parse(strFromU8(files['info.json']!))).toMatchObject({
    tesvo: '1.4.0',
    qanEngine: 'v'.repeat(64),
    fake: '1.0',
    localEngine: { phase: 'running', port: 4100 },
    workspaces: [
      { id: 'local' },
      { baseUrl: 'https://mara:[redacted]@costs.fernhill.test' },
      { engine: { phase: 'error' } },
    ],
  });

  shell.pick = join(shell.userData, 'missing', 'support.zip');
  expect(await shell.ask(diagnostics.export)).toMatchObject({ ok: false, error: expect.stringContaining('ENOENT') });
});

test('disk use is told by kind', async () => {
  const { shell, write } = start();
  write('local-engine/pg-data/base/1', 'x'.repeat(1000));
  write('local-engine/qan.1.log', 'x'.repeat(20));
  write('logs/tesvo.log', 'x'.repeat(3));
  write('page/Cache/a/b', 'x'.repeat(500));
  write('workspace/workspaces.json', 'x'.repeat(7));
  symlinkSync('/usr', join(shell.userData, 'x'));
  expect(await shell.ask(diagnostics.usage)).toEqual({ data: 1000, cache: 500, logs: 23, other: 7 + '/usr'.length });
});

test.each([
  { packaged: true, page: ['clearCaches'], relaunches: 1 },
  { packaged: false, page: ['clearCaches', 'reload'], relaunches: 0 },
])('clearing the caches starts afresh (packaged: $packaged)', async ({ packaged, page, relaunches }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => void vi.restoreAllMocks());
  const { shell, state } = start({ packaged });
  await Promise.all([shell.ask(diagnostics.clearCache), shell.ask(diagnostics.clearCache)]);
  expect([shell.page.did, state.relaunches]).toEqual([page, relaunches]);
});

test('a log folder that does not open tells why', async () => {
  const { shell } = start();
  await shell.ask(diagnostics.openLogs, 'engine');
  expect(shell.opened).toEqual([join(shell.userData, 'local-engine')]);
  shell.openError = 'No file manager';
  await expect(shell.ask(diagnostics.openLogs)).rejects.toThrow(/^No file manager$/);
});
