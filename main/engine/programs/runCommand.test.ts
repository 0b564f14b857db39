/*
 * Checks with a real child process that runCommand supplies a locale itself: without LC_ALL the
 * child exits with 1, which rejects the call.
 */
import { afterEach, test, vi } from 'vitest';
import { runCommand } from './runCommand.ts';

afterEach(() => vi.unstubAllEnvs());

test('a program finds a language set even when the host was started from the macOS dock, which sets none', async () => {
  for (const name of ['LANG', 'LC_ALL', 'LC_MESSAGES']) vi.stubEnv(name, undefined);
  await runCommand(process.execPath, ['-e', 'process.exit(process.env.LC_ALL ? 0 : 1)']);
});
