// Everything that must hold: checks, unit tests, and tests through the real window, with a last line that counts them.
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runChecks } from './check.ts';
import { ensurePrograms } from './machine.ts';
import { ensurePage } from './page.ts';

ensurePrograms({ virtualDisplay: true });
const checksPassed = await runChecks();
await ensurePage();

const folder = mkdtempSync(join(tmpdir(), 'tesvo-test-'));
const report = join(folder, 'report.json');
const run = spawnSync(
  'vitest',
  [
    'run',
    '--reporter=dot',
    '--silent=passed-only',
    '--reporter=json',
    `--outputFile.json=${report}`,
    ...process.argv.slice(2),
  ],
  { stdio: 'inherit', shell: process.platform === 'win32' },
);
let passed = 0;
let failed = 0;
let skipped = 0;
try {
  const result = JSON.parse(readFileSync(report, 'utf8')) as Record<string, number>;
  passed = result.numPassedTests ?? 0;
  failed = result.numFailedTests ?? 0;
  skipped = (result.numPendingTests ?? 0) + (result.numTodoTests ?? 0);
} catch (error) {
  console.error('The test run left no report:', error);
}
rmSync(folder, { recursive: true, force: true });
if (!checksPassed) console.log('The checks above failed.');
console.log(`${passed} passed, ${failed} failed, ${skipped} skipped`);
process.exitCode = checksPassed && run.status === 0 && passed > 0 ? 0 : 1;
