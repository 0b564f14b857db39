import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { BillsJobModal } from '../dialogs/BillsJobModal.tsx';
import { CleanOverdueModal } from '../dialogs/CleanOverdueModal.tsx';
import { JobTable } from './JobTable.tsx';

const account = { id: 'a1', name: 'Shop', type: 'AWS' };
const jobs = [
  { id: 'job-1', type: 'SyncBills', state: 'running', accountList: [account] },
  { id: 'job-2', type: 'Foo', state: 'failed', accountList: [] },
];
const step = { index: 0, name: 'Read bills', state: 'running', output: ['38 files'] };
const refused = { status: 500, data: { error: { message: 'The engine is busy' } } };

let answers: Record<string, (request: ApiRequest) => object>;
let engine: ReturnType<typeof fakeEngine>;

beforeEach(async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  vi.setSystemTime(new Date(2026, 0, 15));
  queryClient.clear();
  answers = {
    'POST /v1/qan/job': () => success({ jobList: jobs, total: 45, jobTypeList: ['SyncBills', 'Foo'] }),
    'GET /v1/qan/job/job-1': () => success({ job: { ...jobs[0], stepList: [step] } }),
  };
  engine = fakeEngine(request => answers[`${request.method} ${request.path}`]?.(request) ?? success({}));
  await i18n.changeLanguage('en');
});
afterEach(() => void vi.useRealTimers());

const show = (content: ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>{content}</ToastProvider>
    </QueryClientProvider>,
  );
const press = (name: string | RegExp, area: Pick<typeof screen, 'getByRole'> = screen) =>
  fireEvent.click(area.getByRole('button', { name }));
const bodies = (path: string) => engine.requests.filter(request => request.path === path).map(({ body }) => body);
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('a filter goes back to the first page and asks for nothing else', async () => {
  show(<JobTable accounts={[account]} compact={false} />);
  await screen.findByText('job-2');
  press('Next page');
  await wait(50);
  expect(bodies('/v1/qan/job').at(-1)).toEqual({ paginator: { page: 2, pageSize: 20 }, filters: {} });
  press('Filter');
  press(/^Task type/);
  fireEvent.click(screen.getByRole('radio', { name: /Sync bills/ }));
  await wait(50);
  expect(bodies('/v1/qan/job').at(-1)).toEqual({
    paginator: { page: 1, pageSize: 20 },
    filters: { jobType: 'SyncBills' },
  });
});

test('the steps of a running job are read until it ends, also after a first failure', async () => {
  const running = answers['GET /v1/qan/job/job-1']!;
  answers['GET /v1/qan/job/job-1'] = () => refused;
  show(<JobTable accounts={[]} compact={false} />);
  await screen.findByText('job-1');
  fireEvent.click(screen.getAllByRole('button', { name: 'Expand' })[0]!);
  expect(await screen.findByText('The engine is busy')).toBeTruthy();
  answers['GET /v1/qan/job/job-1'] = running;
  await wait(2100);
  expect(screen.getByText('38 files')).toBeTruthy();
  expect(screen.queryByText('The engine is busy')).toBeNull();
  answers['GET /v1/qan/job/job-1'] = () => success({ job: { ...jobs[0], state: 'success', stepList: [step] } });
  await wait(2100);
  const reads = bodies('/v1/qan/job/job-1').length;
  await wait(6000);
  expect(bodies('/v1/qan/job/job-1')).toHaveLength(reads);
});

test('a job that the engine will not delete keeps its dialog open, with the reason', async () => {
  answers['DELETE /v1/qan/job/job-2'] = () => refused;
  show(<JobTable accounts={[]} compact={false} />);
  await screen.findByText('job-2');
  press('Delete task');
  const dialog = within(screen.getByRole('dialog'));
  press('Delete', dialog);
  expect(await dialog.findByText('The engine is busy')).toBeTruthy();
});

test('a refused sync keeps what was chosen; its period may cross the year', async () => {
  answers['POST /v1/qan/job/sync-bills'] = () => refused;
  const onClose = vi.fn();
  show(<BillsJobModal type="SyncBills" accounts={[account]} onClose={onClose} />);
  press(/Shop/);
  press('Period');
  press('Last 3 months');
  press('Start');
  expect(await screen.findByText('The engine is busy')).toBeTruthy();
  expect(screen.getByText('3 months · 1 accounts')).toBeTruthy();
  delete answers['POST /v1/qan/job/sync-bills'];
  press('Start');
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(bodies('/v1/qan/job/sync-bills').at(-1)).toEqual({
    accountIds: ['a1'],
    timePeriod: { start: '2025-11', end: '2026-01' },
    persistFullTimeRange: false,
    granularity: 'monthly',
    exportBills: false,
  });
});

test('old jobs are deleted from one day on', async () => {
  show(<CleanOverdueModal onClose={vi.fn()} />);
  const days = screen.getByRole('spinbutton');
  fireEvent.change(days, { target: { value: '0' } });
  press('Delete');
  expect(screen.getByText('Days must be at least 1')).toBeTruthy();
  fireEvent.change(days, { target: { value: '400' } });
  press('Delete');
  expect(engine.requests).toEqual([]);
  fireEvent.change(days, { target: { value: '120' } });
  press('Delete');
  expect(await screen.findByText('Triggered bulk delete of tasks older than 120 days')).toBeTruthy();
  expect(engine.calls()[0]).toBe('GET /v1/qan/job/clean-overdue?overdueInDays=120');
});
