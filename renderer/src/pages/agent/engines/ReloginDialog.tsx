/*
 * Leads through a new sign-in in two steps: run a login command in a terminal, then let the host
 * check whether it worked. The command is fetched for the engine at hand, while result moves from
 * idle to checking and on to ok or fail, and a check can be repeated. After ok the dialog closes
 * by a short timer or by hand, and both ways tell onDone before onClose.
 */
import { LogIn, RotateCw } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { CopyMark } from '#page/components/CopyMark.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { useCopy } from '#page/components/useCopy.ts';

/** How long the good news can be read before the dialog closes, in milliseconds. */
const SUCCESS_MS = 700;

interface ReloginDialogProps {
  /** "claude" or "codex"; the dialog is open while there is one. */
  engine?: string | null | undefined;
  onClose: () => void;
  /** The user has signed in again. Comes before `onClose`. */
  onDone?: (() => void) | undefined;
}

/** Leads through a new sign-in of a command-line tool, which happens in a terminal. */
export function ReloginDialog({ engine, ...props }: ReloginDialogProps) {
  // The key gives each engine fresh Steps, so the result of one check isn't shown for another
  // engine. Null, undefined and an empty text all mount nothing.
  return engine ? <Steps key={engine} engine={engine} {...props} /> : null;
}

function Steps({ engine, onClose, onDone }: ReloginDialogProps & { engine: string }) {
  const { t } = useTranslation('agent');
  // Any engine but "codex" is called Claude in the texts; the calls to the host still get the id
  // as it was given.
  const name = engine === 'codex' ? 'Codex' : 'Claude';
  const { relogin, recheck } = window.qan.agent.engines;
  const { data } = useAsyncData(() => window.qan.agent.engines.loginCommand(engine), [engine]);
  // Empty until the host has answered: the copy button stays disabled that long and an ellipsis
  // fills the place.
  const command = data?.command ?? '';
  const { copied, copy } = useCopy();
  const [result, setResult] = useState<'idle' | 'checking' | 'ok' | 'fail'>('idle');

  // Used by the button, by the dialog's own request to close and by the timer. Closing while a
  // check runs or after one that failed calls onClose alone.
  const close = () => {
    if (result === 'ok') onDone?.();
    onClose();
  };
  // Calls the latest close without making it a dependency of the effect. Otherwise a parent that
  // passes new callbacks with each render would start the 700 ms again each time.
  const closeByItself = useEffectEvent(close);
  useEffect(() => {
    if (result !== 'ok') return undefined;
    const timer = setTimeout(() => closeByItself(), SUCCESS_MS);
    // Unmounting within the 700 ms, as after closing by hand, must stop the timer, or onDone and
    // onClose would be called a second time. A new check started in that time stops it too, since
    // result changes.
    return () => clearTimeout(timer);
  }, [result]);

  const check = async () => {
    setResult('checking');
    // A rejected call counts as not signed in. Without the second handler result would stay at
    // "checking" and the button for another try would stay disabled.
    const signedIn = await recheck(engine).then(
      ({ loggedIn }) => loggedIn,
      () => false,
    );
    setResult(signedIn ? 'ok' : 'fail');
  };

  return (
    <Dialog open onOpenChange={open => !open && close()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <LogIn aria-hidden className="size-4 shrink-0" />
            {t('relogin.title', { name })}
          </DialogTitle>
          <DialogDescription>{t('relogin.desc', { name })}</DialogDescription>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-5">
          <Step number={1} title={t('relogin.step1')}>
            <div className="flex gap-2">
              <code className="h-9 min-w-0 flex-1 truncate rounded-control bg-secondary px-3 font-mono text-caption leading-9 select-text">
                {command || '…'}
              </code>
              <Button
                variant="outline"
                size="icon"
                aria-label={t('relogin.copy')}
                title={t('relogin.copy')}
                disabled={!command}
                onClick={() => void copy(command)}
              >
                <CopyMark copied={copied} />
              </Button>
            </div>
            {/* Where no terminal opens, the copied command is the way on. */}
            <Button
              variant="outline"
              size="sm"
              className="self-start"
              onClick={() => void relogin(engine).catch(() => {})}
            >
              {t('relogin.openTerminal')}
            </Button>
          </Step>
          <Step number={2} title={t('relogin.step2')}>
            <output className={cn('min-h-5', result === 'ok' ? 'text-success' : 'text-warning-ink')}>
              {result === 'ok' && t('relogin.success')}
              {result === 'fail' && t('relogin.stillExpired')}
            </output>
          </Step>
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={close}>
            {t('relogin.close')}
          </Button>
          <Button disabled={result === 'checking'} onClick={() => void check()}>
            <RotateCw aria-hidden className={cn(result === 'checking' && 'animate-spin')} />
            {t('relogin.recheck')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function Step({ number, title, children }: { number: number; title: string; children: ReactNode }) {
  return (
    <section className="flex gap-3">
      <span className="tnum grid size-5 shrink-0 place-items-center rounded-full bg-secondary text-caption font-medium">
        {number}
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <h3 className="font-medium">{title}</h3>
        {children}
      </div>
    </section>
  );
}
