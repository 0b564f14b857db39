// Builds the page when its sources have changed since the last build.
import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export const root = join(import.meta.dirname, '..');
const stampFile = join(root, 'dist', 'renderer', '.sources');

function sourcesStamp(): string {
  const hash = createHash('sha256');
  const files = globSync(['renderer/**/*', 'common/**/*', 'bridge/**/*', 'vite.config.ts', 'package-lock.json'], {
    cwd: root,
  });
  for (const file of files.sort()) {
    const stat = statSync(join(root, file));
    if (stat.isFile() && !/\.test\.tsx?$/.test(file)) hash.update(`${file} ${stat.size} ${stat.mtimeMs}\n`);
  }
  return hash.digest('hex');
}

export async function ensurePage(): Promise<void> {
  const stamp = sourcesStamp();
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return;
  console.log('Building the page…');
  const { build } = await import('vite');
  const mode = process.env.NODE_ENV;
  await build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });
  // The build sets it for itself; what this process starts afterwards must not inherit it.
  if (mode === undefined) delete process.env.NODE_ENV;
  else process.env.NODE_ENV = mode;
  writeFileSync(stampFile, stamp);
}
