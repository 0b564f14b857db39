/*
 * Draws a recipient of a share as a name with its detail and a badge that tells the kind; teams
 * also get their own mark.
 */
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import type { GrantRecipient } from '../grants/saveGrant.ts';
import { Party } from '../parts/Party.tsx';
import { TeamMark } from '../parts/TeamMark.tsx';

/** Who is to get a share: somebody known, or whoever has an address. */
export type ShareRecipient = GrantRecipient | { kind: 'newEmail'; label: string; detail?: undefined };

/**
 * Translation keys by kind; a new kind in ShareRecipient needs an entry here, or the lookup below
 * no longer type-checks.
 */
const KINDS = { user: 'tabUsers', team: 'tabTeams', newEmail: 'share.newUser' } as const;

export function RecipientName({ recipient: { kind, label, detail } }: { recipient: ShareRecipient }) {
  const { t } = useTranslation('sharing');
  return (
    <>
      <Party name={label} detail={detail} {...(kind === 'team' && { mark: <TeamMark /> })} />
      <Badge variant="secondary">{t(KINDS[kind])}</Badge>
    </>
  );
}
