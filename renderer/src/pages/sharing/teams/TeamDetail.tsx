/*
 * Reads one team and shows its card, its grants and the dialogs that change them. TeamDetail deals
 * with loading and failure and renders Detail only when there is a team, so Detail need not check
 * for one. In Detail a single state decides which dialog is open. Removing a member, revoking a
 * grant and deleting the team share one useSharingChange, which has the data read anew after a
 * success.
 */
import { Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type RbacTeam, SharingService } from '#page/api/SharingService.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { ConfirmDialog } from '../grants/ConfirmDialog.tsx';
import { GrantDialog } from '../grants/GrantDialog.tsx';
import type { GrantRow } from '../grants/GrantRow.ts';
import { grantRows } from '../grants/grantRows.ts';
import { GrantTable } from '../grants/GrantTable.tsx';
import { ActionButton } from '../parts/ActionButton.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { useTeam } from '../parts/useTeam.ts';
import { AddMembersDialog } from './AddMembersDialog.tsx';
import { BasicInfo } from './BasicInfo.tsx';

interface TeamDetailProps {
  rbacTeamId: string;
  /**
   * Called once the team has been deleted from here, so that the parent can leave this view.
   */
  onRemoved: () => void;
}

/** One team with which the user shares. */
export function TeamDetail({ rbacTeamId, onRemoved }: TeamDetailProps) {
  const { t } = useTranslation('sharing');
  const { data, loading, cause, refresh } = useTeam(rbacTeamId);
  if (loading) return <LoadingState label={t('loading')} />;
  // Reached by a failed first read and also by an answer without a team, for which useTeam gives
  // null. When a later read fails but the data is still there, the team stays on the screen with
  // the error above it.
  if (!data) return <QueryErrorState error={cause} onRetry={refresh} />;
  return (
    <>
      <RefreshStatus error={cause} onRetry={refresh} />
      <Detail rbacTeamId={rbacTeamId} team={data} onRemoved={onRemoved} />
    </>
  );
}

interface DetailProps extends TeamDetailProps {
  team: RbacTeam;
}

/**
 * Since this is one value, two dialogs can not be open together. A GrantRow stands for the grant
 * dialog editing that row, and 'grant' for the same dialog with a new grant.
 */
type Open = 'members' | 'delete' | 'grant' | GrantRow;

function Detail({ rbacTeamId, team, onRemoved }: DetailProps) {
  const { t } = useTranslation('sharing');
  const { ref, compact } = useOverflowMode(640);
  const [open, setOpen] = useState<Open | null>(null);
  const { change, saving, reload } = useSharingChange();
  const { teamName, access, members } = team;
  // Worked out again only when the grants change; opening a dialog keeps the same rows.
  const rows = useMemo(() => grantRows({ userAccesses: access }), [access]);
  const close = () => setOpen(null);

  const revoke = (grantId: string) =>
    change(t('share.revoked'), () => SharingService.deleteRbacTeamAccess(rbacTeamId, grantId));
  // The call takes a list of teams; with only this one in it, the person's other teams are not
  // named.
  const removeMember = (rbacUserId: string) =>
    change(t('memberRemoved'), () => SharingService.removeRbacUserFromTeams(rbacUserId, [rbacTeamId]));
  const remove = async () => {
    // After a refusal the team was not deleted, so the view stays.
    if (await change(t('teamDeleted'), () => SharingService.deleteRbacTeam(rbacTeamId))) onRemoved();
  };
  // In the condition of the grant dialog below, typeof null is 'object' as well, so the check of
  // open at its end is what keeps the dialog away while nothing is open.
  return (
    <div ref={ref} className="flex min-w-0 flex-col gap-3">
      <BasicInfo
        rbacTeamId={rbacTeamId}
        team={team}
        compact={compact}
        busy={saving}
        onGrant={() => setOpen('grant')}
        onDelete={() => setOpen('delete')}
        onAddMembers={() => setOpen('members')}
        onRemoveMember={id => void removeMember(id)}
      />
      <GrantTable
        rows={rows}
        emptyAction={
          <ActionButton
            variant="outline"
            Icon={Plus}
            label={t('grantAccess')}
            compact={compact}
            onClick={() => setOpen('grant')}
          />
        }
        onEdit={setOpen}
        onRevoke={id => void revoke(id)}
        onRefresh={reload}
      />
      {(open === 'grant' || typeof open === 'object') && open && (
        <GrantDialog
          recipient={{ kind: 'team', rbacTeamId, label: teamName }}
          editing={open === 'grant' ? undefined : open}
          onGranted={() => void reload()}
          onClose={close}
        />
      )}
      {open === 'members' && (
        <AddMembersDialog
          teamId={rbacTeamId}
          existingIds={new Set((members ?? []).map(({ rbacUserId }) => rbacUserId))}
          onClose={close}
        />
      )}
      <ConfirmDialog
        open={open === 'delete'}
        title={t('deleteTeam')}
        message={`${teamName} · ${t('deleteTeamConfirm')}`}
        onConfirm={() => void remove()}
        onClose={close}
      />
    </div>
  );
}
