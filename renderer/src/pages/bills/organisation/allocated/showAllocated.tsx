import { QueryClientProvider } from '@tanstack/react-query';
import { render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { vi } from 'vitest';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';

/** For tests: a part of an organisation's bill, under another user's grant. */
export function showAllocated(view: ReactNode) {
  const open = vi.fn();
  queryClient.clear();
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter initialEntries={['/bills/domain/d1?grant=g1']}>
          <GrantContext value={{ rbacAccessId: 'g1', isShared: true }}>
            <TabsContext value={{ open } as unknown as TabsContextValue}>{view}</TabsContext>
          </GrantContext>
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return { openTab: open };
}
