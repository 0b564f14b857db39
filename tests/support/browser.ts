import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';

/** Stands in the place of the system's browser: it only notes what it was asked to open. */
export function startBrowser() {
  const folder = mkdtempSync(join(tmpdir(), 'tesvo-browser-'));
  const opened = join(folder, 'opened');
  const program = join(folder, 'xdg-open');
  writeFileSync(program, `#!/bin/sh\nprintf %s "$1" > '${opened}.part' && mv '${opened}.part' '${opened}'\n`);
  chmodSync(program, 0o755);
  return {
    path: `${folder}:${process.env.PATH}`,
    /** Signs in on the page that was asked for last, and leads back to the client. */
    async signIn(email: string) {
      while (!existsSync(opened)) await delay(25);
      const page = readFileSync(opened, 'utf8');
      rmSync(opened);
      const body = new URLSearchParams({ email, password: 'a long password' });
      const back = (await fetch(page, { method: 'POST', body, redirect: 'manual' })).headers.get('location')!;
      return (await fetch(back)).status;
    },
    close: () => rmSync(folder, { recursive: true, force: true }),
  };
}
