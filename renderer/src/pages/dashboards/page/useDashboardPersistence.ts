import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { ApiError, RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { differ, type ParsedDashboard } from '../parsedDashboard.ts';
import { createdFrom, type DashboardSeed } from './DashboardSeed.ts';
import { DashboardWriter, UNNAMED } from './DashboardWriter.ts';
import { forgetUnsaved, keepUnsaved } from './unsavedDashboards.ts';

/** The engine has read it and won't have it: the same again would end the same way. */
const isFinal = (cause: unknown) =>
  cause instanceof RemoteReadOnlyError || (cause instanceof ApiError && cause.status < 500 && cause.status !== 401);

/** After each change of what is stored. */
const LOOK_AGAIN_MS = 3000;

interface OpenDashboard {
  routeId: string;
  /** As it was read last, null while that is unknown. */
  stored: ParsedDashboard | null;
  /** What is stored can't be shown, and would be lost. */
  isUnreadable: boolean;
}

/** Stores the open dashboard in the engine, and what is left to store when its page closes. */
export function useDashboardPersistence({ routeId, stored, isUnreadable }: OpenDashboard) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const confirm = useConfirm();
  const navigate = useNavigate();
  const seed = useLocation().state as DashboardSeed | null;
  const whenShown = useWhenShown();
  const { activeId } = useWorkspace();
  // The page is left for another workspace when that is the active one already.
  const [workspaceId] = useState(activeId);
  const isMouseDown = useMouseDown();
  const { parsed, original, currentPanel, hasChanges, ...editor } = useDashboardEditor();
  const { initDashboard, adoptDashboard, setOriginal, settlePanels, clearCurrentPanel } = editor;
  const [writer] = useState(() => new DashboardWriter(routeId, original));
  const [storedId, setStoredId] = useState(routeId);
  const [mayReplace, setMayReplace] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [refused, setRefused] = useState<ParsedDashboard | null>(null);

  const textOf = (cause: unknown) => errorMessage(cause) || t('common:state.error');
  const store = async (dashboard: ParsedDashboard) => {
    await writer.write(dashboard);
    forgetUnsaved(workspaceId, routeId);
    if (seed) createdFrom.set(seed, writer.id);
  };

  const { save, saving } = useSave(
    async () => {
      if (!parsed) return;
      if (isUnreadable && !mayReplace) {
        const request = {
          title: t('dashboard.unreadable.replaceTitle'),
          description: t('dashboard.unreadable.replaceDesc'),
          danger: true,
        };
        if (!(await confirm(request))) {
          clearCurrentPanel();
          return initDashboard(original ?? parsed);
        }
        writer.replaceUnreadable();
        setMayReplace(true);
      }
      await store(parsed);
      setError(null);
      setOriginal(parsed);
      setStoredId(writer.id);
      // The engine didn't say where it is; the list does.
      if (writer.id === NEW_DASHBOARD_ID) whenShown(() => navigate('/dashboard'));
    },
    {
      failed: cause => {
        setError(textOf(cause));
        if (isFinal(cause)) setRefused(parsed);
        return null;
      },
    },
  );

  const readAt = useRef(0);
  useEffect(() => {
    readAt.current = performance.now();
  }, [stored]);

  // Another tab or a colleague may have changed it: that shows as soon as it is read, unless something here is unsaved.
  const adopt = useEffectEvent((newest: ParsedDashboard) => {
    if (!original || isMouseDown.current) return;
    if (!differ(newest, { ...original, name: original.name || UNNAMED })) return;
    writer.adopt(newest);
    adoptDashboard(newest);
    settlePanels(writer.withLastWrite(newest, readAt.current));
  });
  const isAtWork = hasChanges || saving || currentPanel !== null;
  useEffect(() => {
    if (stored && !isAtWork) adopt(stored);
  }, [stored, isAtWork]);

  // While people work on it, each sees before long what the others have stored.
  const reread = useReread();
  useEffect(() => {
    const timer = setTimeout(() => void reread(qk.dashboards.detail(routeId)), LOOK_AGAIN_MS);
    return () => clearTimeout(timer);
  }, [original, reread, routeId]);

  // A new dashboard gets its address when it has been stored. The page then starts anew, so this waits until no panel
  // is being edited or moved.
  const address = storedId === routeId || currentPanel ? null : `/dashboard/${encodeURIComponent(storedId)}`;
  useEffect(() => {
    if (!address) return;
    const go = () => void navigate(address, { replace: true });
    if (!isMouseDown.current) return go();
    let timer: ReturnType<typeof setTimeout> | undefined;
    // What was pressed hears of the release, and of the click, before.
    const release = () => (timer = setTimeout(go));
    window.addEventListener('mouseup', release);
    return () => {
      window.removeEventListener('mouseup', release);
      clearTimeout(timer);
    };
  }, [address, navigate, isMouseDown]);

  const leave = useEffectEvent(async () => {
    if (!parsed) return;
    try {
      await store(parsed);
    } catch (cause) {
      keepUnsaved(workspaceId, writer.id, { before: writer.stored, edited: parsed });
      // Of what was refused the page has told already.
      if (parsed !== refused)
        toast.error([t('dashboard.unsaved'), parsed.name, textOf(cause)].filter(Boolean).join(' · '));
    }
  });
  useEffect(() => () => void leave(), []);

  // A reload, as when another workspace is entered, leaves no time to store anything in the engine.
  const keepAtReload = useEffectEvent(() => {
    if (parsed && hasChanges) keepUnsaved(workspaceId, writer.id, { before: writer.stored, edited: parsed });
  });
  useEffect(() => {
    const keep = () => keepAtReload();
    window.addEventListener('pagehide', keep);
    return () => window.removeEventListener('pagehide', keep);
  }, []);
  // The engine had it after all.
  useEffect(() => {
    if (!hasChanges) forgetUnsaved(workspaceId, routeId);
  }, [hasChanges, workspaceId, routeId]);

  const remove = async () => {
    await writer.remove();
    forgetUnsaved(workspaceId, routeId);
    whenShown(() => navigate('/dashboard'));
  };
  return { saving, error, isRefused: refused !== null && refused === parsed, save, remove };
}

/** Whether a mouse button is down. Nothing is drawn anew for it. */
function useMouseDown() {
  const isDown = useRef(false);
  useEffect(() => {
    const press = () => (isDown.current = true);
    const release = () => (isDown.current = false);
    window.addEventListener('mousedown', press, true);
    window.addEventListener('mouseup', release, true);
    return () => {
      window.removeEventListener('mousedown', press, true);
      window.removeEventListener('mouseup', release, true);
    };
  }, []);
  return isDown;
}
