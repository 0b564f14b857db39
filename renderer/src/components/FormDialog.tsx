/*
 * Shows a form in a dialog that is open for as long as it is rendered, with a cancel button and
 * one submit button. The caller owns the saving state and the error; a submit passes the checks
 * here and then calls the caller, which closes the dialog by no longer rendering it. The only
 * state kept here is which error text the user has already reacted to by changing something.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from './Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from './Dialog.tsx';
import { FailureText } from './FailureText.tsx';
import { reportBadNumber } from './reportBadNumber.ts';
import { WorkButton } from './WorkButton.tsx';

interface FormDialogProps {
  title: string;
  description?: string;
  error?: string | undefined;
  onClose: () => void;
  /** The dialog stays open; whoever saves closes it. */
  onSubmit: () => void;
  submit: string;
  saving: boolean;
  disabled?: boolean;
  destructive?: boolean;
  wide?: boolean;
  children?: ReactNode;
}

/** A form with one action. */
export function FormDialog({
  title,
  description,
  error,
  onClose,
  onSubmit,
  submit,
  saving,
  disabled = false,
  destructive = false,
  wide = false,
  children,
}: FormDialogProps) {
  const { t } = useTranslation('common');
  // What was wrong may be mended by now: the next attempt tells.
  const [mended, setMended] = useState<string>();
  // Hides an error once the form has changed since it appeared. After "Enter a name" and a
  // keystroke both texts are equal and nothing shows; a different error from the caller shows at
  // once.
  const wrong = error !== mended && error;
  return (
    // Not while it saves: the late answer would close whichever dialog is open by then.
    <Dialog open onOpenChange={next => !next && !saving && onClose()}>
      <DialogContent
        className={wide ? 'max-w-2xl' : 'max-w-md'}
        {...(!description && { 'aria-describedby': undefined })}
      >
        <form
          noValidate
          className="flex min-h-0 flex-col"
          onChange={() => setMended(error)}
          onSubmit={event => {
            // Without this the browser would send the form itself and load the page anew.
            event.preventDefault();
            // Forgetting the mended text lets the same error show again, even when the caller's
            // error prop never changed in between.
            setMended(undefined);
            // A submit during a save or while disabled is dropped here too, not just by the
            // button. The numbers are checked last, so nothing is reported when the submit would
            // not count anyway.
            if (!saving && !disabled && !reportBadNumber(event.currentTarget)) onSubmit();
          }}
        >
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </DialogHeader>
          {(wrong || children) && (
            <DialogBody saving={saving} className="flex flex-col gap-4">
              {wrong && <FailureText>{wrong}</FailureText>}
              {children}
            </DialogBody>
          )}
          <DialogFooter className="justify-end">
            <Button variant="outline" disabled={saving} onClick={onClose}>
              {t('global.cancel')}
            </Button>
            <WorkButton
              type="submit"
              variant={destructive ? 'destructive' : 'default'}
              disabled={saving || disabled}
              working={saving}
            >
              {submit}
            </WorkButton>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
