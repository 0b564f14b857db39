import { ArrowLeftRight, Clock, LoaderCircle, Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { Workspace } from '#bridge/workspace.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';
import { CurrentPill } from './CurrentPill.tsx';

const TYPE_LABELS: Record<Workspace['type'], string> = {
  local: 'workspace.localBadge',
  remote: 'workspace.custom',
  shared: 'workspace.launcher.sharedType',
};

/** Where a team's database is reached: its SSH server when it lies behind one. */
export function sharedPlace({ proxy, sharedDb }: Pick<Workspace, 'proxy' | 'sharedDb'>): string {
  if (isProxyActive(proxy) && proxy?.kind === 'ssh') return `SSH ${proxy.host ?? ''}:${proxy.port || 22}`;
  return `${sharedDb?.host ?? ''}:${sharedDb?.port || 5432}`;
}

interface WorkspaceTileProps {
  workspace: Workspace;
  active: boolean;
  /** The one that was entered last. */
  recent: boolean;
  loggedIn: boolean;
  /** While some workspace is being entered. */
  entering: 'this' | 'another' | '';
  onEnter: () => void;
}

export function WorkspaceTile({ workspace, active, recent, loggedIn, entering, onEnter }: WorkspaceTileProps) {
  const { t } = useTranslation('common');
  const { type } = workspace;
  const name = workspaceDisplayName(workspace, t);
  const place = { local: t('workspace.launcher.localData'), remote: workspace.baseUrl, shared: sharedPlace(workspace) };
  return (
    <section
      aria-label={name}
      aria-current={active || undefined}
      className={cn(
        'flex min-h-52 flex-col rounded-card border bg-card px-4 pt-[18px] pb-4',
        active ? 'border-brand ring-3 ring-brand/18' : 'border-border',
      )}
    >
      <header className="flex items-center gap-2.5">
        <WorkspaceLogo workspace={workspace} />
        <span className="min-w-0 flex-1 truncate text-caption text-muted-foreground">{t(TYPE_LABELS[type])}</span>
        <Button asChild variant="ghost" size="sm" className="-my-1 -mr-2">
          <Link to={`/workspaces/${encodeURIComponent(workspace.id)}`}>
            <Pencil aria-hidden />
            {t('action.edit')}
          </Link>
        </Button>
      </header>
      <h2 title={name} className="mt-[22px] truncate text-lg leading-6 font-semibold tracking-[-0.01em]">
        {name}
      </h2>
      <p title={place[type]} className="truncate text-caption text-muted-foreground">
        {place[type]}
      </p>
      <footer className="mt-auto flex min-h-12 items-center justify-between gap-2 pt-4">
        <Standing type={type} active={active} recent={recent} />
        {active ? (
          <CurrentPill>{t('workspace.launcher.current')}</CurrentPill>
        ) : (
          <Button variant="secondary" size="sm" className="min-w-0 shrink" disabled={entering !== ''} onClick={onEnter}>
            {entering === 'this' && <LoaderCircle aria-hidden className="motion-safe:animate-spin" />}
            <span className="truncate">
              {t(type === 'remote' && !loggedIn ? 'workspace.launcher.workspaceLogin' : 'workspace.launcher.switch')}
            </span>
            <ArrowLeftRight aria-hidden className="size-3.5 text-muted-on-shell" />
          </Button>
        )}
      </footer>
    </section>
  );
}

function Standing({ type, active, recent }: Pick<WorkspaceTileProps, 'active' | 'recent'> & Pick<Workspace, 'type'>) {
  const { t } = useTranslation('common');
  const line = (mark: ReactNode, text: string, className = 'text-caption text-muted-foreground') => (
    <span className={cn('flex shrink-0 items-center gap-2', className)}>
      {mark}
      {text}
    </span>
  );
  if (active) {
    return line(
      <span aria-hidden className="size-2 rounded-full bg-success" />,
      t(type === 'local' ? 'workspace.launcher.running' : 'workspace.launcher.connected'),
      'text-foreground',
    );
  }
  if (recent) return line(<Clock aria-hidden className="size-3.5" />, t('workspace.launcher.recent'));
  return line(null, t(type === 'local' ? 'workspace.launcher.notStarted' : 'workspace.launcher.notConnected'));
}
