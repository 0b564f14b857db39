import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { expect, test } from 'vitest';

test('plans and proposals are checked before an agent tool is told that they are shown', async () => {
  const client = new Client({ name: 'tool', version: '1' });
  const args = [join(import.meta.dirname, 'uiServer.ts')];
  await client.connect(new StdioClientTransport({ command: process.execPath, args }));
  const { tools } = await client.listTools();
  expect(tools.map(({ name }) => name).sort()).toEqual([
    'propose_create_structure',
    'propose_units_from_dimension',
    'update_plan',
  ]);
  const call = (steps: object[]) =>
    client.callTool({ name: 'update_plan', arguments: { title: 'Costs', steps } }).then(({ isError }) => !isError);
  const step = { title: 'Read the bills', status: 'running' };
  expect([await call([step, step]), await call([step])]).toEqual([true, false]);
  await client.close();
});
