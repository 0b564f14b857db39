/*
 * Runs the shared contract against `ChromiumShell` on a virtual display, one test for each entry.
 * The steps share the window that `beforeAll` opens and run in the object's order, so later ones
 * see what earlier ones left in the page.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, test } from 'vitest';
import { startVirtualDisplay } from '../tools/machine.ts';
import { ChromiumShell } from './chromium/chromiumShell.ts';
import { contract, openContractWindow } from './contract.ts';

const folder = mkdtempSync(join(tmpdir(), 'tesvo-shell-'));
let opened: Awaited<ReturnType<typeof openContractWindow>>;
let display: Awaited<ReturnType<typeof startVirtualDisplay>>;

beforeAll(async () => {
  display = await startVirtualDisplay();
  // Set before the shell is constructed, so that it starts with these folders.
  Object.assign(process.env, {
    ...display.environment,
    HOME: folder,
    XDG_CONFIG_HOME: join(folder, 'config'),
    TESVO_USER_DATA: join(folder, 'data'),
  });
  opened = await openContractWindow(new ChromiumShell());
});

afterAll(async () => {
  await opened?.close();
  display.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

describe('the desktop drawn by a browser', () => {
  for (const [name, step] of Object.entries(contract)) test(name, () => step(opened));
});
