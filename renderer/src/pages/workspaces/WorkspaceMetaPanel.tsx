import { LogIn, TriangleAlert, WifiOff } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { EngineUser, Workspace } from '#bridge/workspace.ts';
import { useAuth, useUserId } from '#page/app/context/AuthContext.tsx';
import { Button, buttonVariants } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { labelled } from '#page/config/labelled.ts';
import { displayLanguage } from './displayLanguage.ts';
import { SHARED_ERROR_KEYS } from './SharedRecovery.tsx';
import { useStanding } from './useStanding.ts';
import { workspaceMetaKey } from './workspaceMetaKey.ts';

const box = 'rounded-card border border-border bg-card';

interface WorkspaceMetaPanelProps {
  workspace: Workspace;
  active: boolean;
  loggedIn: boolean;
  onLogin: () => void;
  /** The connection's settings, if it has any. */
  settingsRows?: ReactNode;
}

/** Who is signed in to the workspace's engine, or why that can't be said. */
export function WorkspaceMetaPanel({ settingsRows, ...props }: WorkspaceMetaPanelProps) {
  return (
    <>
      {/* Of one height, whatever there is to say: what stands below must not move away from under the pointer. */}
      <div className={cn(box, 'grid min-h-22 content-center px-4 py-3.5')}>
        {props.active && props.workspace.type !== 'remote' ? (
          <UserOfOwnEngine {...props} />
        ) : (
          <SignedInUser {...props} />
        )}
      </div>
      {settingsRows && <div className={box}>{settingsRows}</div>}
    </>
  );
}

type UserProps = Omit<WorkspaceMetaPanelProps, 'settingsRows'>;

/** An engine on this machine starts anew with its settings. Until it has, or if it can't, no network is to blame. */
function UserOfOwnEngine(props: UserProps) {
  const { t } = useTranslation('common');
  const standing = useStanding();
  const { sharedStatus } = useAuth();
  if (standing === 'starting') {
    return <WorkspaceStatusRow icon={<Spinner className="size-4" />} title={t('auth.starting')} />;
  }
  const { phase, error = '' } = sharedStatus ?? {};
  if (standing === 'failed' || phase === 'error') {
    const known = SHARED_ERROR_KEYS[error];
    return (
      <WorkspaceStatusRow
        danger
        icon={<TriangleAlert aria-hidden />}
        title={t('workspace.sharedPhase.error')}
        description={known ? t(known) : error}
        action={
          // There are all the ways on.
          <Link to="/" className={buttonVariants({ variant: 'outline', size: 'sm' })}>
            {t('workspace.launcher.enter')}
          </Link>
        }
      />
    );
  }
  return <SignedInUser {...props} />;
}

function SignedInUser({ workspace, active, loggedIn, onLogin }: UserProps) {
  const { t } = useTranslation('common');
  const { id, type } = workspace;
  const userId = useUserId();
  const load = () => window.qan.workspace.fetchMeta(id);
  // Another session or another state of the engine has another answer.
  const name = [...workspaceMetaKey(id), loggedIn, active, active && userId];
  const { data, error, loading, refreshing, refresh } = useAsyncData(load, [id], { name });
  // Who was signed in before a failure says nothing of now.
  const meta = error ? null : data;
  if (loading) {
    return (
      <div aria-busy className="flex h-11 flex-col justify-center gap-2.5">
        <Skeleton className="w-44" />
        <Skeleton className="w-64" />
      </div>
    );
  }
  if (meta?.needsLogin) {
    return (
      <WorkspaceStatusRow
        icon={<LogIn aria-hidden />}
        title={t('workspace.metaNeedsLogin')}
        action={
          type === 'remote' && (
            <Button variant="outline" size="sm" onClick={onLogin}>
              {t('workspace.login')}
            </Button>
          )
        }
      />
    );
  }
  if (!meta?.user || meta.error) {
    return (
      <WorkspaceStatusRow
        danger
        icon={<WifiOff aria-hidden />}
        title={t('workspace.metaUnreachable')}
        description={t('workspace.metaUnreachableHint')}
        action={
          <Button variant="outline" size="sm" disabled={refreshing} onClick={() => void refresh()}>
            {t('workspace.retry')}
          </Button>
        }
      />
    );
  }
  return <UserBlock user={meta.user} />;
}

interface WorkspaceStatusRowProps {
  icon: ReactNode;
  title: string;
  description?: string;
  action?: ReactNode;
  danger?: boolean;
}

export function WorkspaceStatusRow({ icon, title, description, action, danger = false }: WorkspaceStatusRowProps) {
  return (
    <div className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-2">
      <span className={cn('[&_svg]:size-4', danger ? 'text-destructive' : 'text-muted-foreground')}>{icon}</span>
      <div className="min-w-40 flex-1">
        <div className={cn('font-medium', danger && 'text-destructive')}>{title}</div>
        {description && <div className="text-caption text-muted-foreground wrap-anywhere">{description}</div>}
      </div>
      {action}
    </div>
  );
}

/** A long id keeps its ends, by which people tell ids apart. */
export const shortId = (id: string) => (id.length > 18 ? `${id.slice(0, 10)}…${id.slice(-5)}` : id);

function UserBlock({ user }: { user: EngineUser }) {
  const { t } = useTranslation('common');
  const { id, fullName, email, language } = user;
  return (
    <div className="flex items-center gap-3">
      <Avatar user={user} />
      <div className="min-w-0 flex-1">
        <div className="truncate font-semibold">{fullName || '—'}</div>
        <div title={email} className="truncate select-text">
          {email}
        </div>
        <div className="mt-0.5 flex flex-wrap gap-x-3 text-caption text-muted-foreground">
          {language && <span>{displayLanguage(language)}</span>}
          <span>
            {labelled(t('workspace.userId'), '')}
            <span title={id} className="font-mono select-text">
              {shortId(id)}
            </span>
          </span>
        </div>
      </div>
    </div>
  );
}

function Avatar({ user: { avatar, fullName, email } }: { user: EngineUser }) {
  // Most lie outside the page's own origin, which it doesn't load from.
  const [refused, setRefused] = useState<string>();
  if (avatar && avatar !== refused) {
    return (
      <img
        src={avatar}
        alt=""
        className="size-9 shrink-0 rounded-full object-cover"
        onError={() => setRefused(avatar)}
      />
    );
  }
  const [initial = '?'] = fullName || email || '?';
  return (
    <span
      aria-hidden
      className="grid size-9 shrink-0 place-items-center rounded-full bg-foreground/12 text-title font-semibold"
    >
      {initial.toUpperCase()}
    </span>
  );
}
