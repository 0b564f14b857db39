import { useTranslation } from 'react-i18next';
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
import { FailureText } from '#page/components/FailureText.tsx';
import { JobService } from '#page/api/JobService.ts';
import { useJobAction } from './useJobAction.ts';

const kinds = {
  cancel: {
    action: JobService.cancelJob,
    title: 'cancelTask',
    question: 'cancelConfirm',
    confirm: 'confirmCancel',
    confirming: 'canceling',
    saved: 'canceled',
    failed: 'cancelFailed',
    look: 'default',
  },
  remove: {
    action: JobService.removeJob,
    title: 'deleteTask',
    question: 'deleteConfirm',
    confirm: 'confirmDelete',
    confirming: 'deleting',
    saved: 'deleted',
    failed: 'deleteFailed',
    look: 'destructive',
  },
} as const;

interface JobConfirmationProps {
  kind: keyof typeof kinds;
  jobId: string;
  onClose: () => void;
}

/** Asks before a job is cancelled or its record deleted. */
export function JobConfirmation({ kind, jobId, onClose }: JobConfirmationProps) {
  const { t } = useTranslation('sync');
  const texts = kinds[kind];
  const { submit, submitting, error } = useJobAction({
    action: () => texts.action(jobId),
    saved: t(texts.saved),
    failed: t(texts.failed),
    onClose,
  });
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-md" showCloseButton={false}>
        <DialogHeader className="border-b-0">
          <DialogTitle>{t(texts.title)}</DialogTitle>
          <DialogDescription>{t(texts.question)}</DialogDescription>
        </DialogHeader>
        <DialogBody className="grid gap-3 pt-0">
          <div className="rounded-control border border-border px-3 py-2 font-mono text-caption wrap-anywhere select-text">
            {jobId}
          </div>
          {error && <FailureText>{error}</FailureText>}
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="ghost" disabled={submitting} onClick={onClose}>
            {t('back')}
          </Button>
          <Button variant={texts.look} disabled={submitting} onClick={() => void submit()}>
            {t(submitting ? texts.confirming : texts.confirm)}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
