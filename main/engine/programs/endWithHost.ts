import { spawn, type ChildProcess } from 'node:child_process';
import type { Socket } from 'node:net';

/** Reads until the host's end closes the pipe. The process is given five seconds to end by itself. */
const GUARD = 'read -r _; kill "$0" && sleep 5 && kill -KILL "$0"';

/**
 * Lets a process end soon after a host that was killed and could stop nothing. A shell waits for that; on Windows the
 * system does it for every child.
 */
export function endWithHost(child: ChildProcess): void {
  if (process.platform === 'win32' || child.pid === undefined) return;
  const guard = spawn('/bin/sh', ['-c', GUARD, String(child.pid)], {
    stdio: ['pipe', 'ignore', 'ignore'],
    env: { PATH: '/usr/bin:/bin' },
    cwd: '/',
    // Whoever ends the host's whole group doesn't end the guard.
    detached: true,
  });
  // Without a guard the process works all the same.
  guard.on('error', () => {});
  guard.unref();
  (guard.stdin as Socket).unref();
  child.once('exit', () => guard.kill('SIGKILL'));
}
