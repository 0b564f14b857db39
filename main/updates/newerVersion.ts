const RELEASE = /^(\d+)\.(\d+)\.(\d+)$/;
const RUNNING = /^(\d+)\.(\d+)\.(\d+)(-[\w.-]+)?$/;

/** Whether a release is newer than the running version. A release is newer than its own pre-releases. */
export function newerVersion(next: string, current: string): boolean {
  const offered = RELEASE.exec(next);
  const running = RUNNING.exec(current);
  if (!offered || !running) return false;
  for (const part of [1, 2, 3]) {
    const difference = BigInt(offered[part]!) - BigInt(running[part]!);
    if (difference !== 0n) return difference > 0n;
  }
  return running[4] !== undefined;
}
