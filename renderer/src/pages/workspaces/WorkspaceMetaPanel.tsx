import { LogIn, WifiOff } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EngineUser, Workspace } from '#bridge/workspace.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { labelled } from '#page/config/labelled.ts';
import { displayLanguage } from './displayLanguage.ts';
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
      <div className={cn(box, 'px-4 py-3.5')}>
        <SignedInUser {...props} />
      </div>
      {settingsRows && <div className={box}>{settingsRows}</div>}
    </>
  );
}

function SignedInUser({ workspace, active, loggedIn, onLogin }: Omit<WorkspaceMetaPanelProps, 'settingsRows'>) {
  const { t } = useTranslation('common');
  const { id, type } = workspace;
  const load = () => window.qan.workspace.fetchMeta(id);
  // Another session or another state of the engine has another answer.
  const name = [...workspaceMetaKey(id), loggedIn, active];
  const { data, error, loading, refreshing, refresh } = useAsyncData(load, [id], { name, staleTime: 0 });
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
