import type { List } from './billRecords.ts';
import type { ShareNarrowing } from './billRequests.ts';

interface Targets {
  sharedAccounts?: List<object>;
}

/** What others share with the user, themselves or through their teams. */
export interface SharedAccounts {
  userTargets?: Targets | null;
  teamTargetsList?: List<Targets & { teamId: string }>;
}

/**
 * The bill of all accounts has the user's own alone. Organisations are made of what others share, too, which takes a bill
 * more, and one for each team.
 */
export function readableBills(shared: SharedAccounts | null | undefined): Required<ShareNarrowing>[] {
  const noTeam = { enabled: false, teamId: '' };
  const hasAccounts = (targets: Targets | null | undefined) => !!targets?.sharedAccounts?.length;
  return [
    { userShareOnly: false, teamShareOnly: noTeam },
    ...(hasAccounts(shared?.userTargets) ? [{ userShareOnly: true, teamShareOnly: noTeam }] : []),
    ...(shared?.teamTargetsList ?? [])
      .filter(hasAccounts)
      .map(({ teamId }) => ({ userShareOnly: false, teamShareOnly: { enabled: true, teamId } })),
  ];
}
