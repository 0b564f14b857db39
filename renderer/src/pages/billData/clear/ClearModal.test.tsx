import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import type { DimensionFilter } from '#common/billRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { ClearModal } from './ClearModal.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
});

function open(filterDims: DimensionFilter[], answers: Record<string, Partial<ApiResponse>> = {}) {
  let skip: unknown = [{ key: 'service', values: ['S3'] }];
  const engine = fakeEngine(({ method, path, body }) => {
    if (method === 'GET') return success({ includes: { dimensions: skip } });
    const call = path.split('/').at(-1)!;
    if (call === 'skip' && !answers[call]) skip = (body as { includes: { dimensions: unknown } }).includes.dimensions;
    return answers[call] ?? {};
  });
  const [onClose, onDone] = [vi.fn(), vi.fn()];
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <ClearModal
          account={{
            id: 'a1',
            name: 'Shop',
            type: 'AWS',
            currency: 'USD',
            defaultGroupBy: 'service',
            billLockMonthly: ['2025-04', '2025-06'],
          }}
          month="2025-06"
          filterDims={filterDims}
          onClose={onClose}
          onDone={onDone}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const writes = () => engine.requests.filter(({ method }) => method !== 'GET');
  return {
    onClose,
    onDone,
    skip: () => skip,
    written: () => writes().map(({ path, body }) => [path.split('/').at(-1), body]),
  };
}

const timePeriod = { start: '2025-06', end: '2025-06' };
const confirm = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Delete' });
function acknowledge() {
  expect(confirm().disabled).toBe(true);
  fireEvent.click(screen.getByLabelText(/irreversible/));
  fireEvent.click(confirm());
}

test('a filter clears what it chooses, once the rows are skipped from then on', async () => {
  const filter = [{ key: 'service', values: ['EC2'] }];
  const { onClose, onDone, written } = open(filter);
  screen.getByText(/matching the selected dimensions/);
  fireEvent.click(screen.getByLabelText('Skip on sync'));
  acknowledge();
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(onDone).toHaveBeenCalledOnce();
  const includes = { dimensions: filter };
  expect(written()).toEqual([
    ['skip', { includes }],
    ['clear', { timePeriod, includes }],
  ]);
});

test('what has no region can be cleared without all the rest', async () => {
  const filter = [{ key: 'region', values: [''] }];
  const { written } = open(filter);
  acknowledge();
  await waitFor(() => expect(written()).toEqual([['clear', { timePeriod, includes: { dimensions: filter } }]]));
});

test.each([
  { case: 'in the background', answer: success({ jobId: 'j1' }), told: /Running in the background/, done: 0 },
  { case: 'at once', answer: success({}), told: 'Deleted', done: 1 },
])('a filter that chooses nothing purges everything, $case', async ({ answer, told, done }) => {
  const { onClose, onDone, written } = open([{ key: 'service', values: [] }], { purge: answer });
  screen.getByText(/purges ALL bill data/);
  screen.getByText(/^Locked months are cleared too.*unlock them: 2025-06$/);
  expect(screen.getByLabelText<HTMLInputElement>('Skip on sync').disabled).toBe(true);
  acknowledge();
  await screen.findByText(told);
  expect(onClose).toHaveBeenCalledOnce();
  expect(onDone).toHaveBeenCalledTimes(done);
  expect(written()).toEqual([['purge', { timePeriod }]]);
});

test('nothing is deleted when the rows could not be skipped', async () => {
  const refusal = { status: 409, data: { code: 409, error: { message: 'Locked' } } };
  const { onClose, written } = open([{ key: 'service', values: ['EC2'] }], { skip: refusal });
  fireEvent.click(screen.getByLabelText('Skip on sync'));
  acknowledge();
  await screen.findByText('Locked');
  expect(written().map(([call]) => call)).toEqual(['skip']);
  expect(onClose).not.toHaveBeenCalled();
});

test('what could not be cleared is fetched on', async () => {
  const filter = [{ key: 'service', values: ['EC2'] }];
  const refusal = { status: 409, data: { code: 409, error: { message: 'Locked' } } };
  const { written, skip } = open(filter, { clear: refusal });
  fireEvent.click(screen.getByLabelText('Skip on sync'));
  acknowledge();
  await screen.findByText('Locked');
  await waitFor(() => expect(written().map(([call]) => call)).toEqual(['skip', 'clear', 'skip']));
  expect(skip()).toEqual([{ key: 'service', values: ['S3'] }]);
});
