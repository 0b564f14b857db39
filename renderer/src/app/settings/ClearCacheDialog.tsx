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
import { WorkButton } from '#page/components/WorkButton.tsx';

interface ClearCacheDialogProps {
  open: boolean;
  /** There is no way out while it runs. */
  clearing: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

export function ClearCacheDialog({ open, clearing, onCancel, onConfirm }: ClearCacheDialogProps) {
  const { t } = useTranslation('common');
  return (
    <Dialog open={open} onOpenChange={next => next || clearing || onCancel()}>
      <DialogContent className="max-w-[440px]" showCloseButton={false}>
        <DialogHeader className="border-b-0 pr-5">
          <DialogTitle>{t('help.clearCacheTitle')}</DialogTitle>
          <DialogDescription>{t('help.clearCacheDesc')}</DialogDescription>
        </DialogHeader>
        <DialogFooter className="justify-end">
          <Button variant="outline" disabled={clearing} onClick={onCancel}>
            {t('action.cancel')}
          </Button>
          <WorkButton working={clearing} disabled={clearing} onClick={onConfirm}>
            {t('help.clearCacheGo')}
          </WorkButton>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
