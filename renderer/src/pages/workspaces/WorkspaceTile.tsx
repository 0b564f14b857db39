import { ArrowLeftRight, Clock, Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { Workspace } from '#bridge/workspace.ts';
import { pathTo } from '#common/pathTo.ts';
import { isProxyActive } from '#common/workspaceRules.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { workspaceDisplayName } from '#page/components/workspaceDisplayName.ts';
import { WorkspaceLogo } from '#page/components/WorkspaceLogo.tsx';
import { CurrentPill } from './CurrentPill.tsx';
import type { Standing } from './useStanding.ts';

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
  /** Of the active workspace alone. */
  standing: Standing | undefined;
  /** The one that was entered last. */
  recent: boolean;
  loggedIn: boolean;
  /** While some workspace is being entered. */
  entering: 'this' | 'another' | '';
  onEnter: () => void;
}

export function WorkspaceTile({ workspace, standing, recent, loggedIn, entering, onEnter }: WorkspaceTileProps) {
  const { t } = useTranslation('common');
  const { type } = workspace;
  const active = standing !== undefined;
  const signsIn = type === 'remote' && !loggedIn;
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
          <Link to={pathTo`/workspaces/${workspace.id}`}>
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
      <footer className="mt-auto flex min-h-12 flex-wrap items-center justify-between gap-2 pt-4">
        <StandingLine type={type} standing={standing} recent={recent} />
        {standing === 'ready' || standing === 'starting' ? (
          <CurrentPill>{t('workspace.launcher.current')}</CurrentPill>
        ) : (
          <WorkButton
            variant="secondary"
            size="sm"
            className="ml-auto max-w-full"
            working={entering === 'this'}
            disabled={entering !== ''}
            onClick={onEnter}
          >
            <span className="truncate">
              {signsIn
                ? t('workspace.launcher.workspaceLogin')
                : t(active ? 'workspace.launcher.enter' : 'workspace.launcher.switch')}
            </span>
            <ArrowLeftRight aria-hidden className="size-3.5 text-muted-on-shell" />
          </WorkButton>
        )}
      </footer>
    </section>
  );
}

type StandingLineProps = Pick<WorkspaceTileProps, 'standing' | 'recent'> & Pick<Workspace, 'type'>;

function StandingLine({ type, standing, recent }: StandingLineProps) {
  const { t } = useTranslation('common');
  const local = type === 'local';
  const line = (mark: ReactNode, text: string, className = 'text-caption text-muted-foreground') => (
    <span className={cn('flex shrink-0 items-center gap-2', className)}>
      {mark}
      {text}
    </span>
  );
  const dot = (colour: string) => <span aria-hidden className={cn('size-2 rounded-full', colour)} />;
  if (standing === 'ready') {
    return line(
      dot('bg-success'),
      t(local ? 'workspace.launcher.running' : 'workspace.launcher.connected'),
      'text-foreground',
    );
  }
  if (standing === 'starting') return line(dot('bg-muted-foreground motion-safe:animate-pulse'), t('auth.starting'));
  // The engines of this machine have failed; a remote one merely knows nobody.
  if (standing && type !== 'remote') return line(dot('bg-destructive'), t('workspace.sharedPhase.error'));
  if (recent && !standing) return line(<Clock aria-hidden className="size-3.5" />, t('workspace.launcher.recent'));
  return line(null, t(local ? 'workspace.launcher.notStarted' : 'workspace.launcher.notConnected'));
}
