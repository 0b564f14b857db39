/*
 * Offers matching people, matching teams and, for an address not yet known, an entry to add it.
 * Typing goes up through onTextChange, comes back as text and filters both lists again; a choice
 * goes up through onPick. Nothing is written to the server here.
 */
import { UserPlus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { displayName } from '../parts/displayName.ts';
import { findPeople, isNewAddress } from '../parts/findPeople.ts';
import { Party } from '../parts/Party.tsx';
import { recipientOf, teamRecipient } from '../parts/recipientOf.ts';
import { type Suggestion, SuggestField } from '../parts/SuggestField.tsx';
import { TeamMark } from '../parts/TeamMark.tsx';
import { useRecipients } from '../parts/useRecipients.ts';
import { useTeams } from '../parts/useTeams.ts';
import type { ShareRecipient } from './RecipientName.tsx';

interface RecipientPickerProps {
  /**
   * Held by the parent, so that it outlives the picker, which is unmounted once a recipient is
   * picked.
   */
  text: string;
  onTextChange: (text: string) => void;
  onPick: (recipient: ShareRecipient) => void;
}

/** A person, a team or a new address. */
export function RecipientPicker({ text, onTextChange, onPick }: RecipientPickerProps) {
  const { t } = useTranslation('sharing');
  const [open, setOpen] = useState(false);
  const people = useRecipients();
  const teams = useTeams();
  const users = people.data ?? [];
  const foundUsers = findPeople(users, text).map((user): Suggestion => ({
    id: user.rbacUserId,
    content: <Party name={displayName(user)} detail={user.userEmail} />,
    onChoose: () => onPick(recipientOf(user)),
  }));
  const query = normalizeSearchQuery(text);
  // Label and detail are searched as one lowercase string: a team Idle with the detail Auditors
  // becomes 'idle auditors', so 'aud' finds it.
  const foundTeams = (teams.data ?? [])
    .map(teamRecipient)
    .filter(({ label, detail = '' }) => `${label} ${detail}`.toLowerCase().includes(query))
    .map((team): Suggestion => ({
      id: team.rbacTeamId,
      content: <Party name={team.label} detail={team.detail} mark={<TeamMark />} />,
      onChoose: () => onPick(team),
    }));
  const email = text.trim();
  const newAddress: Suggestion = {
    id: 'new',
    content: (
      <>
        <span className="flex size-7 shrink-0 items-center justify-center">
          <UserPlus aria-hidden className="size-4 text-muted-foreground" />
        </span>
        <span className="min-w-0 truncate">{t('addNewUser', { email })}</span>
      </>
    ),
    // The address is merely carried along; the form adds the user when the share is submitted.
    onChoose: () => onPick({ kind: 'newEmail', label: email }),
  };
  // Entries without onChoose are group headings, left out when their group has no hits. One
  // failure is shown at a time, that of the people first, but a retry reads both lists.
  return (
    <>
      <SuggestField
        focused
        value={text}
        open={open}
        onOpenChange={setOpen}
        placeholder={t('share.recipientPlaceholder')}
        suggestions={[
          ...(foundUsers.length ? [{ id: 'users', content: t('tabUsers') }, ...foundUsers] : []),
          ...(foundTeams.length ? [{ id: 'teams', content: t('tabTeams') }, ...foundTeams] : []),
          ...(isNewAddress(users, text) ? [newAddress] : []),
        ]}
        onChange={onTextChange}
      />
      <RefreshStatus
        refreshing={false}
        error={people.cause ?? teams.cause}
        onRetry={() => Promise.all([people.refresh(), teams.refresh()])}
      />
    </>
  );
}
