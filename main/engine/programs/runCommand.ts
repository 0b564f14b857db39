import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { spawnProgram } from './spawnProgram.ts';

/**
 * A program that was started from the macOS dock has no language set, and without one PostgreSQL refuses to start there.
 */
export const LANGUAGE = { LC_ALL: 'C' };

/**
 * Runs a program to its end, with `input` to read. It fails when the program does, unless `ignoreErrors`, or when it can't
 * be started.
 */
export async function runCommand(
  program: string,
  args: string[],
  { ignoreErrors = false, input }: { ignoreErrors?: boolean; input?: string } = {},
): Promise<void> {
  const env = { ...process.env, ...LANGUAGE };
  const child = spawnProgram(program, args, { stdio: [input ? 'pipe' : 'ignore', 'ignore', 'pipe'], env });
  // A program that can't be started or ends early hears nothing of it.
  child.stdin?.on('error', () => {}).end(input);
  let complaint = '';
  child.stderr!.setEncoding('utf8').on('data', text => (complaint = (complaint + text).slice(-2000)));
  const closed = once(child, 'close');
  // A server that the program leaves behind may hold the pipe open, so its end isn't waited for long.
  const [code] = (await Promise.race([once(child, 'exit'), closed])) as [number | null];
  if (code !== 0 && !ignoreErrors) {
    await Promise.race([closed, sleep(200)]);
    const failure = `${program} ${args.join(' ')} exited with code ${code}`;
    throw new Error([failure, complaint.trim()].filter(Boolean).join('\n'));
  }
  child.stderr!.destroy();
}
