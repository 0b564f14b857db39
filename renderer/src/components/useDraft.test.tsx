import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { queryClient, readAnew } from '#page/api/queryClient.ts';
import { useDraft } from './useDraft.ts';
import { useSave } from './useSave.ts';
import { ToastProvider } from './useToast.tsx';

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>
    <ToastProvider>{children}</ToastProvider>
  </QueryClientProvider>
);

test.each([
  { case: 'while it is sent', during: 'write', isRefused: false, changes: { time: 'old' } },
  { case: 'while it is read again', during: 'read', isRefused: false, changes: { time: 'old' } },
  { case: 'while it is refused', during: 'write', isRefused: true, changes: {} },
])('a field put back after the press on "Save", $case, holds what was typed last', async row => {
  queryClient.clear();
  let engine = { time: 'old' };
  const gates = { write: Promise.withResolvers<void>(), read: Promise.withResolvers<void>() };
  const readStored = async () => {
    if (engine.time !== 'old') await gates.read.promise;
    return engine;
  };
  const useForm = () => {
    const { data = engine } = useQuery({ queryKey: ['form'], queryFn: readStored });
    const form = useDraft('form', data);
    const write = async () => {
      const sent = { ...engine, ...form.changes };
      await gates.write.promise;
      if (row.isRefused) throw new Error('No');
      engine = sent;
      readAnew();
    };
    return { ...form, ...useSave(write, { failed: 'No' }) };
  };
  const { result } = renderHook(useForm, { wrapper });
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));

  act(() => result.current.change({ time: 'new' }));
  let saved: Promise<boolean> | undefined;
  await act(async () => void (saved = result.current.save()));
  if (row.during === 'write') act(() => result.current.change({ time: 'old' }));
  gates.write.resolve();
  await act(() => saved);
  if (row.during === 'read') act(() => result.current.change({ time: 'old' }));
  gates.read.resolve();
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  await act(async () => {});

  expect(result.current.draft).toEqual({ time: 'old' });
  expect(result.current.changes).toEqual(row.changes);
  // What a colleague stores later is shown, unless there is something unsaved.
  act(() => void queryClient.setQueryData(['form'], { time: "a colleague's" }));
  await waitFor(() => expect(result.current.draft.time).toBe(row.isRefused ? "a colleague's" : 'old'));
});

test('a form is not drawn anew when other data is read', async () => {
  queryClient.clear();
  let drawn = 0;
  const { result } = renderHook(
    () => {
      drawn++;
      return useDraft('form', { time: 'old' });
    },
    { wrapper },
  );
  act(() => result.current.change({ time: 'new' }));
  const before = drawn;
  // Views hear of a read only after a moment.
  const readOther = () => new Promise(resolve => setTimeout(() => resolve('read'), 20));
  await act(() => queryClient.fetchQuery({ queryKey: ['other'], queryFn: readOther }));
  expect(drawn).toBe(before);
});
