/*
 * Offers the people with whom the user shares, less those who are in the team already, and adds
 * all the picked ones with a single request. The list comes from useRecipients, and the request
 * runs through useSharingChange, which also has the shared data read anew after a success.
 */
import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { useChosen } from '#page/components/useChosen.ts';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { displayName } from '../parts/displayName.ts';
import { PickDialog } from '../parts/PickDialog.tsx';
import { useRecipients } from '../parts/useRecipients.ts';
import { useSharingChange } from '../parts/useSharingChange.ts';

interface AddMembersDialogProps {
  teamId: string;
  /** The members that need not be offered. */
  existingIds: ReadonlySet<string>;
  onClose: () => void;
}

export function AddMembersDialog({ teamId, existingIds, onClose }: AddMembersDialogProps) {
  const { t } = useTranslation('sharing');
  const read = useRecipients();
  // Until people have been read there are no options. With r1 and r2 read and r1 in existingIds,
  // only r2 is offered.
  const options = (read.data ?? [])
    .filter(({ rbacUserId }) => !existingIds.has(rbacUserId))
    .map(user => ({ id: user.rbacUserId, name: displayName(user), detail: user.userEmail }));
  const [picked, setPicked] = useChosen(options.map(({ id }) => id));
  const whenShown = useWhenShown();
  const { change, saving } = useSharingChange();
  const add = async () => {
    const added = await change(t('memberAdded'), () => SharingService.addMembersToTeam(teamId, picked));
    // After a refusal added is false, and the dialog stays open for another try.
    if (added) whenShown(onClose);
  };
  return (
    <PickDialog
      title={t('pickMembers')}
      read={read}
      options={options}
      emptyText={t('noUsers')}
      picked={picked}
      onPick={setPicked}
      summary={t(picked.length ? 'membersPicked' : 'membersPickedNone', { count: picked.length })}
      adding={saving}
      onAdd={() => void add()}
      onClose={onClose}
    />
  );
}
