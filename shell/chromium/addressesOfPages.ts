import { mkdirSync, rmSync, watch } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { delimiter, join } from 'node:path';

export interface AddressesOfPages {
  /** What the browser's environment needs for it. */
  environment: NodeJS.ProcessEnv;
  stop(): void;
}

/**
 * A page can open a mail address without any click, and the browser would hand it at once to the system's opener,
 * attachments included. So the browser is given a program of ours in the opener's place, which leaves such addresses in
 * `folder`.
 */
export function takeAddresses(folder: string, open: (address: string) => void): AddressesOfPages {
  // What an earlier run has left there belongs to nobody.
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const take = async (file: string) => {
    try {
      const address = await readFile(file, 'utf8');
      await rm(file);
      open(address);
    } catch {
      // It was taken already.
    }
  };
  const watcher = watch(folder, (_event, name) => name && !name.startsWith('.') && void take(join(folder, name)));
  watcher.on('error', error => console.warn('[shell]', error));
  const path = [join(import.meta.dirname, 'opener'), process.env['PATH']].filter(Boolean).join(delimiter);
  return { environment: { PATH: path, TESVO_ADDRESSES: folder }, stop: () => watcher.close() };
}
