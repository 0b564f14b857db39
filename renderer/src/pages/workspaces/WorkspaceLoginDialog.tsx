import { ExternalLink, Globe } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { Spinner } from '#page/components/Spinner.tsx';

interface WorkspaceLoginDialogProps {
  /** The remote workspace to sign in to; open exactly while there is one. */
  workspace: Workspace | null;
  onClose: () => void;
  onLoggedIn?: () => void;
}

/** Signing in to a remote workspace in the system's browser. */
export function WorkspaceLoginDialog({ workspace, onClose, onLoggedIn }: WorkspaceLoginDialogProps) {
  const { t } = useTranslation('common');
  const { webLogin } = useWorkspace();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  const running = useRef<{ id: string } | null>(null);

  const cancel = () => {
    const { current } = running;
    running.current = null;
    if (current) void window.qan.workspace.cancelWebLogin(current.id).catch(() => undefined);
  };
  useEffect(() => cancel, []);

  const close = () => {
    cancel();
    setBusy(false);
    setError('');
    onClose();
  };
  const signIn = async () => {
    if (!workspace || running.current) return;
    const mine = { id: workspace.id };
    running.current = mine;
    setBusy(true);
    setError('');
    const result = await webLogin(workspace.id).catch((failure: unknown) => ({
      ok: false as const,
      canceled: undefined,
      error: failure instanceof Error ? failure.message : '',
    }));
    // Whoever has closed the dialog waits for nothing any more.
    if (running.current !== mine) return;
    running.current = null;
    setBusy(false);
    if (result.ok) {
      onClose();
      onLoggedIn?.();
    } else if (!result.canceled) setError(result.error || t('workspace.loginFailed'));
  };

  return (
    <Dialog open={workspace !== null} onOpenChange={open => !open && close()}>
      {workspace && (
        <DialogContent className="max-w-[440px]" aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle>{t('workspace.loginTitle', { name: workspace.name })}</DialogTitle>
          </DialogHeader>
          <DialogBody className="grid gap-3">
            <p className="flex gap-2.5 text-muted-foreground">
              <Globe aria-hidden className="mt-0.5 size-4 shrink-0" />
              {t('workspace.browserLoginDescription')}
            </p>
            {!workspace.consoleUrl && <p className="text-destructive">{t('workspace.consoleRequired')}</p>}
            {busy && (
              <output className="flex items-center gap-2.5">
                <Spinner className="size-4 text-brand" />
                {t('workspace.waitingForBrowser')}
              </output>
            )}
            {error && <FailureText>{error}</FailureText>}
          </DialogBody>
          <DialogFooter>
            <Button variant="ghost" className="-ml-3.5" onClick={close}>
              {t('action.cancel')}
            </Button>
            <Button disabled={busy || !workspace.consoleUrl} onClick={() => void signIn()}>
              <ExternalLink aria-hidden />
              {t('workspace.webLogin')}
            </Button>
          </DialogFooter>
        </DialogContent>
      )}
    </Dialog>
  );
}
