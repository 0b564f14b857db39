// The program's entry where the installed browser draws it.
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';

enableCompileCache(join(import.meta.dirname, '..', '..', 'node_modules', '.cache', 'host'));
const { ChromiumShell } = await import('./chromiumShell.ts');
const shell = new ChromiumShell();
// The browser takes longest to come, so it starts before the host's modules are loaded.
shell.startBrowser();
const { startHost } = await import('#main/start.ts');
await startHost(shell);
