import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  globSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { localDay } from '../days.ts';
import { startDemoEngine } from './startDemoEngine.ts';
import { startPostgres } from './startPostgres.ts';

const root = join(import.meta.dirname, '../..');
const cache = join(root, 'node_modules/.cache/sample-clusters');
const SETTINGS = ['TESVO_DEMO_TODAY', 'TESVO_DEMO_TEAM', 'TESVO_DEMO_WORKSPACE'];

/**
 * The folder of a PostgreSQL cluster in which an engine with this environment has made the sample company, charges
 * included. That takes longer than many a test: it is done once a day, anew when the sources change, and tests copy it.
 */
export async function sampleCluster(environment: Record<string, string> = {}): Promise<string> {
  const settings = Object.fromEntries(SETTINGS.flatMap(name => (environment[name] ? [[name, environment[name]]] : [])));
  const hash = createHash('sha256').update(`${localDay(new Date())} ${JSON.stringify(settings)}`);
  for (const file of globSync('{demo-engine,common}/**/*.ts', { cwd: root, exclude: ['**/*.test.ts'] }).sort()) {
    hash.update(readFileSync(join(root, file)));
  }
  const folder = join(cache, hash.digest('hex'));
  const lock = `${folder}.lock`;
  mkdirSync(cache, { recursive: true });
  while (!existsSync(folder)) {
    if (!takeLock(lock)) await delay(50);
    else if (!existsSync(folder)) await make(folder, settings).finally(() => rmSync(lock));
  }
  return folder;
}

function takeLock(lock: string): boolean {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' });
    return true;
  } catch {
    // Who was ended while it held the lock keeps nobody waiting.
    const holder = existsSync(lock) && Number(readFileSync(lock, 'utf8'));
    if (holder && !isAlive(holder)) rmSync(lock, { force: true });
    return false;
  }
}

function isAlive(processId: number): boolean {
  try {
    return process.kill(processId, 0);
  } catch {
    return false;
  }
}

async function make(folder: string, settings: Record<string, string>): Promise<void> {
  const postgres = await startPostgres();
  const engine = await startDemoEngine(postgres, settings);
  while (!engine.output().includes('charges posted')) await delay(50);
  await engine.stop();
  const draft = `${folder}.new`;
  await postgres.stop(data => {
    rmSync(draft, { recursive: true, force: true });
    cpSync(data, draft, { recursive: true });
  });
  renameSync(draft, folder);
  // Nobody copies those of earlier days any more.
  for (const name of readdirSync(cache)) {
    const other = join(cache, name);
    const { mtimeMs = Infinity } = statSync(other, { throwIfNoEntry: false }) ?? {};
    if (mtimeMs < Date.now() - 2 * 86_400_000) rmSync(other, { recursive: true, force: true });
  }
}
