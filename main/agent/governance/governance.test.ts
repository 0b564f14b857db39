/*
 * Tests what proposals say and what a model gets back when it calls the tools. The first two tests
 * call the builders directly and compare whole blocks. The last one runs a real MCP client against
 * the server over a linked in-memory transport, so that input also passes the schemas. It gathers
 * the events in one array, which must stay empty until the first sound call.
 */
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { expect, test } from 'vitest';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import { buildGovernanceServer } from './buildGovernanceServer.ts';
import { buildCreateStructureProposal, buildUnitsFromDimensionProposal } from './proposals.ts';

test.each([
  {
    input: { newDomain: { name: 'R&D', desc: 'Labs' } },
    title: 'Create cost domain "R&D"',
    creates: ['Create cost domain "R&D"'],
  },
  {
    input: {
      newUnits: [
        { name: 'A', parent: '' },
        { name: 'B', parent: 'A' },
      ],
    },
    title: 'Create units',
    creates: ['Create unit "A" (top level)', 'Create unit "B" (under "A")'],
  },
  {
    input: { newDomain: { name: 'D' }, newUnits: [{ name: 'A' }] },
    title: 'Create cost domain and units',
    creates: ['Create cost domain "D"', 'Create unit "A" (top level)'],
  },
])('a proposal says what it would create: $title', ({ input, title, creates }) => {
  // The summary repeats the preview's entries. For the second row it begins: Create unit "A" (top
  // level); Create unit "B" (under "A"). An empty parent counts as top level, just like a missing
  // one.
  const summary = `${creates.join('; ')}. Nothing is created until you confirm; existing settings are not changed.`;
  expect(buildCreateStructureProposal(input)).toEqual({
    block: {
      type: 'proposal',
      kind: 'allocation',
      proposalId: expect.stringMatching(/^[\da-f-]{36}$/),
      title,
      summary,
      preview: { creates, columns: [], rows: [] },
      apply: { kind: 'allocation', ...input, accounts: [] },
    },
  });
});

// No values can be listed yet, so `creates` holds a single line that stands for all units, and
// `apply` carries just the account and the dimension.
test('units of a dimension are left to the bill of the day on which the user confirms', () => {
  const { block } = buildUnitsFromDimensionProposal({ accountId: 'acc-1', dimension: 'service' });
  expect(block.summary).toMatch(
    /^In the current cost domain, create one unit for each value of "service" on account acc-1\./,
  );
  expect(block.preview?.creates).toEqual(['One unit per value of "service" (expanded from the bill on confirm)']);
  expect(block.apply).toEqual({ kind: 'units-from-dimension', accountId: 'acc-1', dimension: 'service' });
});

test('a model that calls the tools reads what to mend; the user sees only what is sound', async () => {
  const events: AgentEngineEvent[] = [];
  // The two ends are connected together, because the client's connect waits for the server to
  // answer its handshake.
  const [ours, theirs] = InMemoryTransport.createLinkedPair();
  const client = new Client({ name: 'model', version: '1' });
  await Promise.all([
    buildGovernanceServer(event => events.push(event)).instance.connect(theirs),
    client.connect(ours),
  ]);
  const call = async (name: string, input: Record<string, unknown>) => {
    const { isError, content } = await client.callTool({ name, arguments: input });
    return { isError: isError ?? false, text: (content as { text: string }[])[0]!.text };
  };

  expect(await call('propose_create_structure', {})).toEqual({
    isError: true,
    text: expect.stringMatching(/^Nothing to create/),
  });
  // "B" hangs under "A", which is in the list, so it isn't reported although "A" itself is an
  // orphan. Both real orphans come in one answer, so the model can mend them in one go.
  const orphans = {
    newUnits: [
      { name: 'A', parent: 'X' },
      { name: 'B', parent: 'A' },
      { name: 'C', parent: 'Y' },
    ],
  };
  expect(await call('propose_create_structure', orphans)).toEqual({
    isError: true,
    text: 'Proposal failed validation:\n- New unit "A" has parent "X", which is not in newUnits\n- New unit "C" has parent "Y", which is not in newUnits',
  });
  const step = { title: 'Read', status: 'running' };
  // Refused are a single step, six steps, and a running step followed by a done one. The plan of
  // two running steps further down passes.
  for (const steps of [[step], Array(6).fill(step), [step, { ...step, status: 'done' }]]) {
    expect(await call('update_plan', { title: 'Costs', steps })).toMatchObject({ isError: true });
  }
  // A refused call must leave no trace for the user, neither a plan nor a block.
  expect(events).toEqual([]);

  const plan = { title: 'Costs', steps: [step, step] };
  await call('update_plan', plan);
  // The same arguments twice: the calls aren't merged, and the ids compared below must differ.
  for (let time = 0; time < 2; time++)
    await call('propose_units_from_dimension', { accountId: 'a', dimension: 'region' });
  expect(events).toEqual([
    { type: 'plan', plan },
    { type: 'block', block: expect.anything() },
    { type: 'block', block: expect.anything() },
  ]);
  // The check of the type narrows the event, so that `proposalId` can be read; the plan event adds
  // nothing to the list.
  const ids = events.flatMap(event =>
    event.type === 'block' && event.block.type === 'proposal' ? [event.block.proposalId] : [],
  );
  expect(new Set(ids).size).toBe(2);
});
