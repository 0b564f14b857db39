/*
 * Runs TaskCenter inside the app's providers against a fake bridge, with fake timers in place of
 * real waiting. A test sets `answer`, which is what the job list request returns, calls open(),
 * then changes `answer` and lets time pass to play the next poll. `asked` records the job
 * requests, and the toasts, the trigger and the query cache show the outcome. Both variables are
 * shared by the tests, so `answer` has to be set before open().
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AsyncJob } from '#page/api/JobService.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AuthProvider } from '../context/AuthContext.tsx';
import { PanesProvider } from '../context/PanesContext.tsx';
import { WorkspaceProvider } from '../context/WorkspaceContext.tsx';
import { TaskCenter } from './TaskCenter.tsx';

const prod = { id: 'a1', name: 'Prod' };
/**
 * Just a failed job carries an error text. updatedAt follows the fake clock once a test has begun.
 */
const job = (id: string, state: string, type = 'SyncBills'): AsyncJob => ({
  id,
  type,
  state,
  accountList: [prod],
  error: state === 'failed' ? 'Refused' : '',
  updatedAt: new Date().toISOString(),
});

/**
 * Read anew at each request, so assigning it decides what the next poll sees.
 */
let answer: { active?: AsyncJob[]; recent?: AsyncJob[] };
let asked: { path: string; body?: unknown }[];

async function open() {
  asked = [];
  window.qan = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'Local', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
    'auth.waitBootstrap': { status: 'success' },
    'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
    'api.request': ({ path, body }: { path: string; body?: unknown }) => {
      // Requests for the session are left out, so that counts and positions in `asked` concern
      // jobs alone.
      if (path.startsWith('/v1/qan/job/')) asked.push({ path: path.replace('/v1/qan/job/', ''), body });
      // Paths that don't end in '/recent' get the user. Retry and sync requests thus succeed too,
      // with a body that doesn't matter here.
      return { status: 200, data: { data: path.endsWith('/recent') ? answer : { user: { id: '1', language: 'en' } } } };
    },
  }).qan;
  render(
    <QueryClientProvider client={queryClient}>
      <WorkspaceProvider>
        <AuthProvider>
          <ToastProvider>
            <PanesProvider>
              <TaskCenter triggerClassName="" />
            </PanesProvider>
          </ToastProvider>
        </AuthProvider>
      </WorkspaceProvider>
    </QueryClientProvider>,
  );
  // Workspace, session and jobs come one after the other.
  for (let step = 0; step < 3; step++) await pass(1);
}
/**
 * The async form lets promises settle between timers, and act applies the resulting renders before
 * the test looks.
 */
const pass = (time: number) => act(() => vi.advanceTimersByTimeAsync(time));
const toasts = () => screen.queryAllByRole('status').map(toast => toast.textContent);
const trigger = () => screen.getByTitle('Tasks');
const marked = () => trigger().querySelector('[data-unseen]') !== null;

