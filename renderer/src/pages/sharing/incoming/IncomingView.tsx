/*
 * Shows everything shared with the user, first what came directly and then one section for each
 * team that brings something. The shared targets are read once by a hook; loading, failure and
 * emptiness each replace the whole view before any section is drawn. A section turns its accounts
 * and cost centres into cards and shows their number.
 */
import { Share2, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { SharedTargets } from '#page/api/SharingService.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { Badge } from '#page/components/Badge.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { AccountCard, UnitCard } from './TargetCard.tsx';

/**
 * Missing lists count as none: two accounts and no `sharedUnits` give 2, and a missing target
 * gives 0.
 */
const countOf = (targets: SharedTargets | null | undefined) =>
  (targets?.sharedAccounts?.length ?? 0) + (targets?.sharedUnits?.length ?? 0);

/** What others share with the user, by the way it reached them. */
export function IncomingView() {
  const { t } = useTranslation('sharing');
  const { data, loading, cause, refresh } = useSharedTargets();
  if (loading) return <LoadingState label={t('loading')} />;
  // The error takes over the view only when there is nothing to show. With data from an earlier
  // read the sections stay, and RefreshStatus below gets the cause instead.
  if (cause && !data) return <QueryErrorState error={cause} onRetry={refresh} />;

  const direct = data?.data?.userTargets;
  // Teams through which nothing is shared are dropped here, so that they leave no empty section
  // and do not keep the empty panel from showing.
  const teams = (data?.data?.teamTargetsList ?? []).filter(team => countOf(team) > 0);
  if (countOf(direct) === 0 && teams.length === 0) {
    return <StatePanel title={t('empty.none')} description={t('empty.hint')} />;
  }
  return (
    <>
      <RefreshStatus error={cause} onRetry={refresh} />
      {direct && countOf(direct) > 0 && <Section icon={<Share2 />} title={t('direct')} targets={direct} />}
      {teams.map(team => (
        <Section
          key={team.teamId}
          icon={<Users />}
          title={`${t('viaTeam')} · ${team.teamName}`}
          description={team.teamDesc}
          targets={team}
        />
      ))}
    </>
  );
}

interface SectionProps {
  icon: ReactNode;
  title: string;
  /**
   * Only team sections pass one; for direct shares the span is left out.
   */
  description?: string | undefined;
  targets: SharedTargets;
}

/**
 * Accounts come before cost centres in one grid. Both are keyed by the id of the grant rather than
 * of the target.
 */
function Section({ icon, title, description, targets }: SectionProps) {
  return (
    <section className="min-w-0">
      <div className="mb-2 flex min-w-0 items-center gap-2 px-1 [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted-foreground">
        {icon}
        <h2 className="truncate text-title font-semibold" title={title}>
          {title}
        </h2>
        <Badge variant="secondary" className="tnum">
          {countOf(targets)}
        </Badge>
        {description && (
          <span className="min-w-0 truncate text-caption text-muted-foreground" title={description}>
            {description}
          </span>
        )}
      </div>
      <div className="grid gap-3 *:min-w-0 sm:grid-cols-2 xl:grid-cols-3">
        {(targets.sharedAccounts ?? []).map(account => (
          <AccountCard key={account.rbacAccessId} account={account} />
        ))}
        {(targets.sharedUnits ?? []).map(unit => (
          <UnitCard key={unit.rbacAccessId} unit={unit} />
        ))}
      </div>
    </section>
  );
}
