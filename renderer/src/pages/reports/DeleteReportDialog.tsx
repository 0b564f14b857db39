import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { NotificationService } from '#page/api/NotificationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { useSave } from '#page/components/useSave.ts';
import type { SubscriptionRow } from './useSubscriptions.ts';

interface DeleteReportDialogProps {
  /** Open exactly while there is one. */
  row: SubscriptionRow | null;
  onClose: () => void;
}

export function DeleteReportDialog({ row, onClose }: DeleteReportDialogProps) {
  return (
    <Dialog open={row !== null} onOpenChange={open => !open && onClose()}>
      {row && <Confirmation row={row} onClose={onClose} />}
    </Dialog>
  );
}

function Confirmation({ row: { nf, channel }, onClose }: { row: SubscriptionRow; onClose: () => void }) {
  const { t } = useTranslation('notification');
  const reread = useReread();
  const [error, setError] = useState('');
  const { save: remove, saving: deleting } = useSave(() => NotificationService.deleteNotification(channel.id, nf.id), {
    saved: t('deleteSuccess'),
    failed: failure => {
      setError(errorMessage(failure) || t('deleteFailed'));
      return null;
    },
  });
  const confirm = async () => {
    setError('');
    if (!(await remove())) return;
    onClose();
    await reread(qk.notifications.lists());
  };
  return (
    <DialogContent className="max-w-96">
      <DialogHeader className="border-b-0 pt-4 pb-5">
        <DialogTitle>{t('delete')}</DialogTitle>
        <DialogDescription>{t('deleteConfirm', { name: nf.name })}</DialogDescription>
        {error && <FailureText className="mt-2">{error}</FailureText>}
      </DialogHeader>
      <DialogFooter className="justify-end">
        <Button variant="ghost" onClick={onClose}>
          {t('cancel')}
        </Button>
        <Button variant="destructive" disabled={deleting} onClick={() => void confirm()}>
          {t(deleting ? 'deleting' : 'delete')}
        </Button>
      </DialogFooter>
    </DialogContent>
  );
}
