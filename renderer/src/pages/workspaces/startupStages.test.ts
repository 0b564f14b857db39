import { expect, test } from 'vitest';
import type { LocalEngineStatus } from '#bridge/localEngine.ts';
import type { SharedEngineStatus, Workspace } from '#bridge/workspace.ts';
import { formatElapsed, startupProgress } from './startupStages.ts';

const of = (type: Workspace['type']): Workspace => ({ id: type, name: type, type });
const local = (status: Partial<LocalEngineStatus>) => ({ phase: 'starting', message: '', ...status }) as const;
const shared = (status: Partial<SharedEngineStatus>) => ({ id: 'shared', phase: 'starting', ...status }) as const;

test.each([
  { case: 'nothing known yet', inputs: {}, current: 'database' },
  { case: 'the engine prepares', inputs: { local: local({ stage: 'waiting-lock' }) }, current: 'engine' },
  { case: 'the API is coming', inputs: { local: local({ stage: 'api-ready' }) }, current: 'service' },
  { case: 'the engine runs', inputs: { local: local({ phase: 'running' }) }, current: 'session' },
  { case: 'signing in', inputs: { local: local({ stage: 'database' }), signingIn: true }, current: 'session' },
  {
    case: 'the engine failed',
    inputs: { local: local({ phase: 'error', stage: 'initializing', error: 'No disk' }) },
    current: 'engine',
    failure: 'No disk',
  },
  {
    case: 'the account failed',
    inputs: { local: local({ phase: 'running' }), error: 'No account' },
    current: 'session',
    failure: 'No account',
  },
  {
    case: 'a shared engine, whatever the local one does',
    inputs: {
      workspace: of('shared'),
      shared: shared({ phase: 'signing-in' }),
      local: local({ phase: 'error', error: 'x' }),
    },
    current: 'session',
  },
  {
    case: 'a remote one, whatever the local one does',
    inputs: { workspace: of('remote'), local: local({ phase: 'error', error: 'x' }) },
    current: 'remote',
  },
])('$case: $current', ({ inputs, current, failure }) => {
  expect(startupProgress(inputs)).toMatchObject({ current, failure });
});

test('minutes are not limited', () => {
  expect([7, 65, 6000].map(formatElapsed)).toEqual(['0:07', '1:05', '100:00']);
});
