/*
 * Plays proposals through the rendered block, from the click on its button to the requests that
 * reach a fake engine. A test installs the engine with `organisation`, builds a spec with
 * `proposal` and mounts it with `show`, whose path decides which organisation counts as open. It
 * then waits for the text of the outcome before it looks at the recorded requests, since the
 * writes run one after another behind the click. Outcomes and organisations already made are kept
 * by proposal id outside the components, so they outlive a single render.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ProposalApply, ProposalBlockSpec } from '#bridge/agent.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { ProposalActions } from './ProposalActions.tsx';
import { ProposalBlock } from './ProposalBlock.tsx';

/**
 * Gives each spec an id of its own. Outcomes are remembered by id for the whole module, so with a
 * repeated id a later test would find its proposal already applied or declined.
 */
let count = 0;
const proposal = (apply: ProposalApply): ProposalBlockSpec => ({
  type: 'proposal',
  kind: 'allocation',
  proposalId: `proposal-${(count += 1)}`,
  title: 'Create units',
  summary: '',
  apply,
});

const show = (spec: ProposalBlockSpec, path: string) =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ProposalActions path={path}>
        <ProposalBlock spec={spec} />
      </ProposalActions>
    </QueryClientProvider>,
  );

/** An organisation that keeps its cost centres, beside others. */
function organisation() {
  // Made anew by each call, so units created in one test are not there in the next.
  const list = [
    { id: 'root', name: '/' },
    { id: 'old', name: '/Old' },
  ];
  // The order of the branches matters: values of dimensions are answered first, whatever the
  // method, then any GET lists the units, and what is left counts as a write. The dimension
  // "service" also exists as a tag key, which shows that the dimension goes first, and the blank
  // key and the doubled tag values must be dropped on the way.
  return fakeEngine(({ method, path, body }) => {
    if (path.endsWith('/bill/dims')) {
      return success({
        groupDimList: [
          { groupBy: 'service', groups: [{ key: 'Amazon EC2' }, { key: 'Pub/Sub' }, { key: '' }] },
          {
            groupBy: 'tag',
            tags: [
              { key: 'team', values: ['Old', 'New', 'Old ', 'New ', ' '] },
              { key: 'service', values: ['web'] },
            ],
          },
        ],
      });
    }
    // A copy, so a list that was handed out before does not grow with later units; ids of new ones
    // are learnt only by reading again.
    if (method === 'GET') return success({ list: [...list] });
    const { parentId, name } = body as { parentId: string; name: string };
    // An empty `parentId` matches nothing and leaves "", so a unit at the top gets a path such as
    // "/Lab".
    const above = list.find(({ id }) => id === parentId)?.name ?? '';
    // A refusal arrives as an answer with an error code, and nothing is added to the list.
    if (name === 'Refused') return { data: { code: 1, error: { message: 'No more units' } } };
    // The id shows the place of the unit: "Platform" at the top becomes "id-Platform", and "Logs"
    // below it "id-Platform-Logs". An organisation is not listed; it gets its id from the answer
    // below.
    if (path.endsWith('/unit')) list.push({ id: `id${above.replace('/', '-')}-${name}`, name: `${above}/${name}` });
    return success({ domain: { id: 'made' } });
  });
}
const nameOf = (body: unknown) => (body as { name?: string } | undefined)?.name;

// Each row ends with the writes expected, in order. In the first, "Logs" has to wait until
// "Platform" is made and its id is read. In the second, "Old" is found by its path "/Old", so only
// "Dev/Ops" is written, its slash turned into a hyphen. For the tag "team", "Old" exists, "New "
// is the same as "New" once trimmed, and the blank value falls away, which leaves one write.
test.each<[string, ProposalApply, string[]]>([
  [
    'units below each other, in whatever order',
    { kind: 'allocation', newUnits: [{ name: 'Logs', parent: 'Platform' }, { name: 'Platform' }], accounts: [] },
    ['d1 Platform', 'd1 Logs under id-Platform'],
  ],
  [
    'units below one that exists',
    { kind: 'allocation', newUnits: [{ name: 'Dev/Ops', parent: 'Old' }, { name: 'Old' }], accounts: [] },
    ['d1 Dev-Ops under old'],
  ],
  [
    'a domain with its units',
    { kind: 'allocation', newDomain: { name: 'Research' }, newUnits: [{ name: 'Lab' }], accounts: [] },
    ['Research', 'made Lab'],
  ],
  [
    'a name that comes twice, or with blanks around it',
    {
      kind: 'allocation',
      newUnits: [{ name: 'Lab ' }, { name: 'Lab' }, { name: 'Night', parent: 'Lab ' }],
      accounts: [],
    },
    ['d1 Lab', 'd1 Night under id-Lab'],
  ],
  ['one for each new tag value', { kind: 'units-from-dimension', accountId: 'a', dimension: 'tag::team' }, ['d1 New']],
  [
    'one for each service, under names that are allowed',
    { kind: 'units-from-dimension', accountId: 'a', dimension: 'service' },
    ['d1 Amazon EC2', 'd1 Pub-Sub'],
  ],
])('a confirmed proposal is carried out once: %s', async (_case, apply, created) => {
  const engine = organisation();
  const spec = proposal(apply);
  show(spec, '/allocation/domain/d1/rulesets?month=2026-12');
  await userEvent.click(screen.getByRole('button', { name: '确认创建' }));
  expect(await screen.findByText('已确认并应用')).toBeTruthy();
  const writes = engine.requests.filter(({ method }) => method === 'PUT');
  const told = writes.map(({ path, body }) => {
    const { name, parentId } = body as { name: string; parentId?: string };
    // The address has no id behind "domain" when an organisation is created, and a unit at the top
    // has an empty `parentId`; both parts drop out, which leaves "Research" or "d1 Lab".
    return [/domain\/(\w+)/.exec(path)?.[1], name, parentId && `under ${parentId}`].filter(Boolean).join(' ');
  });
  expect(told).toEqual(created);
});