beforeEach(async () => {
  // The query client is one instance for the whole app, and the storage outlives a render. What
  // one test leaves in them would reach the next.
  localStorage.clear();
  queryClient.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

test('only the end of a job that was seen running is told, and makes the views read again', async () => {
  // j0 had already failed at the first look, so it gives no toast. The mark isn't shown either,
  // because the trigger displays the count while jobs run.
  answer = { active: [job('j1', 'running'), job('j2', 'running', 'ExportBills')], recent: [job('j0', 'failed')] };
  await open();
  expect([trigger().textContent, marked(), toasts()]).toEqual(['2', false, []]);

  // Views also keep what they read under keys of their own.
  const keys = [['bills', 'x'], ['home-billing-month', 'x'], [':r1:']];
  for (const key of keys) queryClient.setQueryData(key, 1);
  // Five accounts, of which the toast names three and counts the rest: 'A, B, C +2'.
  const ofMany = {
    ...job('j2', 'failed', 'ExportBills'),
    accountList: 'ABCDE'.split('').map(id => ({ id, name: id })),
  };
  // j3 was never seen running, so its success goes untold, though it ended along with the others.
  answer = { recent: [job('j3', 'success'), job('j1', 'success'), ofMany] };
  await pass(2000);
  expect(toasts()).toEqual(['Sync bills · Prod done', 'Export bills · A, B, C +2 failed: Refused']);
  expect(keys.map(key => queryClient.getQueryState(key)?.isInvalidated)).toEqual([true, true, true]);

  // With nothing running, the polls are 10 seconds apart: none in the first 9000 ms, one within
  // the next 1000.
  asked = [];
  await pass(9000);
  expect(asked).toHaveLength(0);
  await pass(1000);
  expect(asked).toHaveLength(1);
});

test('jobs that end at the same time with the same result are told together', async () => {
  const ids = ['j1', 'j2', 'j3', 'j4', 'j5'];
  // The four successes share one toast with three names and '+1'. The failed j5 gets its own, as
  // its result differs.
  const ended = ids.map(id => ({ ...job(id, id === 'j5' ? 'failed' : 'success'), accountList: [{ id, name: id }] }));
  answer = { active: ids.map(id => job(id, 'running')) };
  await open();
  answer = { recent: ended };
  await pass(2000);
  expect(toasts()).toEqual(['Sync bills · j1, j2, j3 +1 done', 'Sync bills · j5 failed: Refused']);
});

test('while more jobs run, the views are not read again after each, but after the last', async () => {
  const jobs = ['j1', 'j2', 'j3'];
  answer = { active: jobs.map(id => job(id, 'running')) };
  await open();
  const reads: (boolean | undefined)[] = [];
  for (const ended of [1, 2, 3]) {
    // Writing the data again clears the invalidated mark, so each round shows just what its own
    // job's end caused.
    queryClient.setQueryData(['view'], ended);
    answer = {
      active: jobs.slice(ended).map(id => job(id, 'running')),
      recent: jobs.slice(0, ended).map(id => job(id, 'success')),
    };
    await pass(2100);
    reads.push(queryClient.getQueryState(['view'])?.isInvalidated);
  }
  // The first end makes the views read again at once, the second is held back while j3 still runs,
  // and the third counts because no job is left.
  expect(reads).toEqual([true, false, true]);
});

test('a failure stays marked until it is looked at, also after a restart', async () => {
  answer = { recent: [job('j1', 'failed')] };
  await open();
  expect(marked()).toBe(true);
  fireEvent.click(trigger());
  expect(marked()).toBe(false);
  // Unmounts without emptying storage or cache, as beforeEach would. The second open() must find
  // the failure already seen.
  cleanup();
  await open();
  expect(marked()).toBe(false);
});

// The first and last case differ in nothing but the id, and just 'r1' can be retried by it. A
// failed sync with another id is started anew for its accounts, and any other type offers no
// button.
test.each([
  { id: 'r1', type: 'ExportBills', asks: { path: 'r1/retry', body: undefined } },
  {
    id: 'j1',
    type: 'SyncBills',
    asks: { path: 'sync-all', body: { accountIds: ['a1'], persistFullTimeRange: false } },
  },
  { id: 'j1', type: 'ExportBills', asks: null },
])('a failed $type with the id $id', async ({ id, type, asks }) => {
  answer = { recent: [job(id, 'failed', type)] };
  await open();
  fireEvent.click(trigger());
  const retry = screen.queryByText('Retry');
  expect(retry !== null).toBe(asks !== null);
  if (!retry) return;
  // Drops the requests made while opening, so that the first entry is the one the click sent and
  // the last is the reading of the list after it.
  asked = [];
  fireEvent.click(retry);
  await pass(10);
  expect(asked[0]).toEqual(asks);
  expect(asked.at(-1)!.path).toBe('recent');
});
