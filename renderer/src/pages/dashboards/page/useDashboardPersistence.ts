import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { ApiError, RemoteReadOnlyError } from '#page/api/apiRequest.ts';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useConfirm } from '#page/components/useConfirm.tsx';
import { useIsShown } from '#page/components/useIsShown.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { differ, type ParsedDashboard } from '../parsedDashboard.ts';
import { createdFrom, type DashboardSeed } from './DashboardSeed.ts';
import { DashboardWriter, UNNAMED } from './DashboardWriter.ts';
import { forgetUnsaved, keepUnsaved } from './unsavedDashboards.ts';

/** The engine has read it and won't have it: the same again would end the same way. */
const isRefusal = (cause: unknown) =>
  cause instanceof RemoteReadOnlyError || (cause instanceof ApiError && cause.status < 500 && cause.status !== 401);

interface OpenDashboard {
  routeId: string;
  /** As it was read last, null while that is unknown. */
  stored: ParsedDashboard | null;
  /** What is stored can't be shown, and would be lost. */
  isUnreadable: boolean;
  /** The user has hold of a panel. */
  isHeld: boolean;
}

/** Stores the open dashboard in the engine, and what is left to store when its page closes. */
export function useDashboardPersistence({ routeId, stored, isUnreadable, isHeld }: OpenDashboard) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const confirm = useConfirm();
  const navigate = useNavigate();
  const seed = useLocation().state as DashboardSeed | null;
  const isShown = useIsShown();
  const { parsed, original, currentPanel, hasChanges, initDashboard, setOriginal, undo } = useDashboardEditor();
  const [writer] = useState(() => new DashboardWriter(routeId, original));
  const [storedId, setStoredId] = useState(routeId);
  const [error, setError] = useState<string | null>(null);
  const [refused, setRefused] = useState<ParsedDashboard | null>(null);

  // The page at the new address begins anew, and so does one that takes over what others have stored: not while the user
  // sets up a panel or drags one.
  const isBusy = currentPanel !== null || isHeld;

  const textOf = (cause: unknown) => errorMessage(cause) || t('common:state.error');
  const store = async (dashboard: ParsedDashboard) => {
    await writer.write(dashboard);
    forgetUnsaved(routeId);
    if (seed) createdFrom.set(seed, writer.id);
  };

  const { save, saving } = useSave(
    async () => {
      if (!parsed) return;
      if (isUnreadable && !writer.mayReplace) {
        const request = {
          title: t('dashboard.unreadable.replaceTitle'),
          description: t('dashboard.unreadable.replaceDesc'),
          danger: true,
        };
        if (!(await confirm(request))) return undo();
        writer.mayReplace = true;
      }
      await store(parsed);
      setError(null);
      setOriginal(parsed);
      setStoredId(writer.id);
      // The engine didn't say where it is; the list does.
      if (writer.id === NEW_DASHBOARD_ID && isShown()) void navigate('/dashboard');
    },
    {
      failed: cause => {
        setError(textOf(cause));
        if (isRefusal(cause)) setRefused(parsed);
        return null;
      },
    },
  );

  // Another tab or a colleague may have changed it: that shows as soon as it is read, unless something here is unsaved.
  const adopt = useEffectEvent((newest: ParsedDashboard) => {
    if (!original || hasChanges || saving || isBusy) return;
    if (!differ(newest, { ...original, name: original.name || UNNAMED })) return;
    writer.adopt(newest);
    initDashboard(newest);
  });
  useEffect(() => {
    if (stored) adopt(stored);
  }, [stored]);

  const address = storedId === routeId || isBusy ? null : `/dashboard/${encodeURIComponent(storedId)}`;
  useEffect(() => {
    if (address) void navigate(address, { replace: true });
  }, [address, navigate]);

  const leave = useEffectEvent(async () => {
    if (!parsed) return;
    try {
      await store(parsed);
    } catch (cause) {
      keepUnsaved(writer.id, parsed);
      // Of what was refused the page has told already.
      if (parsed !== refused)
        toast.error([t('dashboard.unsaved'), parsed.name, textOf(cause)].filter(Boolean).join(' · '));
    }
  });
  useEffect(() => () => void leave(), []);

  // A reload, as when another workspace is entered, leaves no time to store anything in the engine.
  const keepAtReload = useEffectEvent(() => {
    if (parsed && hasChanges) keepUnsaved(writer.id, parsed);
  });
  useEffect(() => {
    const keep = () => keepAtReload();
    window.addEventListener('pagehide', keep);
    return () => window.removeEventListener('pagehide', keep);
  }, []);
  // The engine had it after all.
  useEffect(() => {
    if (!hasChanges) forgetUnsaved(routeId);
  }, [hasChanges, routeId]);

  const remove = async () => {
    await writer.remove();
    forgetUnsaved(routeId);
    if (isShown()) void navigate('/dashboard');
  };
  return { saving, error, isRefused: refused !== null && refused === parsed, save, remove };
}
