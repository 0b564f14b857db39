import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { pathTo } from '#common/pathTo.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { hasChanges } from '../editor/editorState.ts';

/** What the open dashboard needs of its page: questions to the user, the right address, and a word when it is left. */
export function useDashboardPage(routeId: string): { problem: string | null } {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const confirm = useConfirm();
  const navigate = useNavigate();
  const { search } = useLocation();
  const { dashboard, ...state } = useDashboardEditor();
  const { id, currentPanel, isHeld } = state;
  const isTold = state.refused !== null && state.refused === state.parsed;
  const textOf = (cause: unknown) => errorMessage(cause) || t('common:state.error');

  const mayReplace = useEffectEvent(() =>
    confirm({
      title: t('dashboard.unreadable.replaceTitle'),
      description: t('dashboard.unreadable.replaceDesc'),
      danger: true,
    }),
  );
  const leave = useEffectEvent(async () => {
    await dashboard.store();
    const { problem, parsed } = dashboard.getState();
    if (isTold || problem === null || !hasChanges(dashboard.getState())) return;
    toast.error([t('dashboard.unsaved'), parsed?.name, textOf(problem)].filter(Boolean).join(' · '));
  });
  useEffect(() => {
    dashboard.show(() => mayReplace());
    return () => {
      dashboard.hide();
      void leave();
    };
  }, [dashboard]);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const press = () => {
      clearTimeout(timer);
      dashboard.hold(true);
    };
    // What was pressed hears of the release, and of the click, before.
    const release = () => {
      timer = setTimeout(() => dashboard.hold(false));
    };
    window.addEventListener('mousedown', press, true);
    window.addEventListener('mouseup', release, true);
    return () => {
      clearTimeout(timer);
      dashboard.hold(false);
      window.removeEventListener('mousedown', press, true);
      window.removeEventListener('mouseup', release, true);
    };
  }, [dashboard]);

  // A new dashboard gets its address when it has been stored, but not from under the user's hand.
  const address = id === routeId || currentPanel || isHeld ? null : pathTo`/dashboard/${id}`;
  useEffect(() => {
    if (address) void navigate({ pathname: address, search }, { replace: true });
  }, [address, search, navigate]);

  return { problem: state.problem !== null && state.hasChanges ? textOf(state.problem) : null };
}
