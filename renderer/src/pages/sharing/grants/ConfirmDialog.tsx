import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';

interface ConfirmDialogProps {
  open: boolean;
  title: string;
  message: string;
  onConfirm: () => void;
  onClose: () => void;
}

/** Asks before a recipient or a team goes, and with it all that is shared there. */
export function ConfirmDialog({ open, title, message, onConfirm, onClose }: ConfirmDialogProps) {
  const { t } = useTranslation('sharing');
  const confirm = () => {
    onConfirm();
    onClose();
  };
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-96" showCloseButton={false}>
        <DialogHeader className="border-b-0 pt-4 pr-5 pb-5">
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{message}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button variant="outline" onClick={onClose}>
            {t('share.close')}
          </Button>
          <Button variant="destructive" onClick={confirm}>
            {t('share.revoke')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
