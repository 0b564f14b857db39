import { spawn, type ChildProcess } from 'node:child_process';
import type { Socket } from 'node:net';

/** Reads until the host's end closes the pipe. */
const WAIT = 'read -r _; ';

/**
 * Lets a process end soon after a host that was killed and could stop nothing. It is given five seconds to end by itself.
 * On Windows the system does it for every child.
 */
export function endWithHost(child: ChildProcess): void {
  if (child.pid === undefined) return;
  const callOff = guard(`${WAIT} kill "$0" && sleep 5 && kill -KILL "$0"`, [String(child.pid)]);
  child.once('exit', callOff);
}

/** Runs a command soon after a host that was killed. Answers how to call it off. Windows does without it. */
export const runAfterHost = (program: string, args: string[]): (() => void) =>
  guard(`${WAIT} exec "$0" "$@"`, [program, ...args]);

/** A shell does the waiting. */
function guard(script: string, args: string[]): () => void {
  if (process.platform === 'win32') return () => {};
  const waiting = spawn('/bin/sh', ['-c', script, ...args], {
    stdio: ['pipe', 'ignore', 'ignore'],
    env: { PATH: '/usr/bin:/bin' },
    cwd: '/',
    // Whoever ends the host's whole group doesn't end the guard.
    detached: true,
  });
  // Without a guard everything works all the same.
  waiting.on('error', () => {});
  waiting.unref();
  (waiting.stdin as Socket).unref();
  return () => void waiting.kill('SIGKILL');
}
