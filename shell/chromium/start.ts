// The program's entry where the installed browser draws it.
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

enableCompileCache(join(import.meta.dirname, '..', '..', 'node_modules', '.cache', 'host'));
const { begin } = await import('./beginning.ts');
const beginning = begin();
const { ChromiumShell } = await import('./chromiumShell.ts');
const { startHost } = await import('#main/start.ts');
await startHost(new ChromiumShell(beginning));
