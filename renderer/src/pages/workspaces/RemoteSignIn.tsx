import { Cloud, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { useAuth } from '#page/app/context/AuthContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { SwitchList } from './SwitchList.tsx';
import { WorkspaceLoginDialog } from './WorkspaceLoginDialog.tsx';

interface RemoteSignInProps {
  workspace: Workspace;
  reason: 'needs-login' | 'unreachable' | null;
  /** What the host says of it. */
  problem: string | null;
  others: Workspace[];
  switchTo: (id: string) => void;
}

/** Stands in the place of a remote workspace's pages while there is no session in it. */
export function RemoteSignIn({ workspace, reason, problem, others, switchTo }: RemoteSignInProps) {
  const { t } = useTranslation('common');
  const { establish } = useAuth();
  const [signingIn, setSigningIn] = useState(false);
  const lost = reason === 'unreachable';
  const Icon = lost ? TriangleAlert : Cloud;
  return (
    <div className="grid min-h-[calc(100dvh-80px)] flex-1 place-items-center overflow-y-auto p-4">
      <section className="w-full max-w-[400px] rounded-card border border-border bg-card text-center">
        <div className="px-6 pt-7 pb-6">
          <Icon aria-hidden className={cn('mx-auto size-7', lost ? 'text-warning' : 'text-brand')} />
          <h1 className="mt-3 text-base font-semibold">{t(lost ? 'auth.unreachable' : 'auth.needLogin')}</h1>
          <p className="mt-1.5 text-balance text-muted-foreground wrap-anywhere">
            <strong className="font-medium text-foreground">{workspace.name}</strong>
            {t(lost ? 'auth.unreachableHint' : 'auth.needLoginHint')}
          </p>
          {lost && problem && <FailureText className="mt-2 text-caption text-balance">{problem}</FailureText>}
          <div className="mt-5 grid gap-2">
            <Button className="min-w-0 shrink" onClick={() => setSigningIn(true)}>
              <span className="truncate">{t('auth.loginTo', { name: workspace.name })}</span>
            </Button>
            <Button variant="ghost" onClick={() => switchTo('')}>
              {t('workspace.launcher.back')}
            </Button>
          </div>
        </div>
        <SwitchList workspaces={others} onSwitch={switchTo} />
      </section>
      <WorkspaceLoginDialog
        workspace={signingIn ? workspace : null}
        onClose={() => setSigningIn(false)}
        onLoggedIn={establish}
      />
    </div>
  );
}
