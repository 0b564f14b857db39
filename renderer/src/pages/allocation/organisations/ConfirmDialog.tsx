import { useTranslation } from 'react-i18next';
import { DialogFrame } from './DialogFrame.tsx';
import { useDialogWrite } from './useDialogWrite.ts';

interface ConfirmDialogProps {
  open: boolean;
  onClose: () => void;
  title: string;
  description: string;
  confirmLabel: string;
  onConfirm: () => Promise<unknown>;
}

/** Asks before something is taken away, and says so where that fails. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  return props.open ? <Confirmation {...props} /> : null;
}

function Confirmation({ onClose, title, description, confirmLabel, onConfirm }: ConfirmDialogProps) {
  const { t } = useTranslation('bills');
  const { error, saving, submit } = useDialogWrite(onConfirm, onClose);
  return (
    <DialogFrame
      open
      onClose={onClose}
      title={title}
      description={description}
      error={error}
      submit={{
        label: saving ? t('management.deleting') : confirmLabel,
        variant: 'destructive',
        disabled: saving,
        onClick: () => void submit(),
      }}
    />
  );
}
