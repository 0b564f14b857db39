import { QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { ApiError } from '#page/api/apiRequest.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { DeletionDialog } from './DeletionDialog.tsx';
import { ToastProvider } from './useToast.tsx';

test.each([
  {
    case: 'what an attempt without an answer has deleted',
    reason: new ApiError(404, { code: 404 }, 'Gone'),
    closes: 1,
  },
  { case: 'what the engine keeps', reason: new ApiError(409, { code: 409 }, 'In use'), closes: 0 },
  { case: 'what the page finds changed', reason: Object.assign(new Error('Changed'), { status: 404 }), closes: 0 },
])('$case: the dialog closes $closes times', async ({ reason, closes }) => {
  const onClose = vi.fn();
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <DeletionDialog
          title="Budget"
          submit="Delete"
          failed="No"
          onDelete={() => Promise.reject(reason)}
          onClose={onClose}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  await act(async () => screen.getByRole('button', { name: 'Delete' }).click());
  expect(onClose).toHaveBeenCalledTimes(closes);
  expect(screen.queryAllByText(reason.message)).toHaveLength(closes ? 0 : 1);
});
