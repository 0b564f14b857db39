/*
 * Shows a team's card with its name, description, id and members, and puts a form in place of the
 * title while the team is edited. The typed text lives in a draft that belongs to the team's id;
 * saving reads the stored team, lays the typed fields over it and writes the result. Granting,
 * deleting and changing members are only reported to the parent, which runs those dialogs and
 * requests.
 */
import { Check, Pencil, Plus, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { changeStored } from '#page/api/changeStored.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type RbacTeam, SharingService } from '#page/api/SharingService.ts';
import { Button } from '#page/components/Button.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { ActionButton } from '../parts/ActionButton.tsx';
import { DetailCard, DetailTitle, Meta } from '../parts/DetailCard.tsx';
import { displayName } from '../parts/displayName.ts';
import { Memberships } from '../parts/Memberships.tsx';
import { TeamMark } from '../parts/TeamMark.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';

interface BasicInfoProps {
  rbacTeamId: string;
  /**
   * Its description and members may be missing; they then count as an empty text and an empty
   * list.
   */
  team: RbacTeam;
  compact: boolean;
  /**
   * Comes from the parent's useSharingChange and concerns the member list; saving, below, comes
   * from this component's own and concerns the form.
   */
  busy: boolean;
  onGrant: () => void;
  onDelete: () => void;
  onAddMembers: () => void;
  onRemoveMember: (rbacUserId: string) => void;
}

/** A team's name, description and members. */
export function BasicInfo({
  rbacTeamId,
  team: { teamName, teamDesc = '', members },
  compact,
  busy,
  onGrant,
  onDelete,
  onAddMembers,
  onRemoveMember,
}: BasicInfoProps) {
  const { t } = useTranslation('sharing');
  const [editing, setEditing] = useState(false);
  // What was typed outlives the editing.
  const { draft, changes, change: type, reset } = useDraft(rbacTeamId, { name: teamName, desc: teamDesc });
  const { change, saving } = useSharingChange();
  // A name of blanks alone can not be saved, while an empty description can.
  const canSave = draft.name.trim() !== '' && !saving;
  const save = async () => {
    // A function, not a started request, so that change can run it and tell of its failure.
    const write = () =>
      changeStored(
        qk.sharing.team(rbacTeamId),
        async () => (await SharingService.getRbacTeam(rbacTeamId)).data?.rbacTeam,
        stored => {
          // A field missing from changes keeps its stored value, so an edit of the name does not
          // overwrite a description that a colleague has changed meanwhile. With changes { name: '
          // Sales ' } and the stored description 'EU', 'Sales' and 'EU' are sent.
          const { name = stored.teamName, desc = stored.teamDesc ?? '' } = changes;
          return { name: name.trim(), desc: desc.trim() };
        },
        ({ name, desc }) => SharingService.updateRbacTeam(rbacTeamId, name, desc),
      );
    // After a refusal the form stays open with its draft, so that the text can be corrected.
    if (!(await change(t('teamSaved'), write))) return;
    // Dropped only after a success; a draft left behind would fill the form again at the next
    // edit.
    reset();
    setEditing(false);
  };
  // The save button stands among the card's actions, outside the form, and is tied to it by this
  // id.
  const formId = `team-${rbacTeamId}`;
  return (
    <DetailCard
      mark={<TeamMark className="size-10" />}
      title={
        editing ? (
          <form
            id={formId}
            className="flex flex-wrap gap-2"
            onSubmit={event => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              // The same condition disables the button; checked here too, it covers every way in
              // which the form can be submitted.
              if (canSave) void save();
            }}
          >
            <Input
              value={draft.name}
              disabled={saving}
              aria-label={t('teamName')}
              placeholder={t('teamName')}
              className="w-64"
              onChange={event => type({ name: event.target.value })}
            />
            <Input
              value={draft.desc}
              disabled={saving}
              aria-label={t('teamDesc')}
              placeholder={t('teamDesc')}
              className="w-auto max-w-[560px] min-w-48 flex-1"
              onChange={event => type({ desc: event.target.value })}
            />
          </form>
        ) : (
          <DetailTitle name={teamName} detail={teamDesc || '—'} />
        )
      }
      actions={
        editing ? (
          <>
            <WorkButton type="submit" form={formId} Icon={Check} working={saving} disabled={!canSave}>
              {t('saveTeam')}
            </WorkButton>
            <IconButton label={t('share.close')} onClick={() => setEditing(false)}>
              <X aria-hidden />
            </IconButton>
          </>
        ) : (
          <>
            <Button
              variant="outline"
              size="icon"
              aria-label={t('editTeam')}
              title={t('editTeam')}
              onClick={() => setEditing(true)}
            >
              <Pencil aria-hidden />
            </Button>
            <ActionButton
              variant="outline"
              Icon={Trash2}
              label={t('deleteTeam')}
              compact={compact}
              onClick={onDelete}
            />
            <ActionButton Icon={Plus} label={t('grantAccess')} compact={compact} onClick={onGrant} />
          </>
        )
      }
    >
      <Meta label={t('rbacTeamIdLabel')} value={rbacTeamId} />
      <Memberships
        label={t('members')}
        list={(members ?? []).map(member => {
          // If a member has neither name nor address, the avatar gets '?' while the list keeps the
          // empty name.
          const name = displayName(member);
          return { id: member.rbacUserId, name, mark: <ScopeAvatar name={name || '?'} size="xs" /> };
        })}
        removeLabel={t('removeMember')}
        busy={busy}
        onRemove={onRemoveMember}
      >
        <ActionButton
          variant="ghost"
          className="h-6 px-2 text-caption [&_svg]:size-3.5"
          Icon={Plus}
          label={t('addMember')}
          compact={compact}
          onClick={onAddMembers}
        />
      </Memberships>
    </DetailCard>
  );
}
