import { useTranslation } from 'react-i18next';
import type { ProxySecretFlags, ProxySecrets, WorkspaceProxy } from '#bridge/workspace.ts';
import { SectionTitle } from './ConnectionSettings.tsx';
import { NO_SECRETS } from './route.ts';
import { WorkspaceProxyFields } from './WorkspaceProxyFields.tsx';

interface RouteDraft {
  proxy: WorkspaceProxy;
  secrets: ProxySecrets;
}

interface RouteSectionProps {
  draft: RouteDraft;
  change: (part: Partial<RouteDraft>) => void;
  /** What is stored already. */
  flags?: ProxySecretFlags;
  /** What was stored for another server. */
  lapsed?: ProxySecretFlags;
  disabled: boolean;
}

export function RouteSection({ draft, change, flags = NO_SECRETS, lapsed = NO_SECRETS, disabled }: RouteSectionProps) {
  const { t } = useTranslation('common');
  return (
    <>
      <SectionTitle>{t('proxy.title')}</SectionTitle>
      <WorkspaceProxyFields
        proxy={draft.proxy}
        // What was typed for one kind of server isn't meant for another.
        setProxy={proxy => change(proxy.kind === draft.proxy.kind ? { proxy } : { proxy, secrets: {} })}
        secrets={draft.secrets}
        setSecrets={secrets => change({ secrets })}
        flags={flags}
        lapsed={lapsed}
        disabled={disabled}
      />
    </>
  );
}
