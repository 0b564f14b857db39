import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { useChosen } from '#page/components/useChosen.ts';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { PickDialog } from '../parts/PickDialog.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { useTeams } from '../parts/useTeams.ts';

interface AddToTeamDialogProps {
  rbacUserId: string;
  /** The teams that need not be offered. */
  memberOf: ReadonlySet<string>;
  onClose: () => void;
}

export function AddToTeamDialog({ rbacUserId, memberOf, onClose }: AddToTeamDialogProps) {
  const { t } = useTranslation('sharing');
  const read = useTeams();
  const options = (read.data ?? [])
    .filter(({ rbacTeamId }) => !memberOf.has(rbacTeamId))
    .map(({ rbacTeamId, teamName, teamDesc }) => ({ id: rbacTeamId, name: teamName, detail: teamDesc }));
  const [picked, setPicked] = useChosen(options.map(({ id }) => id));
  const whenShown = useWhenShown();
  const { change, saving } = useSharingChange();
  const add = async () => {
    const joined = await change(t('teamJoined'), () => SharingService.addRbacUserToTeams(rbacUserId, picked));
    if (joined) whenShown(onClose);
  };
  return (
    <PickDialog
      title={t('addToTeam')}
      read={read}
      options={options}
      emptyText={t('noTeamsToJoin')}
      picked={picked}
      onPick={setPicked}
      summary={t(picked.length ? 'teamsPicked' : 'teamsPickedNone', { count: picked.length })}
      adding={saving}
      onAdd={() => void add()}
      onClose={onClose}
    />
  );
}
