import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, type ButtonVariant } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogDescription } from '#page/components/Dialog.tsx';
import { DialogFooter, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';

interface DialogFrameProps {
  open: boolean;
  onClose: () => void;
  title: string;
  description?: ReactNode;
  error: string;
  submit: { label: string; variant?: ButtonVariant; disabled: boolean; onClick: () => void };
  children?: ReactNode;
}

/** A question with one action, which stays open as long as that hasn't succeeded. */
export function DialogFrame({ open, onClose, title, description, error, submit, children }: DialogFrameProps) {
  const { t } = useTranslation('bills');
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-md" {...(description ? {} : { 'aria-describedby': undefined })}>
        <DialogHeader className={children || error ? undefined : 'border-b-0 pb-5'}>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        {(children || error) && (
          <DialogBody className="flex flex-col gap-3">
            {children}
            {error && <FailureText>{error}</FailureText>}
          </DialogBody>
        )}
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={onClose}>
            {t('management.cancel')}
          </Button>
          <Button variant={submit.variant} disabled={submit.disabled} onClick={submit.onClick}>
            {submit.label}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
