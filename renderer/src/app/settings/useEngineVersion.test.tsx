/*
 * Checks that a failed request for the engine version isn't held against the next mount. Both
 * hooks share the app's queryClient, so the second one meets the cache entry that the first left
 * behind.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { WorkspaceProvider } from '../context/WorkspaceContext.tsx';
import { useEngineVersion } from './useEngineVersion.ts';

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>
    <WorkspaceProvider>{children}</WorkspaceProvider>
  </QueryClientProvider>
);

test('an engine that couldn’t be reached is asked again the next time', async () => {
  let answer: unknown = { status: 503, data: null };
  window.qan = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
    'api.request': () => answer,
  }).qan;
  const first = renderHook(useEngineVersion, { wrapper });
  // The hook returns a dash both while loading and after a failure, so the test reads the error
  // state from the cache. The key must match the hook's, with the active workspace's id last.
  await waitFor(() => expect(queryClient.getQueryState(['help', 'engineVersion', 'local'])?.status).toBe('error'));
  expect(first.result.current).toBe('—');
  first.unmount();
  answer = { status: 200, data: { data: { version: '4.2' } } };
  // The ten-minute stale time doesn't hold this request back, since the failed query has no data
  // that could count as fresh.
  const second = renderHook(useEngineVersion, { wrapper });
  await waitFor(() => expect(second.result.current).toBe('4.2'));
});
