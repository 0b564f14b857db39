// The program's entry where the installed browser draws it.
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

enableCompileCache(join(import.meta.dirname, '..', '..', 'node_modules', '.cache', 'host'));
try {
  const { begin } = await import('./beginning.ts');
  const beginning = begin();
  const { ChromiumShell } = await import('./chromiumShell.ts');
  const { startHost } = await import('#main/start.ts');
  await startHost(new ChromiumShell(beginning));
} catch (error) {
  console.error('[host]', error);
  // Without a window nobody would learn of it, and the next start would find this one in its way.
  const { showFailure } = await import('./showFailure.ts');
  await showFailure(error).catch((failure: unknown) => console.error('[shell]', failure));
  process.exit(1);
}
