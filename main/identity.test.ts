import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { getIdentity, onIdentityChanged, watchIdentity } from './identity.ts';
import { startFakeShell } from './testing/fakeShell.ts';

test('the first run makes an address that stays; an edit of the file is heard', async () => {
  const file = join(startFakeShell().userData, 'identity.json');
  const first = getIdentity();
  expect(first).toMatch(/^[a-z0-9._-]+@[0-9a-f]{8}\.tesvo\.local$/);
  expect(getIdentity()).toBe(first);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ email: first });

  onTestFinished(watchIdentity(20));
  const heard = new Promise<void>(resolve => onIdentityChanged(resolve));
  writeFileSync(file, '{"email": "mara@fernhill.test"}');
  await heard;
  expect(getIdentity()).toBe('mara@fernhill.test');

  writeFileSync(file, '{"email": ');
  expect(getIdentity()).toBeUndefined();
  expect(readFileSync(file, 'utf8')).toBe('{"email": ');

  vi.stubEnv('TESVO_USER_EMAIL', 'ops@fernhill.test');
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(getIdentity()).toBe('ops@fernhill.test');
});
