import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { useToast } from '#page/components/useToast.tsx';

/** Restarts the page in a workspace, or on the launcher with an empty id; says so when that is refused. */
export function useSwitchWorkspace(): (id: string) => void {
  const { t } = useTranslation('common');
  const { switchTo } = useWorkspace();
  const toast = useToast();
  return useCallback(
    id => void switchTo(id).catch(() => toast.error(t(id ? 'workspace.launcher.enterFailed' : 'state.error'))),
    [switchTo, toast, t],
  );
}
