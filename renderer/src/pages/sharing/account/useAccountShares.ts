/*
 * Gathers the grants of one account from two sources: the people, whose own grants come with the
 * list, and the teams, whose grants take a further request per team. Both are cut down by sharesOf
 * to the account and joined with their holder. If one source fails, the other's shares are still
 * returned beside the cause.
 */
import { qk } from '#page/api/queryKeys.ts';
import { type RbacAccess, SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import type { GrantRecipient } from '../grants/saveGrant.ts';
import { recipientOf, teamRecipient } from '../parts/recipientOf.ts';
import { useRecipients } from '../parts/useRecipients.ts';

/** A grant of the account, and who holds it. */
export interface AccountShare extends Pick<RbacAccess, 'id' | 'attributes'> {
  recipient: GrantRecipient;
}

/** With whom an account is shared: people first, then teams. */
export function useAccountShares(accountId: string) {
  const people = useRecipients();
  const teams = useAsyncData(() => readTeamShares(accountId), [accountId], {
    name: qk.sharing.accountShares(),
  });
  // A user's teamAccesses are left out, as those shares appear under the team.
  const shares = (people.data ?? []).flatMap(user => sharesOf(accountId, user.userAccesses, recipientOf(user)));
  return {
    shares: [...shares, ...(teams.data ?? [])],
    loading: people.loading || teams.loading,
    cause: people.cause ?? teams.cause,
    refresh: () => Promise.all([people.refresh(), teams.refresh()]),
  };
}

async function readTeamShares(accountId: string): Promise<AccountShare[]> {
  const { data } = await SharingService.listRbacTeams();
  const holders = (data?.rbacTeamSummaries ?? []).filter(({ accessCount }) => accessCount > 0);
  const shares = holders.map(async team => {
    const answer = await SharingService.getRbacTeam(team.rbacTeamId);
    return sharesOf(accountId, answer.data?.rbacTeam?.access, teamRecipient(team));
  });
  // The reads run side by side and keep the order of the summaries; if one fails, the whole result
  // fails, so a partial team list is not taken for complete.
  return (await Promise.all(shares)).flat();
}

/**
 * A recipient with two grants on a1 gives two entries; absent grants give none.
 */
const sharesOf = (accountId: string, grants: RbacAccess[] | null | undefined, recipient: GrantRecipient) =>
  (grants ?? [])
    .filter(({ targetType, targetId }) => targetType === 'account' && targetId === accountId)
    .map(({ id, attributes }): AccountShare => ({ id, attributes, recipient }));
