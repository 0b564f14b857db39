/*
 * Asks for a name in a dialog and hands it on trimmed. The outer component only opens and closes;
 * the text lives in `NameForm`, which is mounted while `open` is true and so forgets its input on
 * closing. Submitting closes the dialog first and then calls `onSubmit`, whereas cancelling only
 * closes it.
 */
import { type SubmitEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { Input } from '#page/components/Input.tsx';

interface GroupNameDialogProps {
  open: boolean;
  title: string;
  /**
   * Read once, when the form mounts; a change while the dialog is open doesn't alter the text.
   */
  initialName?: string;
  confirmLabel?: string;
  onOpenChange: (open: boolean) => void;
  onSubmit: (name: string) => void;
}

/** Asks for a group's name. */
export function GroupNameDialog({ open, onOpenChange, ...form }: GroupNameDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {open && (
        <DialogContent showCloseButton={false} aria-describedby={undefined} className="max-w-96">
          <NameForm onClose={() => onOpenChange(false)} {...form} />
        </DialogContent>
      )}
    </Dialog>
  );
}

/**
 * The form can't reopen itself: it gets a plain `onClose` in place of `open` and `onOpenChange`.
 */
type NameFormProps = Omit<GroupNameDialogProps, 'open' | 'onOpenChange'> & { onClose: () => void };

/** Lives as long as the dialog is open, so that each opening begins anew. */
function NameForm({ title, initialName = '', confirmLabel, onClose, onSubmit }: NameFormProps) {
  const { t } = useTranslation('agent');
  const [entered, setEntered] = useState(initialName);
  const name = entered.trim();
  const submit = (event: SubmitEvent) => {
    // Otherwise the browser would submit the form itself and load a page.
    event.preventDefault();
    // Blanks alone trim to '' and leave the dialog open.
    if (!name) return;
    // The dialog doesn't wait for `onSubmit`, so a failure there has to be shown elsewhere.
    onClose();
    onSubmit(name);
  };
  return (
    <form onSubmit={submit}>
      <DialogHeader className="border-b-0 pr-5 pb-0">
        <DialogTitle>{title}</DialogTitle>
      </DialogHeader>
      <DialogBody>
        <Input
          // It is what the dialog was opened for.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          aria-label={t('misc.groupNamePh')}
          placeholder={t('misc.groupNamePh')}
          value={entered}
          onChange={event => setEntered(event.target.value)}
          onKeyDown={event => {
            // The key that takes a candidate of the input method doesn't send the form.
            if (event.key === 'Enter' && event.nativeEvent.isComposing) event.preventDefault();
          }}
        />
      </DialogBody>
      <DialogFooter className="justify-end">
        <Button variant="outline" onClick={onClose}>
          {t('misc.cancel')}
        </Button>
        <Button type="submit" disabled={!name}>
          {confirmLabel ?? t('misc.confirm')}
        </Button>
      </DialogFooter>
    </form>
  );
}
