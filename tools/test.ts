// Everything that must hold: checks, unit tests, and tests through the real window, with a last line that counts them.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runChecks } from './check.ts';
import { ensurePrograms } from './machine.ts';
import { ensurePage } from './page.ts';

ensurePrograms({ virtualDisplay: true });
/**
 * Not awaited yet, so that the checks go on beside the page and the tests; their result is taken
 * near the end.
 */
const checks = runChecks();
await ensurePage();

const folder = mkdtempSync(join(tmpdir(), 'tesvo-test-'));
const count = { passed: 0, failed: 0, skipped: 0 };

async function run(name: string, project: string, output: 'inherit' | 'pipe') {
  const report = join(folder, name);
  // The dots go to the terminal and the JSON to a file, so the counts needn't be picked out of
  // mixed output.
  const reporters = ['--reporter=dot', '--silent=passed-only', '--reporter=json', `--outputFile.json=${report}`];
  const child = spawn(
    'vitest',
    ['run', `--project=${project}`, '--passWithNoTests', ...reporters, ...process.argv.slice(2)],
    { stdio: ['inherit', output, output], shell: process.platform === 'win32' },
  );
  const said: Buffer[] = [];
  // An inherited stream is null here, so `said` stays empty for such a run.
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (part: Buffer) => said.push(part));
  // `close` comes when the output streams have ended, while `exit` may come earlier, with the last
  // words still on their way.
  const status = await new Promise(resolve => child.once('close', resolve));
  return { status, report, said: Buffer.concat(said) };
}

// Beside each other, since windows mostly wait. What they say would mix with the other tests' words: it comes afterwards.
const runs = await Promise.all([run('units', '!window', 'inherit'), run('windows', 'window', 'pipe')]);
for (const { report, said } of runs) {
  process.stdout.write(said);
  try {
    const result = JSON.parse(readFileSync(report, 'utf8')) as Record<string, number>;
    count.passed += result.numPassedTests ?? 0;
    count.failed += result.numFailedTests ?? 0;
    count.skipped += (result.numPendingTests ?? 0) + (result.numTodoTests ?? 0);
  } catch (error) {
    console.error('A test run left no report:', error);
  }
}
rmSync(folder, { recursive: true, force: true });
const checksPassed = await checks;
if (!checksPassed) console.log('The checks above failed.');
console.log(`${count.passed} passed, ${count.failed} failed, ${count.skipped} skipped`);
// `--passWithNoTests` lets a project without matching tests end with 0. Asking for a passed test
// makes a filter that matches nothing fail.
process.exitCode = checksPassed && runs.every(({ status }) => status === 0) && count.passed > 0 ? 0 : 1;
