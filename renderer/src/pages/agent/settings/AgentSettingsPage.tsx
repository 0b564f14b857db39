import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { AgentCapabilities } from './AgentCapabilities.tsx';

/** What the agent runs on and which tools it may use, for all workspaces. */
export function AgentSettingsPage() {
  const { t } = useTranslation('nav');
  const kind = t('agentSettings');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([{ label: t('agent'), to: '/agent' }, kind]);
  return <AgentCapabilities />;
}
