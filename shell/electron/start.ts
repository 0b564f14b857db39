// The entry of the installed program.
import { app, dialog } from 'electron';
import { startHost } from '#main/start.ts';
import { ElectronShell } from './electronShell.ts';

startHost(new ElectronShell()).catch((error: unknown) => {
  console.error('[host]', error);
  // Without a window or a terminal nobody would learn of it, and the next start would find this one in its way.
  dialog.showErrorBox('Tesvo could not start', String(error));
  app.exit(1);
});
