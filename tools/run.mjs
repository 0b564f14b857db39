// The door behind every npm script. It runs on whatever Node.js the machine has, installs the packages when they are
// missing or outdated, and hands over to the project's own Node.js, which comes with them.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const windows = process.platform === 'win32';
const bin = join(root, 'node_modules', '.bin');
const stamp = join(root, 'node_modules', '.tesvo-lock');
const [command = 'start', ...args] = process.argv.slice(2);

const lock = createHash('sha256')
  .update(readFileSync(join(root, 'package-lock.json')))
  .digest('hex');
const installed = existsSync(stamp) ? readFileSync(stamp, 'utf8') : '';
if (installed !== lock) {
  console.log('Installing packages (only when they have changed)…');
  // A folder that is already there is brought up to date in place: a running product goes on using it.
  const action = existsSync(bin) ? 'install' : 'ci';
  const result = spawnSync('npm', [action, '--no-fund', '--no-audit', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: windows,
    env: { ...process.env, PATH: bin + delimiter + (process.env.PATH ?? '') },
  });
  if (result.status !== 0) {
    console.error('The packages could not be installed (see above). Is the npm registry reachable?');
    process.exit(result.status ?? 1);
  }
  writeFileSync(stamp, lock);
}

const node = join(root, 'node_modules', 'node', 'bin', windows ? 'node.exe' : 'node');
if (!existsSync(node)) {
  console.error(
    'The packages hold no Node.js for this machine: was the install script of the package "node" refused? Run: npm rebuild node',
  );
  process.exit(1);
}
const child = spawn(node, [join(root, 'tools', `${command}.ts`), ...args], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, PATH: bin + delimiter + (process.env.PATH ?? '') },
});
// Ctrl+C reaches the child by itself; what is meant for this process alone is handed on.
process.on('SIGINT', () => {});
for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
child.on('exit', (status, signal) => process.exit(status ?? (signal === 'SIGINT' ? 130 : 1)));
