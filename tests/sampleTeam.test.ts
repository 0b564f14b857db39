/*
 * Starts and stops the sample team three times over the same folder and product, so that each
 * start meets what the one before left: nothing, a taken port, and removed workspaces.
 */
import { createServer } from 'node:net';
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { processesWith } from '#main/testing/processesWith.ts';
import { temporaryFolder } from '#main/testing/fakeShell.ts';
import { startSampleTeam } from '../tools/sampleTeam.ts';
import { startProduct } from './support/product.ts';

test('the sample team is offered once, moves when its port is taken, and is gone for whoever removed it', async () => {
  await using product = await startProduct();
  const { control } = product;
  const folder = temporaryFolder();
  const addresses = () =>
    control.evaluate<string[]>(`window.qan.workspace.list().then(all => all.flatMap(({ baseUrl }) => baseUrl ?? []))`);
  const isRunning = () => processesWith(folder).length > 0;

  let team = startSampleTeam(control, folder);
  await team.settled;
  const [first, ...rest] = await addresses();
  // Two workspaces are expected, both with the same address.
  expect(rest).toEqual([first]);
  expect((await fetch(`${first}/v1/qan/site-info`)).status).toBe(200);
  await team.stop();
  expect(isRunning()).toBe(false);

  // Takes the team's former port, so that the second start has to find another.
  const other = createServer().listen(Number(new URL(first!).port), '127.0.0.1');
  await once(other, 'listening');
  team = startSampleTeam(control, folder);
  await team.settled;
  const moved = await addresses();
  // Still two: the entries were changed, not joined by new ones.
  expect(moved).toHaveLength(2);
  expect(moved).not.toContain(first);
  await control.evaluate(`window.qan.workspace.list().then(all =>
    Promise.all(all.filter(({ type }) => type === 'remote').map(({ id }) => window.qan.workspace.remove(id))))`);
  await team.stop();
  other.close();

  team = startSampleTeam(control, folder);
  await team.settled;
  // With the workspaces removed, a start neither brings them back nor leaves a process running.
  expect([await addresses(), isRunning()]).toEqual([[], false]);
});
