/*
 * Starts the real server as a process of its own and talks to it as an agent tool would, over
 * standard input and output. It checks which tools are offered and that faulty input comes back as
 * an error.
 */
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
  const isShown = async (name: string, input: Record<string, unknown>) =>
    !(await client.callTool({ name, arguments: input })).isError;
  const plan = (steps: object[]) => isShown('update_plan', { title: 'Costs', steps });
  const step = { title: 'Read the bills', status: 'running' };
  // Two steps make a plan, a single one is refused.
  expect([await plan([step, step]), await plan([step])]).toEqual([true, false]);
  const units = (...newUnits: object[]) => isShown('propose_create_structure', { newUnits });
  const below = { name: 'Oncology', parent: 'Clinics' };
  // The parent must be known: Clinics is created in the same call the first time, and is missing
  // the second.
  expect([await units({ name: 'Clinics' }, below), await units(below)]).toEqual([true, false]);
  await client.close();
});
