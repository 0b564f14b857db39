/*
 * Shows either the list of teams with the form for a new one above it, or the detail of one team.
 * openId decides: a card or a finished creation sets it, and deleting the opened team clears it.
 * The list is read in both views, because the name reported to the page is looked up in it.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { type DetailPanelProps, useReportedDetail } from '../parts/useReportedDetail.ts';
import { useTeams } from '../parts/useTeams.ts';
import { NewTeam } from './NewTeam.tsx';
import { TeamCard } from './TeamCard.tsx';
import { TeamDetail } from './TeamDetail.tsx';

/** The teams with which the user shares, or one of them. */
export function TeamsPanel(props: DetailPanelProps) {
  const { t } = useTranslation('sharing');
  const { data: teams, loading, cause, refresh } = useTeams();
  const [openId, setOpenId] = useState('');
  // Must stand before the return below, since React needs the same hooks at each render. A team
  // just created has no name here, and none is reported, until the list has been read again.
  useReportedDetail(teams?.find(({ rbacTeamId }) => rbacTeamId === openId)?.teamName, props);
  if (openId) return <TeamDetail rbacTeamId={openId} onRemoved={() => setOpenId('')} />;

  function list() {
    if (loading) return <LoadingState label={t('loading')} />;
    // Only a failure without any teams to show ends here; otherwise the list stays and
    // RefreshStatus is given the error.
    if (!teams) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (teams.length === 0) return <StatePanel title={t('noTeams')} description={t('noTeamsHint')} />;
    return (
      <ul className="rounded-card border border-border bg-card">
        {teams.map(team => (
          <TeamCard key={team.rbacTeamId} team={team} onOpen={() => setOpenId(team.rbacTeamId)} />
        ))}
      </ul>
    );
  }
  return (
    <>
      <NewTeam onCreated={setOpenId} />
      {teams && <RefreshStatus error={cause} onRetry={refresh} />}
      {list()}
    </>
  );
}
