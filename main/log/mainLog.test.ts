import { appendFileSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { diagnostics } from '#bridge/diagnostics.ts';
import { startFakeShell } from '../testing/fakeShell.ts';
import { installMainLog, tesvoLogDir } from './mainLog.ts';
import { appendStartupLog, clearStartupLog, getStartupLog } from './startupLog.ts';

function startLog(earlier = '') {
  const shell = startFakeShell();
  mkdirSync(tesvoLogDir(), { recursive: true });
  if (earlier) appendFileSync(join(tesvoLogDir(), 'tesvo.log'), earlier);
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const stop = installMainLog();
  onTestFinished(() => {
    stop();
    vi.restoreAllMocks();
  });
  return { shell, read: (name = 'tesvo.log') => readFileSync(join(tesvoLogDir(), name), 'utf8') };
}

test('warnings, errors and tagged lines reach the file, without their secrets', () => {
  const { shell, read } = startLog();
  console.log('chatter');
  console.log('[report] %d accounts', 3);
  console.warn('slow');
  console.error('[shared-engine]', new Error('connect postgres://tesvo:hidden@db:5432'), {
    headers: { 'x-api-key': 'k-123456' },
  });
  shell.tell(diagnostics.reportError, `error: ${'x'.repeat(5000)}`);

  const text = read();
  const lines = text.split('\n');
  expect(lines[0]).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+Z LOG \[report\] 3 accounts$/);
  expect(lines[1]).toMatch(/Z WARN slow$/);
  expect(text).toContain('postgres://tesvo:[redacted]@db:5432');
  expect(text).not.toMatch(/chatter|hidden|k-123456/);
  expect(text).toMatch(/Z ERROR \[renderer\] error: x{3993}\n$/);
});

test('the line that would pass 5 MiB starts a new file', () => {
  const { read } = startLog('é'.repeat(2.5 * 1024 * 1024));
  console.warn('over');
  console.warn('next');
  expect(statSync(join(tesvoLogDir(), 'tesvo.1.log')).size).toBe(5 * 1024 * 1024);
  expect(read().split('\n')).toHaveLength(3);
  expect(readdirSync(tesvoLogDir()).sort()).toEqual(['tesvo.1.log', 'tesvo.log']);
});

test('a start-up log keeps the end of what an engine printed, without colours', () => {
  startFakeShell();
  appendStartupLog('local', 'a'.repeat(30_000));
  appendStartupLog('local', '\x1b[31mFATAL\x1b[0m \x1b[36mpassword\x1b[0m=hunter22\n');
  expect(getStartupLog()).toHaveLength(24_000);
  expect(getStartupLog().endsWith('aFATAL password=[redacted]\n')).toBe(true);
  clearStartupLog();
  expect(getStartupLog()).toBe('');
});
