/*
 * Checks when the shared `queryClient` reads views again: after refused reads, after writes that
 * fail, and after changes announced through `tellChange`. Observers stand for open views, and the
 * number of their reads shows what was refreshed. The client is one object for all tests, so each
 * test clears it first and stops its observers at the end.
 */
import { MutationObserver, QueryObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { ApiError, tellChange } from './apiRequest.ts';
import { queryClient, readShared } from './queryClient.ts';
import { qk } from './queryKeys.ts';

const answerWith = (status: number) => async (): Promise<never> => {
  throw new ApiError(status, { code: status }, 'No');
};

// In `reads` the first number belongs to the list of accounts, the second to a bill. Each view
// reads once when it opens, so 1 means left alone and 2 read again. A read refused with 403 gives
// [2, 1], while a failed write gives [2, 2] whatever its status, as it may have changed something.
test.each([
  { case: 'a bill that is no longer shared', status: 403, reads: [2, 1] },
  { case: 'a deleted account', status: 404, reads: [2, 1] },
  { case: 'an engine that fails', status: 500, reads: [1, 1] },
  { case: 'a refused write', write: true, status: 409, reads: [2, 2] },
  { case: 'a write that failed half-way', write: true, status: 500, reads: [2, 2] },
  { case: 'a write without an answer', write: true, status: 503, reads: [2, 2] },
])('$case: the lists that led there, and after a write all views, are as new', async ({ write, status, reads }) => {
  queryClient.clear();
  const views = [qk.accounts.list(), ['bill']].map(queryKey => {
    const read = vi.fn(async () => 'answer');
    return { read, stop: new QueryObserver(queryClient, { queryKey, queryFn: read }).subscribe(() => {}) };
  });
  // The first reads have to be over before the refusal, or they could not be told from those that
  // it causes.
  await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
  const refused = answerWith(status);
  await (
    write
      ? new MutationObserver(queryClient, { mutationFn: refused }).mutate()
      : queryClient.query({ queryKey: ['refused'], queryFn: refused })
  ).catch(() => {});
  await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect(views.map(({ read }) => read.mock.calls.length)).toEqual(reads);
  for (const { stop } of views) stop();
});

test('a list that is refused itself is not asked for again and again', async () => {
  queryClient.clear();
  const read = vi.fn(answerWith(403));
  const stop = new QueryObserver(queryClient, { queryKey: qk.domains.list(), queryFn: read }).subscribe(() => {});
  // That nothing happens cannot be waited for, so the test gives a repeated read 50 ms to show up.
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(read).toHaveBeenCalledTimes(1);
  stop();
});

test('a view whose first reading was overtaken by a change is read again', async () => {
  queryClient.clear();
  let stored = 'old';
  const answers = [Promise.withResolvers<string>(), Promise.withResolvers<string>()];
  const read = vi.fn(() => answers[read.mock.calls.length - 1]!.promise);
  const view = new QueryObserver(queryClient, { queryKey: ['bill'], queryFn: read });
  const stop = view.subscribe(() => {});
  // Taken before the change, so the first answer brings "old" although it arrives after
  // `tellChange`.
  const seen = stored;
  stored = 'new';
  tellChange('/v1/qan/prov/account/a1/bill/override');
  answers[0]!.resolve(seen);
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  answers[1]!.resolve(stored);
  await vi.waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect([view.getCurrentResult().data, read.mock.calls.length]).toEqual(['new', 2]);
  stop();
});

test('a view that reads anew for a change has no part in a shared read from before it', async () => {
  queryClient.clear();
  const override = '/v1/qan/prov/account/a1/bill/override';
  let stored = 1;
  const reads: { answer: () => void }[] = [];
  const readStored = () =>
    new Promise<number>(resolve => {
      // Notes the value when the read begins, not when it is answered, as an engine would that had
      // already looked it up.
      const seen = stored;
      reads.push({ answer: () => resolve(seen) });
    });
  const panel = new QueryObserver(queryClient, {
    queryKey: ['panel'],
    // Within these 20 seconds the first answer counts as fresh, so only the announced change can
    // make the shared read start again.
    queryFn: () => readShared({ queryKey: ['bill'], queryFn: readStored, staleTime: 20_000 }),
  });
  const stop = panel.subscribe(() => {});
  reads[0]!.answer();
  await vi.waitFor(() => expect(panel.getCurrentResult().data).toBe(1));
  stored = 2;
  tellChange(override);
  await vi.waitFor(() => expect(reads).toHaveLength(2));
  // The panel still reads for the first change when the second one comes.
  stored = 3;
  // The second read began when 2 was stored. Its answer is out of date now, so the panel must
  // start a third one, which sees 3.
  tellChange(override);
  reads[1]!.answer();
  await vi.waitFor(() => expect(reads).toHaveLength(3));
  reads[2]!.answer();
  await vi.waitFor(() => expect(panel.getCurrentResult().data).toBe(3));
  // Exactly three: one at the opening and one for each change.
  expect(reads).toHaveLength(3);
  stop();
});
