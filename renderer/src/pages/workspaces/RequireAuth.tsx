import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';

/** Shows its pages only with a session in the active workspace, else what keeps it from having one. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const { t } = useTranslation('common');
  const { isAuthenticated, isLoading, bootstrapState } = useAuth();
  if (isAuthenticated) return children;
  if (isLoading) {
    return <LoadingState variant="inline" label={t('auth.starting')} className="flex-1 justify-center py-32" />;
  }
  return (
    <StatePanel
      kind="error"
      variant="page"
      title={t('auth.noSession')}
      error={bootstrapState?.errorMessage}
      onRetry={() => window.qan.localEngine.retry()}
    />
  );
}
