import { useEffect, useState } from 'react';
import type { ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { routeOwner } from '#common/secretOwner.ts';
import { useReread } from '#page/api/useReread.ts';
import type { ConnectionMessage } from './ConnectionSettings.tsx';
import { effectiveRoute, NO_SECRETS } from './route.ts';
import { workspaceMetaKey } from './workspaceMetaKey.ts';

interface ConnectionDraft {
  proxy: WorkspaceProxy;
  secrets: ProxySecrets;
}

/** A route that isn't used may remember one: what it remembers makes no difference. */
function comparable({ proxy, ...rest }: ConnectionDraft): string {
  const insecureTLS = proxy.insecureTLS || undefined;
  return JSON.stringify({ ...rest, proxy: proxy.kind === 'none' ? { insecureTLS } : { ...proxy, insecureTLS } });
}

/**
 * What the editors of stored workspaces share: a draft beside what is saved, one operation at a time, and the server
 * that a test has seen, which the next save pins unless the draft has changed since.
 */
export function useConnectionEditor<Draft extends ConnectionDraft>(
  workspaceId: string,
  stored: Draft,
  onBusyChange?: (busy: boolean) => void,
) {
  const [draft, setDraft] = useState(stored);
  const [saved, setSaved] = useState(stored);
  const [busy, setBusy] = useState<'test' | 'save' | null>(null);
  const [result, setResult] = useState<ConnectionMessage | null>(null);
  const [hasSaved, setHasSaved] = useState(false);
  const [fingerprint, setFingerprint] = useState<string>();
  const { flags, loadFlags } = useSecretFlags(workspaceId);
  const reread = useReread();
  const isChanged = comparable(draft) !== comparable(saved);
  const route = effectiveRoute(draft.proxy, fingerprint);
  const isStoredRoute = routeOwner(route) === routeOwner(effectiveRoute(saved.proxy, undefined));

  const isHeld = busy !== null || isChanged;
  useEffect(() => {
    onBusyChange?.(isHeld);
    return () => onBusyChange?.(false);
  }, [isHeld, onBusyChange]);

  /** Runs one operation and shows what it has to say. */
  const run = async (operation: 'test' | 'save', work: () => Promise<ConnectionMessage | null>) => {
    setBusy(operation);
    setResult(null);
    if (operation === 'test') setHasSaved(false);
    setResult(await work());
    setBusy(null);
  };
  return {
    draft,
    saved,
    /** The stored secrets that hold for the draft's route. */
    flags: isStoredRoute ? flags : NO_SECRETS,
    /** Those that were for another server and are asked for again. */
    lapsed: isStoredRoute ? NO_SECRETS : flags,
    busy,
    result,
    isChanged,
    /** Something was saved here, and nothing changed since. */
    isSaved: hasSaved && !isChanged,
    route,
    /** A pin that is left out stays with the host. If an edit has removed it, it is sent as "". */
    routeToSave: saved.proxy.hostFingerprint && !route.hostFingerprint ? { ...route, hostFingerprint: '' } : route,
    change: (part: Partial<Draft>) => {
      setDraft(now => ({ ...now, ...part }));
      setResult(null);
      setFingerprint(undefined);
    },
    run,
    pin: setFingerprint,
    /** The host holds this now. */
    keep: async (stored: Draft) => {
      setDraft(stored);
      setSaved(stored);
      setFingerprint(undefined);
      setHasSaved(true);
      void reread(workspaceMetaKey(workspaceId));
      await loadFlags();
    },
  };
}

export type ConnectionEditor = ReturnType<typeof useConnectionEditor>;

/** Which secrets of a route are stored; none while that isn't known. */
function useSecretFlags(workspaceId: string) {
  const [flags, setFlags] = useState(NO_SECRETS);
  useEffect(() => {
    let stopped = false;
    window.qan.workspace.proxyFlags(workspaceId).then(
      now => stopped || setFlags(now),
      () => undefined,
    );
    return () => {
      stopped = true;
    };
  }, [workspaceId]);
  const loadFlags = () => window.qan.workspace.proxyFlags(workspaceId).then(setFlags, () => undefined);
  return { flags, loadFlags };
}
