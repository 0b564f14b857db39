import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { pathTo } from '#common/pathTo.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { unstored } from '#page/api/unstored.ts';
import { useToast } from '#page/components/useToast.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';

/** What the open dashboard needs of its page: the right address, and a word when it is left. */
export function useDashboardPage(routeId: string): { problem: string | null } {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const navigate = useNavigate();
  const { dashboard, id, problem, hasChanges } = useDashboardEditor();
  const textOf = (cause: unknown) => errorMessage(cause) || t('common:state.error');

  const leave = useEffectEvent(async () => {
    await dashboard.store();
    if (!unstored.has(dashboard)) return;
    toast.error([t('dashboard.unsaved'), dashboard.name, textOf(dashboard.getState().problem)].join(' · '));
  });
  useEffect(() => {
    const hide = dashboard.show();
    return () => {
      hide();
      void leave();
    };
  }, [dashboard]);

  // A new dashboard gets its address when it has been stored.
  useEffect(() => {
    if (id !== routeId) void navigate(pathTo`/dashboard/${id}`, { replace: true });
  }, [id, routeId, navigate]);

  return { problem: problem !== null && hasChanges ? textOf(problem) : null };
}
