// The program's entry where the installed browser draws it.
import { startHost } from '#main/start.ts';
import { ChromiumShell } from './chromiumShell.ts';
import { listenForControl } from './control.ts';

const shell = new ChromiumShell();
const control = process.env['TESVO_CONTROL'];
if (control) listenForControl(shell, control);
await startHost(shell);
