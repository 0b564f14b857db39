/*
 * Exercises the engine manager against real child processes: a small JavaScript program is written
 * into the fake shell's user data folder and spawned in place of the engine. The manager then
 * probes a loopback port over real HTTP, while the program's output ends up in the startup log and
 * in the engine's log file, where the tests look for it. Shell and manager are module variables
 * renewed for each test, and the clean-up stops the manager before it deletes the folder that the
 * process runs from.
 */
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { getStartupLog } from '../../log/startupLog.ts';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { listen } from '../../testing/listen.ts';
import { getFreePort } from './ports.ts';
import { ENGINE_LOG_MAX, engineLogFile, QanManager, type QanStartOptions } from './qanManager.ts';

let shell: ReturnType<typeof startFakeShell>;
let manager: QanManager;

/** Starts an engine whose whole program is given; `serve(answer)` listens on its port. */
async function start(program: string, options: Partial<QanStartOptions> = {}) {
  // The ending matters: spawnProgram runs `.mjs` on the host's own runtime, and the import in the
  // program below needs a module.
  const file = join(shell.userData, 'engine.mjs');
  writeFileSync(
    file,
    `import { createServer } from 'node:http';
     const serve = answer => createServer(answer).listen(process.env.RK_GIN_0_PORT, '127.0.0.1');
     const print = text => new Promise(done => process.stdout.write(text, done));
     ${program}`,
  );
  manager = new QanManager(file);
  // Outgoing connections of other programs get none of these ports.
  const port = await getFreePort(20_000, 32_000);
  return manager.start({ port, pgAddr: '127.0.0.1:1', pgUser: 'u', pgPass: 'p', ...options });
}

beforeEach(() => {
  shell = startFakeShell();
});
afterEach(async () => {
  await manager.stop();
  rmSync(shell.userData, { recursive: true, force: true });
});

// The doubled backslashes survive into the child's source, which turns them into the real line
// ending. The manager trims each line, so the `\r` doesn't hide the marker.
test.each([
  ['TESVO_STARTUP_ERROR permanent\\r\\n', true],
  ['TESVO_STARTUP_ERROR perhaps\\n', false],
])('an engine that prints %j and exits may not be tried again: %s', async (text, nonRetryable) => {
  await expect(start(`await print('${text}'); process.exit(1);`)).rejects.toMatchObject({
    message: 'qan process exited before becoming healthy',
    nonRetryable,
  });
});

test('an engine that accepts and never answers ends with the time for the whole start', async () => {
  // In this process, since a program of its own may itself need longer to start.
  const silent = createServer((request, response) => request.url === '/rk/v1/alive' && response.end());
  const port = await listen(silent);
  onTestFinished(() => void silent.close());
  const started = performance.now();
  // The idle timer keeps the child running, since a child that exits would fail the start with
  // another message. The API gets what the alive phase has left of the 3000 ms; without this
  // option it would have 60 s of its own.
  const alive = start(`setTimeout(() => {}, 60_000);`, { port, startupTimeoutMs: 3000 });
  await expect(alive).rejects.toThrow(/\/v1\/qan\/login did not become ready on port \d+ within \d+ms/);
  expect(performance.now() - started).toBeLessThan(10_000);
});

test('the API is ready when it answers JSON, be it a refusal; stages and output arrive unbroken', async () => {
  const stages: string[] = [];
  // The stage name is cut after `wait` while stderr prints a line in between, and the euro sign is
  // cut after two of its three bytes. The first two login probes get a 404 page; the third gets
  // status 400 with JSON, which counts as ready.
  await start(
    `let asked = 0;
     const pause = () => new Promise(done => setTimeout(done, 20));
     await print('  TESVO_STARTUP wait'); process.stderr.write('GET /v1/qan/login [404]\\n'); await pause();
     await print('ing-lock \\nTESVO_STARTUP initializing\\nTESVO_STARTUP unknown\\n');
     const euro = Buffer.from('password=hunter22 5 €\\n');
     process.stdout.write(euro.subarray(0, -2)); await pause(); process.stdout.write(euro.subarray(-2));
     serve((request, response) => {
       if (request.url === '/rk/v1/alive') return response.end('ok');
       response.writeHead(asked++ < 2 ? 404 : 400).end(asked < 3 ? 'page not found' : '{"code":2001}');
     });`,
    { logName: 'shared-team.log', onStartupStage: stage => stages.push(stage) },
  );
  expect(stages).toEqual(['waiting-lock', 'initializing']);
  expect(getStartupLog('team')).toContain('password=[redacted] 5 €\n');
  // The line about the early 404 is left out of the startup log only. The log file takes the raw
  // chunks and therefore has it.
  expect(getStartupLog('team')).not.toContain('[404]');
  await manager.stop();
  expect(manager.getPort()).toBe(0);
  expect(readFileSync(engineLogFile('shared-team.log'), 'utf8')).toContain('[404]');
});

test('the engine log moves aside before it passes its size', async () => {
  mkdirSync(join(shell.userData, 'local-engine'));
  // Ten bytes are left, so the 100 that the program prints don't fit and the old content has to
  // move to `qan.1.log` whole.
  writeFileSync(engineLogFile(), Buffer.alloc(ENGINE_LOG_MAX - 10, 'a'));
  await expect(start(`await print('x'.repeat(100)); process.exit(0);`)).rejects.toThrow();
  expect(statSync(engineLogFile('qan.1.log')).size).toBe(ENGINE_LOG_MAX - 10);
  expect(readFileSync(engineLogFile(), 'utf8')).toBe(`${'x'.repeat(100)}\n[qan exited code=0 signal=null]\n`);
});

test('a program that cannot be started says why', async () => {
  manager = new QanManager(join(shell.userData, 'missing'));
  // These values are never used by a program. The failed spawn clears the manager's process, and
  // the next probe throws the reason that was kept.
  const options = { port: 1, pgAddr: '', pgUser: '', pgPass: '' };
  await expect(manager.start(options)).rejects.toThrow(/could not be started: .*ENOENT/);
});
