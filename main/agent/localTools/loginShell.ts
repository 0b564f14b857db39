import { spawnSync, type SpawnSyncOptionsWithStringEncoding } from 'node:child_process';

const TIME_LIMIT = 3000;

/** What `env -0` printed. Pieces without a name are none of ours. */
export function parseEnvironment(output: string): Record<string, string> {
  const entries = output.split('\0').map(entry => [entry.indexOf('='), entry] as const);
  return Object.fromEntries(
    entries
      .filter(([equals]) => equals > 0)
      .map(([equals, entry]) => [entry.slice(0, equals), entry.slice(equals + 1)]),
  );
}

/**
 * The environment that the user's terminals have. A program that was started from the desktop lacks what the shell's
 * own files add, above all to the PATH. Empty when the shell fails or takes too long.
 */
export function readLoginShell(env: NodeJS.ProcessEnv): Record<string, string> {
  const options: SpawnSyncOptionsWithStringEncoding & { detached: boolean } = {
    env,
    stdio: ['ignore', 'pipe', 'ignore'],
    encoding: 'utf8',
    timeout: TIME_LIMIT,
    // Interactive shells ignore the gentler signals.
    killSignal: 'SIGKILL',
    // An interactive shell would take the terminal from which the host was started.
    detached: true,
  };
  const { pid, status, stdout, error } = spawnSync(env.SHELL || '/bin/zsh', ['-lic', 'command env -0'], options);
  if (error && pid) endGroup(pid);
  return status === 0 && !error ? parseEnvironment(stdout) : {};
}

/** What the shell's files had started hangs on without it. */
function endGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // Nothing was left.
  }
}
