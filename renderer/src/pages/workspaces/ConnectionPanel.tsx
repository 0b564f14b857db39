import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { SidePanel } from './SidePanel.tsx';

/** The way to a remote engine in one line. */
export function routeText({ proxy }: Pick<Workspace, 'proxy'>, t: TFunction): string {
  if (!proxy || !isProxyActive(proxy)) return t('common:startup.direct');
  const { kind, host = '', port, username } = proxy;
  if (kind === 'ssh') return `SSH ${username ? `${username}@` : ''}${host}:${port || 22}`;
  return `${kind === 'socks5' ? 'SOCKS5' : 'HTTP'} ${host}${port ? `:${port}` : ''}`;
}

/** Where a remote workspace's engine is, and how it is reached. */
export function ConnectionPanel({ workspace }: { workspace: Workspace }) {
  const { t } = useTranslation('common');
  const rows = [
    { label: t('startup.server'), value: workspace.baseUrl ?? '' },
    { label: t('startup.route'), value: routeText(workspace, t) },
  ];
  return (
    <SidePanel title={t('startup.connection')}>
      <dl className="grid gap-4 px-4 py-3.5">
        {rows.map(({ label, value }) => (
          <div key={label}>
            <dt className="text-caption text-muted-foreground">{label}</dt>
            <dd className="mt-0.5 font-mono text-caption break-all select-text">{value}</dd>
          </div>
        ))}
      </dl>
    </SidePanel>
  );
}
