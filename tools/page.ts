// Builds what a checkout runs from `dist`, where the sources have changed since the last build.
import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildToolServers } from './toolServers.ts';

export const root = join(import.meta.dirname, '..');

function stampOf(sources: string[]): string {
  const hash = createHash('sha256');
  for (const file of globSync([...sources, 'package-lock.json'], { cwd: root }).sort()) {
    const stat = statSync(join(root, file));
    if (stat.isFile() && !/\.test\.tsx?$/.test(file)) hash.update(`${file} ${stat.size} ${stat.mtimeMs}\n`);
  }
  return hash.digest('hex');
}

async function ensure(name: string, folder: string, sources: string[], build: () => Promise<unknown>): Promise<void> {
  const stamp = stampOf(sources);
  const stampFile = join(root, 'dist', folder, '.sources');
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return;
  console.log(`Building ${name}…`);
  const mode = process.env.NODE_ENV;
  await build();
  // The build sets it for itself; what this process starts afterwards must not inherit it.
  if (mode === undefined) delete process.env.NODE_ENV;
  else process.env.NODE_ENV = mode;
  writeFileSync(stampFile, stamp);
}

/** The tool servers by which the agent reads the bills. */
export const ensureToolServers = (): Promise<void> =>
  ensure("the agent's tool servers", 'mcp', ['mcp/**/*', 'common/**/*', 'tools/toolServers.ts'], buildToolServers);

/** The page, and what the host starts beside it. */
export async function ensurePage(): Promise<void> {
  await ensure('the page', 'renderer', ['renderer/**/*', 'common/**/*', 'bridge/**/*', 'vite.config.ts'], async () => {
    const { build } = await import('vite');
    await build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });
  });
  await ensureToolServers();
}
