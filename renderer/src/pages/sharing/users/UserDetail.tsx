import { Plus, Trash2, Users } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { type RbacUser, SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { GrantDialog } from '../grants/GrantDialog.tsx';
import type { GrantRow } from '../grants/GrantRow.ts';
import { GrantTable } from '../grants/GrantTable.tsx';
import { ActionButton } from '../parts/ActionButton.tsx';
import { DetailCard, DetailTitle, Meta } from '../parts/DetailCard.tsx';
import { displayName } from '../parts/displayName.ts';
import { Memberships } from '../parts/Memberships.tsx';
import { recipientOf } from '../parts/recipientOf.ts';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { AddToTeamDialog } from './AddToTeamDialog.tsx';
import { grantRows } from '../grants/grantRows.ts';
import { RemoveUserDialog } from './RemoveUserDialog.tsx';

interface UserDetailProps {
  rbacUserId: string;
  onRemoved: () => void;
}

/** One person with whom the user shares. */
export function UserDetail({ rbacUserId, onRemoved }: UserDetailProps) {
  const { t } = useTranslation('sharing');
  const { data, loading, cause, refresh } = useAsyncData(
    async () => (await SharingService.getRbacUser(rbacUserId)).data?.rbacUser ?? null,
    [rbacUserId],
    { name: qk.sharing.rbacUser() },
  );
  if (loading) return <LoadingState label={t('loading')} />;
  if (!data) return <QueryErrorState error={cause} onRetry={refresh} />;
  return (
    <>
      <RefreshStatus error={cause} onRetry={refresh} />
      <Detail user={data} onRemoved={onRemoved} />
    </>
  );
}

interface DetailProps {
  user: RbacUser;
  onRemoved: () => void;
}

type Open = 'join' | 'remove' | 'grant' | GrantRow;

function Detail({ user, onRemoved }: DetailProps) {
  const { t } = useTranslation('sharing');
  const { ref, compact } = useOverflowMode(640);
  const [open, setOpen] = useState<Open | null>(null);
  const { rbacUserId, userId, userEmail } = user;
  const { change, saving, reload } = useSharingChange();
  const rows = useMemo(() => grantRows(user), [user]);
  const teams = user.teams ?? [];
  const name = displayName(user);
  const close = () => setOpen(null);

  const revoke = (grantId: string) =>
    change(t('share.revoked'), () => SharingService.deleteRbacUserAccess(rbacUserId, grantId));
  const leave = (teamId: string) =>
    change(t('teamLeft'), () => SharingService.removeRbacUserFromTeams(rbacUserId, [teamId]));
  const grantButton = (
    <ActionButton Icon={Plus} label={t('grantAccess')} compact={compact} onClick={() => setOpen('grant')} />
  );
  return (
    <div ref={ref} className="flex min-w-0 flex-col gap-3">
      <DetailCard
        mark={<ScopeAvatar name={name || '?'} size="lg" />}
        title={<DetailTitle name={name} detail={userEmail} />}
        actions={
          <>
            <ActionButton
              variant="outline"
              Icon={Trash2}
              label={t('removeUser')}
              compact={compact}
              onClick={() => setOpen('remove')}
            />
            {grantButton}
          </>
        }
      >
        <Meta label={t('userIdLabel')} value={userId} />
        <Meta label={t('rbacUserIdLabel')} value={rbacUserId} />
        <Memberships
          label={t('userTeams')}
          list={teams.map(({ rbacTeamId, teamName }) => ({
            id: rbacTeamId,
            name: teamName,
            mark: <Users aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />,
          }))}
          removeLabel={t('leaveTeam')}
          busy={saving}
          onRemove={id => void leave(id)}
        >
          <ActionButton
            variant="ghost"
            className="h-6 px-2 text-caption [&_svg]:size-3.5"
            Icon={Plus}
            label={t('addToTeam')}
            compact={compact}
            onClick={() => setOpen('join')}
          />
        </Memberships>
      </DetailCard>
      <GrantTable
        rows={rows}
        showSource
        emptyAction={grantButton}
        onEdit={setOpen}
        onRevoke={id => void revoke(id)}
        onRefresh={reload}
      />
      {(open === 'grant' || typeof open === 'object') && open && (
        <GrantDialog
          recipient={recipientOf(user)}
          editing={open === 'grant' ? undefined : open}
          onGranted={() => void reload()}
          onClose={close}
        />
      )}
      {open === 'join' && (
        <AddToTeamDialog
          rbacUserId={rbacUserId}
          memberOf={new Set(teams.map(({ rbacTeamId }) => rbacTeamId))}
          onClose={close}
        />
      )}
      {open === 'remove' && <RemoveUserDialog user={user} onRemoved={onRemoved} onClose={close} />}
    </div>
  );
}
