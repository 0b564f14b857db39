// The user's files that could not be read, until the page has told of them.
import { app, type DamagedFile } from '#bridge/app.ts';
import { push } from './handle.ts';

let untold: DamagedFile[] = [];

/** `path`: where the file lies now. Nothing that can't be read is removed. */
export function tellOfDamage(what: DamagedFile['what'], path: string): void {
  untold.push({ what, path });
  push(app.onFileDamaged);
}

/** `last`: the page that asks will stay, and nobody needs to hear of them again. */
export function damagedFiles(last: boolean): DamagedFile[] {
  const files = untold;
  if (last) untold = [];
  return files;
}
