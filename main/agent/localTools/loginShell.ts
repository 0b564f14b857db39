import { spawn, spawnSync, type SpawnSyncOptionsWithStringEncoding } from 'node:child_process';
import { once } from 'node:events';

const TIME_LIMIT = 3000;
/** A login shell that reads all its files and tells what came of them. */
const TELL_ENVIRONMENT = ['-lic', 'command env -0'];
const shellOf = (env: NodeJS.ProcessEnv) => env.SHELL || '/bin/zsh';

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
  const { pid, status, stdout, error } = spawnSync(shellOf(env), TELL_ENVIRONMENT, options);
  if (error && pid) endGroup(pid);
  return status === 0 && !error ? parseEnvironment(stdout) : {};
}

/** The same, while the host goes on working: some people's shells take a second. */
export async function askLoginShell(env: NodeJS.ProcessEnv): Promise<Record<string, string>> {
  const child = spawn(shellOf(env), TELL_ENVIRONMENT, { env, stdio: ['ignore', 'pipe', 'ignore'], detached: true });
  const timer = setTimeout(() => {
    if (child.pid) endGroup(child.pid);
    // What has left the group may hold the output open for ever.
    child.stdout.destroy();
  }, TIME_LIMIT);
  let output = '';
  child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text));
  try {
    const [status] = (await once(child, 'close')) as [number | null];
    return status === 0 ? parseEnvironment(output) : {};
  } catch {
    return {};
  } finally {
    clearTimeout(timer);
  }
}

/** What the shell's files had started hangs on without it. */
function endGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGKILL');
  } catch {
    // Nothing was left.
  }
}
