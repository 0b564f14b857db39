import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ClosePrompt, TrayLabels } from '#bridge/app.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { mayLeave } from '#page/components/mayLeave.ts';

const TRAY_LABELS = ['open', 'settings', 'quit', 'running', 'starting', 'stopped', 'error'] as const;

/** As soon as what the user has changed is stored. */
async function quit(remember = false): Promise<void> {
  window.qan.app.confirmClose((await mayLeave()) ? 'quit' : 'cancel', remember);
}

/** Answers the host's question what closing the window should do, and keeps its tray in the page's language. */
export function CloseConfirm() {
  const { t, i18n } = useTranslation('common');
  const [prompt, setPrompt] = useState<ClosePrompt | null>(null);
  const [remember, setRemember] = useState(true);

  useEffect(
    () =>
      window.qan.app.onBeforeClose(asked => {
        if (asked.kind === 'quit' && !asked.agentBusy) return void quit();
        setRemember(true);
        setPrompt(asked);
      }),
    [],
  );

  const language = i18n.language;
  useEffect(() => {
    const labels = TRAY_LABELS.map(label => [label, i18n.t(`common:tray.${label}`, { lng: language })]);
    window.qan.app.setTrayLabels(Object.fromEntries(labels) as TrayLabels);
  }, [i18n, language]);

  const choosing = prompt?.kind === 'choose';
  const decide = (action: 'background' | 'quit' | 'cancel') => {
    setPrompt(null);
    if (action === 'quit') void quit(choosing && remember);
    else window.qan.app.confirmClose(action, choosing && remember);
  };

  return (
    <Dialog open={prompt !== null} onOpenChange={open => open || decide('cancel')}>
      <DialogContent className="max-w-[440px]">
        <DialogHeader>
          <DialogTitle>{t(choosing ? 'windowClose.title' : 'closeConfirm.titleBusy')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-3">
          <DialogDescription className="mt-0">
            {t(choosing ? 'windowClose.description' : 'closeConfirm.bodyBusy')}
          </DialogDescription>
          {choosing && prompt.agentBusy && (
            <p className="rounded-control bg-warning/12 px-3 py-2 text-warning-ink">{t('closeConfirm.bodyBusy')}</p>
          )}
          {choosing && (
            <label className="flex w-fit items-center gap-2">
              <input
                type="checkbox"
                className="size-4 accent-brand"
                checked={remember}
                onChange={event => setRemember(event.target.checked)}
              />
              {t('windowClose.remember')}
            </label>
          )}
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="ghost" onClick={() => decide('cancel')}>
            {t('action.cancel')}
          </Button>
          <Button variant="outline" onClick={() => decide('quit')}>
            {t('closeConfirm.quit')}
          </Button>
          {choosing && <Button onClick={() => decide('background')}>{t('windowClose.background')}</Button>}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
