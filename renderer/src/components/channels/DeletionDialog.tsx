import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useReread } from '#page/api/useReread.ts';
import { FormDialog } from '../FormDialog.tsx';
import { useDialogAction } from '../useDialogAction.ts';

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
  const { submit, submitting, error } = useDialogAction({
    action: onDelete,
    saved: t('deleteSuccess'),
    failed: t('deleteFailed'),
    onSaved: () => reread(list),
    onClose,
  });
  return (
    <FormDialog
      title={t('delete')}
      description={description}
      error={error}
      submit={t(submitting ? 'deleting' : 'delete')}
      saving={submitting}
      destructive
      onClose={onClose}
      onSubmit={() => void submit()}
    >
      {children}
    </FormDialog>
  );
}
