/*
 * Shows one team of the list as a row that opens it, with a badge of its counts such as "Members 3
 * · Team shares 2". The counts come with the summary, so the row needs no read of the team's
 * members or grants.
 */
import { useTranslation } from 'react-i18next';
import type { RbacTeamSummary } from '#page/api/SharingService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Party } from '../parts/Party.tsx';
import { PartyRow } from '../parts/PartyRow.tsx';
import { TeamMark } from '../parts/TeamMark.tsx';

interface TeamCardProps {
  team: RbacTeamSummary;
  onOpen: () => void;
}

export function TeamCard({ team: { teamName, teamDesc, memberCount, accessCount }, onOpen }: TeamCardProps) {
  const { t } = useTranslation('sharing');
  return (
    <PartyRow
      onOpen={onOpen}
      aside={
        <Badge variant="secondary" className="tnum">
          {`${t('members')} ${memberCount} · ${t('teamGrants')} ${accessCount}`}
        </Badge>
      }
    >
      <Party name={teamName} detail={teamDesc} mark={<TeamMark />} />
    </PartyRow>
  );
}
