import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { StorageUsage } from '#bridge/diagnostics.ts';
import { desktop, userDataPath } from '../desktop.ts';
import { engineFolder } from '../engine/engineFolder.ts';
import { getEngineDataDir } from '../engine/programs/postgresCredentials.ts';
import { tesvoLogDir } from '../log/mainLog.ts';

/** The web caches that the page's engine keeps. */
const CACHE_DIRS = ['Cache', 'Code Cache', 'GPUCache', 'DawnGraphiteCache', 'DawnWebGPUCache', 'Shared Dictionary'];
const ENGINE_LOG = /\.log(?:\.\d+)?$|\.\d+\.log$/;

const list = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

/** Bytes of a file, or of all files below a folder. Links count as themselves, unreadable paths as nothing. */
async function du(path: string): Promise<number> {
  const stats = await lstat(path).catch(() => undefined);
  if (!stats?.isDirectory()) return stats?.size ?? 0;
  return duAll((await list(path)).map(name => join(path, name)));
}

async function duAll(paths: string[]): Promise<number> {
  let sum = 0;
  for (const path of paths) sum += await du(path);
  return sum;
}

export async function storageUsage(): Promise<StorageUsage> {
  const engineLogs = (await list(engineFolder())).filter(name => ENGINE_LOG.test(name));
  const data = await du(getEngineDataDir());
  const cache = await duAll(CACHE_DIRS.map(name => join(desktop().path('pageCaches'), name)));
  const logs = await duAll([tesvoLogDir(), ...engineLogs.map(name => engineFolder(name))]);
  const total = await du(userDataPath());
  return { data, cache, logs, other: Math.max(0, total - data - cache - logs) };
}
