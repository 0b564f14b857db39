import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { UploadProgress, UploadResult } from '#bridge/bills.ts';
import { DATA_CHANGED_EVENT } from '#page/api/apiRequest.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { UploadSection } from './UploadSection.tsx';

beforeEach(() => i18n.changeLanguage('en'));

function open() {
  const listeners = new Set<(progress: UploadProgress & { accountId: string }) => void>();
  const upload = Promise.withResolvers<UploadResult>();
  const workspace = {
    list: async () => [],
    getActive: async () => '',
    sessions: async () => [],
    getLastUsed: async () => '',
    onChanged: () => () => {},
  };
  const bills = {
    uploadRawBill: vi.fn(() => upload.promise),
    onUploadProgress: (listener: (progress: UploadProgress & { accountId: string }) => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  Object.assign(window, { qan: { workspace, bills } });
  const account = { id: 'a1', name: 'Asia', type: 'ECloudValley', currency: 'USD', defaultGroupBy: 'service' };
  const shown = (key: string) => (
    <QueryClientProvider client={queryClient}>
      <WorkspaceProvider>
        <ToastProvider>
          <UploadSection key={key} account={{ ...account, credentials: { awsAccountId: '730144962805' } }} />
        </ToastProvider>
      </WorkspaceProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(shown('first'));
  const lookElsewhere = () => rerender(shown('second'));
  const push = (progress: UploadProgress, accountId = 'a1') =>
    act(() => listeners.forEach(listener => listener({ accountId, ...progress })));
  return { listeners, upload, push, lookElsewhere };
}

const start = () => fireEvent.click(screen.getByRole('button', { name: 'Choose file & upload' }));

test('an upload shows how far it is, and ends with its result', async () => {
  const { listeners, upload, push, lookElsewhere } = open();
  const changed = vi.fn();
  window.addEventListener(DATA_CHANGED_EVENT, changed, { once: true });
  expect(screen.getByLabelText('AWS Account ID')).toHaveProperty('value', '730144962805');
  start();
  expect(screen.queryByRole('progressbar')).toBeNull();
  push({ loaded: 1, total: 3, processing: false });
  push({ loaded: 2, total: 3, processing: false }, 'another');
  lookElsewhere();
  screen.getByText('Uploading… 33%');
  push({ loaded: 0, total: 0, processing: true });
  screen.getByText('Uploaded — server processing…');
  await act(async () => upload.resolve({ ok: true, fileName: 'cur.zip' }));
  screen.getByText('Bill uploaded: cur.zip');
  expect(screen.queryByRole('progressbar')).toBeNull();
  expect(listeners.size).toBe(0);
  // The account's bill is another one now.
  expect(changed).toHaveBeenCalled();
});

test.each<{ case: string; end: (upload: PromiseWithResolvers<UploadResult>) => void; told: string | null }>([
  {
    case: 'nothing after a dismissed file dialog',
    end: ({ resolve }) => resolve({ ok: false, canceled: true }),
    told: null,
  },
  { case: 'why it failed', end: ({ resolve }) => resolve({ ok: false, error: 'No space' }), told: 'No space' },
  { case: 'that it failed', end: ({ reject }) => reject(new Error('')), told: 'Bill upload failed' },
])('an upload tells $case', async ({ end, told }) => {
  const { upload } = open();
  start();
  await act(async () => end(upload));
  await waitFor(() => screen.getByRole('button', { name: 'Choose file & upload' }));
  expect(screen.queryAllByRole('button', { name: 'Close' })).toHaveLength(told ? 1 : 0);
  if (told) screen.getByText(told);
});

test('the guide turns by arrow keys, and Escape closes its large picture alone', () => {
  open();
  const heard = vi.fn();
  document.addEventListener('keydown', heard);
  const press = (key: string) => fireEvent.keyDown(document.body, { key });
  screen.getByText('1 / 2');
  press('ArrowLeft');
  screen.getByText('2 / 2');
  fireEvent.click(screen.getAllByRole('button', { name: 'View larger' })[0]!);
  press('ArrowRight');
  expect(screen.getByRole('dialog').textContent).toContain('1: Username & Pass');
  heard.mockClear();
  press('Escape');
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(heard).not.toHaveBeenCalled();
  press('Escape');
  expect(heard).toHaveBeenCalledOnce();
  document.removeEventListener('keydown', heard);
});
