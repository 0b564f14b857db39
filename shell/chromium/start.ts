// The program's entry where the installed browser draws it.
import { startHost } from '#main/start.ts';
import { ChromiumShell } from './chromiumShell.ts';

await startHost(new ChromiumShell());
