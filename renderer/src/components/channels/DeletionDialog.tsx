import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useReread } from '#page/api/useReread.ts';
import { FormDialog } from '../FormDialog.tsx';
import { useSave } from '../useSave.ts';

interface DeletionDialogProps {
  description: string;
  onDelete: () => Promise<unknown>;
  /** The key of the list that is read again afterwards. */
  list: readonly unknown[];
  onClose: () => void;
  /** What is deleted. */
  children?: ReactNode;
}

/** Asks before a channel or a report goes for good, and stays open to say why it couldn't. */
export function DeletionDialog({ description, onDelete, list, onClose, children }: DeletionDialogProps) {
  const { t } = useTranslation('notification');
  const reread = useReread();
  const [error, setError] = useState('');
  const { save: remove, saving: deleting } = useSave(onDelete, {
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
    await reread(list);
  };
  return (
    <FormDialog
      title={t('delete')}
      description={description}
      error={error}
      submit={t(deleting ? 'deleting' : 'delete')}
      saving={deleting}
      destructive
      onClose={onClose}
      onSubmit={() => void confirm()}
    >
      {children}
    </FormDialog>
  );
}
