/*
 * Walks the hook through the life of a conversation: new and unlisted, listed, gone during a
 * refresh, and gone for good. Only the last step may leave it.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { SessionMeta } from '#bridge/agent.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { useLeaveDeleted } from './useLeaveDeleted.ts';

test('a conversation is left when the list has lost it, but not before it is listed at all', async () => {
  // The hook acts just within an active workspace, so the bridge names one.
  window.qan = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
  }).qan;
  let left = 0;
  const { rerender } = renderHook(
    ({ listed, activeId, refreshing = false }: { listed: string[]; activeId: string | null; refreshing?: boolean }) => {
      const data = listed.map(id => ({ id }) as SessionMeta);
      useLeaveDeleted({ data, refreshing, error: null } as AsyncData<SessionMeta[]>, activeId, () => (left += 1));
    },
    { wrapper: WorkspaceProvider, initialProps: { listed: ['old'], activeId: null } as never },
  );
  // Lets the provider take in the bridge's answers first.
  await act(async () => undefined);
  // Not listed yet: the remembered id is still null, so it isn't left.
  rerender({ listed: ['old'], activeId: 'new' });
  // Now it is listed and remembered.
  rerender({ listed: ['new', 'old'], activeId: 'new' });
  // An empty list during a refresh proves nothing.
  rerender({ listed: [], activeId: 'new', refreshing: true });
  expect(left).toBe(0);
  rerender({ listed: ['old'], activeId: 'new' });
  expect(left).toBe(1);
});
