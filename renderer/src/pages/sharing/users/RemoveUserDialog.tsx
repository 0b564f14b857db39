import { useTranslation } from 'react-i18next';
import { type RbacUser, SharingService } from '#page/api/SharingService.ts';
import { ConfirmDialog } from '../grants/ConfirmDialog.tsx';
import { displayName } from '../parts/displayName.ts';
import { useSharingChange } from '../parts/useSharingChange.ts';

interface RemoveUserDialogProps {
  user: RbacUser;
  onRemoved?: () => void;
  onClose: () => void;
}

export function RemoveUserDialog({ user, onRemoved, onClose }: RemoveUserDialogProps) {
  const { t } = useTranslation('sharing');
  const { change } = useSharingChange();
  const remove = async () => {
    if (await change(t('userRemoved'), () => SharingService.deleteRbacUser(user.rbacUserId))) onRemoved?.();
  };
  return (
    <ConfirmDialog
      open
      title={t('removeUser')}
      message={`${displayName(user)} · ${t('removeUserConfirm')}`}
      onConfirm={() => void remove()}
      onClose={onClose}
    />
  );
}
