import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { DBillAnomalyTab } from './DBillAnomalyTab.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

function open(address: string, answer: (path: string) => Partial<ApiResponse>) {
  fakeEngine(({ path }) => answer(path));
  const router = createMemoryRouter([{ path: '/:domainId/:unitId?', element: <DBillAnomalyTab /> }], {
    initialEntries: [address],
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <TabsContext value={{ open: vi.fn() } as Partial<TabsContextValue> as TabsContextValue}>
          <RouterProvider router={router} />
        </TabsContext>
      </ToastProvider>
    </QueryClientProvider>,
  );
}

const rulesets = success({ domainName: 'Group', list: [{ id: 'r1', name: 'R' }] });
const isDays = (path: string) => path.endsWith('/bills/anomaly');

test.each([
  { case: 'an organisation', address: '/org', isKnown: isDays },
  { case: 'a cost centre', address: '/org/u1', isKnown: (path: string) => !isDays(path) },
])('$case that was deleted is not found', async ({ address, isKnown }) => {
  open(address, path => (isKnown(path) ? rulesets : { status: 404, data: { code: 1 } }));
  expect(await screen.findByText('Page not found')).toBeTruthy();
});
