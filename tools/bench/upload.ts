// Uploading a large bill file must not hold it in memory.
import { rmSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { bills } from '#bridge/bills.ts';
import { workspace } from '#bridge/workspace.ts';
import { registerApiProxyIpc } from '#main/engine/registerApiProxyIpc.ts';
import { startFakeShell } from '#main/testing/fakeShell.ts';
import { listen } from '#main/testing/listen.ts';
import { registerWorkspaceIpc } from '#main/workspace/registerWorkspaceIpc.ts';
import type { BenchRow } from '../bench.ts';
import { memoryGrownBy } from './support/memoryGrownBy.ts';

const SIZE_MB = 500;

export async function rows(): Promise<BenchRow[]> {
  const shell = startFakeShell();
  registerApiProxyIpc();
  registerWorkspaceIpc();
  const engine = createServer((request, response) => {
    request.resume().once('end', () => response.end('{"code":0}'));
  });
  const baseUrl = `http://127.0.0.1:${await listen(engine)}`;
  const { id } = await shell.ask(workspace.add, { name: 'Bench', baseUrl, readOnly: false });
  await shell.ask(workspace.setActive, id);
  shell.pick = join(shell.userData, 'bill.zip');
  writeFileSync(shell.pick, '');
  truncateSync(shell.pick, SIZE_MB * 1024 ** 2);

  const measured = await memoryGrownBy(async () => {
    const result = await shell.ask(bills.uploadRawBill, 'account');
    if (!result.ok) throw new Error(result.error);
  });
  engine.close();
  rmSync(shell.userData, { recursive: true, force: true });
  return [{ name: `host memory grown by a ${SIZE_MB} MB upload`, measured, bar: 100, unit: 'MB' }];
}
