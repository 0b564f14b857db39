import { spawn, type ChildProcess } from 'node:child_process';
import type { Socket } from 'node:net';

/** Reads until the host's end closes the pipe. */
const SCRIPT = 'read -r _; kill "$0" && sleep 5 && kill -KILL "$0"';

/**
 * Lets a process end soon after a host that was killed and could stop nothing. It is given five seconds to end by itself.
 * On Windows the system does it for every child.
 */
export function endWithHost(child: ChildProcess): void {
  if (child.pid === undefined || process.platform === 'win32') return;
  // A shell does the waiting.
  const waiting = spawn('/bin/sh', ['-c', SCRIPT, String(child.pid)], {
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
  child.once('exit', () => waiting.kill('SIGKILL'));
}
