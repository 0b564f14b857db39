import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';

interface JobDialogProps {
  title: string;
  icon: ReactNode;
  /** The ground of the icon. */
  tint: string;
  submitLabel: string;
  submitting: boolean;
  /** Why it can't be submitted yet. */
  missing?: string | undefined;
  error: string;
  onSubmit: () => void;
  onClose: () => void;
  className?: string;
  children: ReactNode;
}

/** The frame of the dialogs that have the engine start something. */
export function JobDialog({
  title,
  icon,
  tint,
  submitLabel,
  submitting,
  missing,
  error,
  onSubmit,
  onClose,
  className,
  children,
}: JobDialogProps) {
  const { t } = useTranslation('sync');
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className={className} showCloseButton={false} aria-describedby={undefined}>
        <form
          className="flex min-h-0 flex-col"
          onSubmit={event => {
            event.preventDefault();
            if (!submitting && !missing) onSubmit();
          }}
        >
          <DialogHeader className="flex items-center gap-3">
            <span className={cn('inline-flex size-8 items-center justify-center rounded-control', tint)}>{icon}</span>
            <DialogTitle>{title}</DialogTitle>
          </DialogHeader>
          <DialogBody saving={submitting} className="flex flex-col gap-3">
            {children}
            {error && <FailureText>{error}</FailureText>}
          </DialogBody>
          <DialogFooter className="justify-end">
            <Button variant="ghost" onClick={onClose}>
              {t('cancel')}
            </Button>
            <span title={missing}>
              <WorkButton type="submit" working={submitting} disabled={submitting || missing !== undefined}>
                {submitting ? t('submitting') : submitLabel}
              </WorkButton>
            </span>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
