import { QueryClientProvider } from '@tanstack/react-query';
import { queryClient } from '#page/api/queryClient.ts';
import { Boundary } from '#page/components/Boundary.tsx';
import { ConfirmProvider } from '#page/components/useConfirm.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { AppLayout } from './AppLayout.tsx';
import { CloseConfirm } from './CloseConfirm.tsx';
import { AuthProvider } from './context/AuthContext.tsx';
import { SettingsProvider } from './context/SettingsContext.tsx';
import { WorkspaceProvider } from './context/WorkspaceContext.tsx';
import { FrameCrash } from './FrameCrash.tsx';
import { LeaveQuestion } from './LeaveQuestion.tsx';

export function App() {
  return (
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <ToastProvider>
          <ConfirmProvider>
            {/* Outside the workspace: it answers on every screen, from the start on. */}
            <CloseConfirm />
            <LeaveQuestion />
            <Boundary fallback={<FrameCrash />}>
              <WorkspaceProvider>
                <AuthProvider>
                  <AppLayout />
                </AuthProvider>
              </WorkspaceProvider>
            </Boundary>
          </ConfirmProvider>
        </ToastProvider>
      </SettingsProvider>
    </QueryClientProvider>
  );
}
