// The entry of the installed program.
import { startHost } from '#main/start.ts';
import { ElectronShell } from './electronShell.ts';

void startHost(new ElectronShell());
