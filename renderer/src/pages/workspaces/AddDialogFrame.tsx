import { Plus } from 'lucide-react';
import type { SubmitEvent, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { messageTone, ConnectionTestButton } from './ConnectionSettings.tsx';
import type { AddDraft } from './useAddDraft.ts';

interface AddDialogFrameProps {
  open: boolean;
  title: ReactNode;
  /** While it works nothing can be edited, and the dialog stays. */
  form: Pick<AddDraft, 'operation' | 'result' | 'close'>;
  canTest: boolean;
  canCreate: boolean;
  testLabel: string;
  createLabel: string;
  onTest: () => void;
  onCreate: () => void;
  children: ReactNode;
}

/** The frame of the dialogs that add a workspace. */
export function AddDialogFrame({
  open,
  title,
  form: { operation, result, close },
  canTest,
  canCreate,
  testLabel,
  createLabel,
  onTest,
  onCreate,
  children,
}: AddDialogFrameProps) {
  const { t } = useTranslation('common');
  const busy = operation !== null;
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (canCreate && !busy) onCreate();
  };
  return (
    <Dialog open={open} onOpenChange={next => !next && !busy && close()}>
      <DialogContent className="max-w-[560px]" aria-describedby={undefined}>
        <form className="flex min-h-0 flex-1 flex-col" onSubmit={submit}>
          <DialogHeader>
            <DialogTitle className="flex items-center gap-2.5">{title}</DialogTitle>
          </DialogHeader>
          <DialogBody>
            <fieldset disabled={busy} className="grid min-w-0 gap-4">
              {children}
            </fieldset>
          </DialogBody>
          {/* Outside what scrolls, so that it is seen. */}
          {result && (
            <output
              className={cn(
                'max-h-28 shrink-0 overflow-y-auto border-t border-rule px-5 py-2.5 wrap-anywhere select-text',
                messageTone(result.success),
              )}
            >
              {result.text}
            </output>
          )}
          <DialogFooter>
            <Button variant="ghost" className="-ml-3.5" disabled={busy} onClick={close}>
              {t('action.cancel')}
            </Button>
            <div className="flex gap-2">
              <ConnectionTestButton disabled={!canTest || busy} working={operation === 'test'} onClick={onTest}>
                {testLabel}
              </ConnectionTestButton>
              <WorkButton
                type="submit"
                variant="emphasis"
                Icon={Plus}
                disabled={!canCreate || busy}
                working={operation === 'create'}
              >
                {createLabel}
              </WorkButton>
            </div>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