test('a proposal changes the organisation that it was made for, whichever is open by then', async () => {
  const engine = organisation();
  const spec = { ...proposal({ kind: 'allocation', newUnits: [{ name: 'Lab' }], accounts: [] }), domainId: 'd1' };
  show(spec, '/allocation/domain/d2');
  expect(await screen.findByText('用于组织“d1”')).toBeTruthy();
  await userEvent.click(screen.getByRole('button', { name: '确认创建' }));
  expect(await screen.findByText('已确认并应用')).toBeTruthy();
  const paths = engine.requests.filter(({ method }) => method === 'PUT').map(({ path }) => path);
  expect(paths).toEqual([expect.stringContaining('/domain/d1/')]);

  // Where it can't be confirmed, it still reads as what it is.
  cleanup();
  // The block is mounted afresh here, so the outcome can only come from the store that is kept by
  // proposal id.
  show(spec, '/bills/accounts');
  expect(screen.getByText('已确认并应用')).toBeTruthy();
  expect(await screen.findByText('用于组织“d1”')).toBeTruthy();
});

// The rows fail at different stages. Without an open organisation nothing is even read; an unknown
// dimension fails while reading, before any write. In the second row "First" already exists when
// "Refused" fails, so the message also says that created units stay.
test.each<[string, string, ProposalApply, string]>([
  ['without an open organisation', '/allocation', { kind: 'allocation', accounts: [] }, '请在“成本分摊”中打开一个组织'],
  [
    'after a part of it',
    '/allocation/domain/d1',
    { kind: 'allocation', newUnits: [{ name: 'First' }, { name: 'Refused' }], accounts: [] },
    'No more units（已创建的集合或单元不会自动回滚',
  ],
  [
    'of a dimension without values',
    '/allocation/domain/d1',
    { kind: 'units-from-dimension', accountId: 'a', dimension: 'owner' },
    'owner 维度没有可用取值',
  ],
])('a proposal that fails %s can be tried again or declined', async (_case, path, apply, message) => {
  organisation();
  show(proposal(apply), path);
  await userEvent.click(screen.getByRole('button', { name: '确认创建' }));
  expect((await screen.findByRole('alert')).textContent).toContain(message);
  await userEvent.click(screen.getByRole('button', { name: '拒绝' }));
  expect(screen.getByText('已拒绝方案')).toBeTruthy();
});

// A proposal with `newDomain` brings its own organisation, while bare units need one that is open,
// which this path does not give.
test.each<{ case: string; apply: ProposalApply; isOffered: boolean }>([
  { case: 'an organisation', apply: { kind: 'allocation', newDomain: { name: 'Lab' }, accounts: [] }, isOffered: true },
  { case: 'units of no known one', apply: { kind: 'allocation', newUnits: [], accounts: [] }, isOffered: false },
])('away from cost allocation $case can be confirmed: $isOffered', ({ apply, isOffered }) => {
  organisation();
  show(proposal(apply), '/bills/accounts');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '确认创建' }).disabled).toBe(!isOffered);
});

test('a proposal that is tried again goes on in the organisation that it has made', async () => {
  const engine = organisation();
  const newUnits = [{ name: 'First' }, { name: 'Refused' }];
  show(proposal({ kind: 'allocation', newDomain: { name: 'Research' }, newUnits, accounts: [] }), '/allocation');
  for (const tries of [1, 2]) {
    await userEvent.click(screen.getByRole('button', { name: '确认创建' }));
    // Counts the requests before looking for the alert, as the one from the first try could still
    // be on the page during the second.
    await waitFor(() => expect(engine.requests.filter(({ body }) => nameOf(body) === 'Refused')).toHaveLength(tries));
    await screen.findByRole('alert');
  }
  // The second try takes the id kept from the first instead of creating "Research" again, and
  // finds "First" in the list of units.
  expect(engine.requests.filter(({ body }) => nameOf(body) === 'Research')).toHaveLength(1);
});

// The outcome is written to storage before the store is updated, so an error that got out of the
// writing would leave the block without its final state.
test('a proposal is carried out also where the storage refuses to remember it', async () => {
  organisation();
  // Registered before the spies are set, so they are undone even if the test fails halfway.
  onTestFinished(() => void vi.restoreAllMocks());
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  vi.spyOn(console, 'warn').mockReturnValue();
  show(proposal({ kind: 'allocation', newUnits: [{ name: 'First' }], accounts: [] }), '/allocation/domain/d1');
  await userEvent.click(screen.getByRole('button', { name: '确认创建' }));
  expect(await screen.findByText('已确认并应用')).toBeTruthy();
});
