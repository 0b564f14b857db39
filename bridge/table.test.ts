/*
 * Checks the catalogue of channels from three sides. Channel names are compared across the nested
 * groups, sample calls go through `checkArgs` with good and bad values, and a page object is built
 * from the described table and driven over a fake wire. That wire records requests and messages
 * and keeps listeners by channel, so the last test can play the host and fire a push by hand.
 */
import { runInThisContext } from 'node:vm';
import { describe as suite, expect, test, vi } from 'vitest';
import type { Bridge } from './index.ts';
import { table } from './index.ts';
import { describe, makeBridge } from './makeBridge.ts';
import { channelsOf, checkArgs } from './table.ts';

test('no two entries of the catalogue share a channel', () => {
  const names = channelsOf(table).map(({ channel }) => channel);
  // Guards the next line, which an empty or barely walked table would pass as well.
  expect(names.length).toBeGreaterThan(100);
  expect(new Set(names).size).toBe(names.length);
});

suite('arguments', () => {
  const { workspace, updates, app, agent, browserView, diagnostics } = table;
  test.each([
    {
      case: 'a text of its own stands alone',
      call: updates.setEnabled,
      args: ['yes'],
      refuses: 'Invalid update preference',
    },
    { case: 'also for a choice', call: app.setCloseBehavior, args: ['hide'], refuses: 'Invalid close behavior' },
    {
      case: 'other refusals name channel and place',
      call: workspace.update,
      args: ['local', { name: 3 }],
      refuses: 'workspace:update: argument 2.name is not valid',
    },
    {
      case: 'a missing argument',
      call: workspace.setActive,
      args: [],
      refuses: 'workspace:set-active: argument 1 is not valid',
    },
    {
      case: 'a wrong choice in a union',
      call: browserView.navigate,
      args: ['tab', { type: 'jump' }],
      refuses: 'browser-view:navigate: argument 2.type is not valid',
    },
  ])('$case', ({ call, args, refuses }) => {
    // An Error object makes `toThrow` compare the whole message, where a plain string would also
    // match a part of it.
    expect(() => checkArgs(call, args)).toThrow(new Error(refuses));
  });

  test('one left out in the middle may come as null, and a null that means something stays', () => {
    const conn = { host: 'db', port: 5432, user: 'u', database: 'd' };
    // Optional schemas refuse null, so both nulls turn into undefined. `setGroup` accepts null as
    // a value, so there it stays.
    expect(checkArgs(workspace.testSharedConnection, [conn, null, null, { password: 'x' }])).toEqual([
      conn,
      undefined,
      undefined,
      { password: 'x' },
    ]);
    expect(checkArgs(agent.sessions.setGroup, ['sess_1', null])).toEqual(['sess_1', null]);
    expect(checkArgs(diagnostics.engineErrors, [null])).toEqual([undefined]);
    expect(checkArgs(diagnostics.engineErrors, [7])).toEqual(['?']);
  });

  test('a new workspace keeps members that the host does not know', () => {
    // The result has one entry for each schema, hence the trailing undefined for the secrets that
    // were not given.
    expect(checkArgs(workspace.add, [{ name: 'Team', preset: 'custom' }])).toEqual([
      { name: 'Team', preset: 'custom' },
      undefined,
    ]);
  });
});

test('the page object sends each method on its channel and ends one subscription alone', async () => {
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const wire = {
    request: vi.fn(async (channel: string) => `answer to ${channel}`),
    message: vi.fn(),
    subscribe: (channel: string, listener: (payload: unknown) => void) => {
      const set = listeners.get(channel) ?? listeners.set(channel, new Set()).get(channel)!;
      set.add(listener);
      return () => set.delete(listener);
    },
  };
  // As the shells bring it into the page: as source text, without this module's scope.
  const build = runInThisContext(`(${makeBridge.toString()})`) as typeof makeBridge;
  // `structuredClone` throws on functions, so this also proves that the description is plain data
  // that can travel to a page.
  const qan = build(structuredClone(describe(table)), wire) as unknown as Bridge;

  expect(await qan.agent.sessions.rename('sess_1', 'Costs')).toBe('answer to agent:sessions:rename');
  expect(wire.request).toHaveBeenCalledWith('agent:sessions:rename', ['sess_1', 'Costs']);
  qan.api.cancel('r1');
  expect(wire.message).toHaveBeenCalledWith('api:cancel', ['r1']);

  const heard: string[] = [];
  const same = () => void heard.push('same');
  // The wire keeps listeners in a Set, which would fold one function subscribed twice into a
  // single entry, and `off` would then silence both. One "same" at the end shows that each
  // subscription has a listener of its own.
  const off = qan.workspace.onChanged(same);
  qan.workspace.onChanged(same);
  off();
  for (const listener of listeners.get('workspace:changed')!) listener(undefined);
  expect(heard).toEqual(['same']);
});
