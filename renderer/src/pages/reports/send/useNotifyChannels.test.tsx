/*
 * Checks that the mark for a successful sending belongs to the view that was sent. The hook runs
 * against a fake engine that accepts every request, inside the query and toast providers.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import type { NotificationChannel, NotifyPayload } from '#page/api/notificationRecords.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { useNotifyChannels } from './useNotifyChannels.ts';

// The hook keys `sentId` by the payload's JSON, so going from USD to EUR makes a new subject and
// the mark falls back to an empty string.
test('only the view that was sent is marked as sent', async () => {
  fakeEngine(() => success({}));
  const view = (toCurrency: string) => ({ topic: 'PBill', toCurrency }) as NotifyPayload;
  const { result, rerender } = renderHook(({ currency }) => useNotifyChannels(view(currency), ''), {
    initialProps: { currency: 'USD' },
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <ToastProvider>{children}</ToastProvider>
      </QueryClientProvider>
    ),
  });
  // Waiting for `send` inside `act` lets the write end and `sentId` be set before the next line
  // reads it.
  await act(() => result.current.send({ id: 'w1', name: 'Finance' } as NotificationChannel));
  expect(result.current.sentId).toBe('w1');
  rerender({ currency: 'EUR' });
  expect(result.current.sentId).toBe('');
});
