import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isProcessAlive } from '../../isProcessAlive.ts';

export interface TurnFolder {
  path: string;
  remove: () => Promise<void>;
}

/** Behind the kind stands the host that made it. */
const NAME = /^(?:codex-attach|tesvo-codebuddy)-(\d+)-/;

/** A folder that lasts as long as a turn, for what a coding tool reads. */
export async function makeTurnFolder(
  kind: 'codex-attach' | 'tesvo-codebuddy',
  temporaryFolder = tmpdir(),
): Promise<TurnFolder> {
  const path = await mkdtemp(join(temporaryFolder, `${kind}-${process.pid}-`));
  const remove = () =>
    rm(path, { recursive: true, force: true, maxRetries: 3 }).catch((error: unknown) =>
      console.warn('[agent] The folder of a turn could not be removed:', error),
    );
  return { path, remove };
}

/** Those that killed hosts have left, with the user's documents in them. */
export async function lostTurnFolders(): Promise<string[]> {
  const temporaryFolder = tmpdir();
  const names = await readdir(temporaryFolder).catch(() => []);
  return names
    .filter(name => {
      const host = Number(NAME.exec(name)?.[1]);
      // A number comes back: this host may have it now.
      return host && (host === process.pid || !isProcessAlive(host));
    })
    .map(name => join(temporaryFolder, name));
}
