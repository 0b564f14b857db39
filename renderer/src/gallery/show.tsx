import '../config/theme.css';
import '../config/i18n.ts';
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { queryClient } from '../api/queryClient.ts';
import { TabsContext, type TabsContextValue } from '../app/context/TabsContext.tsx';
import { WorkspaceProvider } from '../app/context/WorkspaceContext.tsx';
import { ToastProvider } from '../components/useToast.tsx';
import { frame } from './painted.ts';

/** Shows a view within what surrounds it in the product. Answers how to take it away. */
export function show(view: ReactNode): () => void {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  root.render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <WorkspaceProvider>
          <TabsContext value={{} as TabsContextValue}>{view}</TabsContext>
        </WorkspaceProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return () => {
    root.unmount();
    host.remove();
  };
}

/** Waits until all that was asked of the engine is answered and shown. */
export async function idle(): Promise<void> {
  while (queryClient.isFetching()) await frame();
  await frame();
}
