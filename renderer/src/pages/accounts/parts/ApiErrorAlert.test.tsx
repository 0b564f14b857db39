import { fireEvent, render, screen } from '@testing-library/react';
import { beforeAll, expect, test, vi } from 'vitest';
import { ApiError } from '#page/api/apiRequest.ts';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { ApiErrorAlert } from './ApiErrorAlert.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});

test('the details are copied in the order for support, and only a finished copy is called one', async () => {
  const writeText = vi.fn<(text: string) => Promise<void>>();
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  const details = { requestId: 'p1', providerMessage: '', operation: 'ListBills', provider: 'AWS' };
  const error = new ApiError(400, { code: 7, error: { message: 'Refused', requestId: 'q1', details } }, '');
  window.qan = fakeBridge({ 'workspace.list': [], 'workspace.sessions': [] }).qan;
  const { rerender } = render(<ApiErrorAlert error={error} onDismiss={() => {}} />, { wrapper: WorkspaceProvider });

  writeText.mockRejectedValueOnce(new Error('no clipboard'));
  fireEvent.click(screen.getByText('Copy'));
  await screen.findByText('Could not copy');
  expect(screen.queryByText('Copied')).toBeNull();

  writeText.mockResolvedValueOnce();
  fireEvent.click(screen.getByText('Copy'));
  await screen.findByText('Copied');
  expect(Object.entries(JSON.parse(writeText.mock.lastCall![0]) as object)).toEqual([
    ['message', 'Refused'],
    ['code', 7],
    ['httpStatus', 400],
    ['qanRequestId', 'q1'],
    ['provider', 'AWS'],
    ['operation', 'ListBills'],
    ['providerRequestId', 'p1'],
  ]);

  rerender(<ApiErrorAlert error={new ApiError(502, undefined, 'HTTP 502')} onDismiss={() => {}} />);
  expect(screen.getByText('Copy')).toBeTruthy();
});
