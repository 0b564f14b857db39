// Format, types, lint with import directions, what nobody uses: seconds, before every commit.
import { spawn } from 'node:child_process';

const checks: Record<string, string[]> = {
  format: ['oxfmt', '--check', '.'],
  'types of host and tools': ['tsc', '-p', 'tsconfig.json'],
  'types of the page': ['tsc', '-p', 'renderer/tsconfig.json'],
  lint: ['oxlint'],
  'what nobody uses': ['knip', '--no-progress', '--no-config-hints'],
};

export async function runChecks(): Promise<boolean> {
  const results = await Promise.all(
    Object.entries(checks).map(
      ([name, [program, ...args]]) =>
        new Promise<boolean>(resolve => {
          const started = performance.now();
          const child = spawn(program!, args, {
            stdio: ['ignore', 'pipe', 'pipe'],
            shell: process.platform === 'win32',
          });
          let output = '';
          child.stdout.on('data', (chunk: Buffer) => (output += chunk.toString()));
          child.stderr.on('data', (chunk: Buffer) => (output += chunk.toString()));
          child.on('close', code => {
            const seconds = ((performance.now() - started) / 1000).toFixed(1);
            console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`);
            if (code !== 0) console.log(output);
            resolve(code === 0);
          });
        }),
    ),
  );
  return results.every(Boolean);
}

if (import.meta.main) process.exitCode = (await runChecks()) ? 0 : 1;
