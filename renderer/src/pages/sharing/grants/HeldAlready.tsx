import { useTranslation } from 'react-i18next';
import type { RbacUser } from '#page/api/SharingService.ts';
import { useUnitList } from '#page/api/useUnitList.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';
import { Alert } from '#page/components/Alert.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { displayName } from '../parts/displayName.ts';
import { useRecipients } from '../parts/useRecipients.ts';
import { useTeam } from '../parts/useTeam.ts';
import { type GrantDraft, readAttrs } from './grantDraft.ts';
import { grantRows } from './grantRows.ts';
import { conditionText, type GrantRow, isNarrowed } from './GrantRow.ts';
import type { GrantRecipient } from './saveGrant.ts';

const place = 'max-h-32 shrink-0 overflow-y-auto border-t border-rule px-5 py-3';

interface HeldAlreadyProps {
  recipient: GrantRecipient;
  draft: Pick<GrantDraft, 'targetType' | 'accountId' | 'domainId' | 'unitId' | 'allUnits'>;
  /** The grant that is being changed. */
  editingId: string | undefined;
}

/**
 * Grants add up: whoever narrows one hears of the others through which the recipient, or a member of the team, goes on
 * reading. It stands above the dialog's footer, outside what scrolls, so that it is seen.
 */
export function HeldAlready({ recipient, draft, editingId }: HeldAlreadyProps) {
  const { t } = useTranslation('sharing');
  const users = useRecipients();
  const team = useTeam(recipient.kind === 'team' ? recipient.rbacTeamId : '');
  const unread = [users, ...(recipient.kind === 'team' ? [team] : [])].find(({ data, cause }) => !data && cause);
  const { targetType, accountId, domainId, allUnits } = draft;
  const tree = useUnitList(targetType === 'unit' ? domainId : '').data?.data?.tree;
  const holders =
    recipient.kind === 'team'
      ? [
          { id: recipient.rbacTeamId, name: recipient.label, rows: grantRows({ userAccesses: team.data?.access }) },
          ...membersOf(recipient.rbacTeamId, users.data ?? []),
        ]
      : (users.data ?? [])
          .filter(({ rbacUserId }) => rbacUserId === recipient.rbacUserId)
          .map(user => ({ id: user.rbacUserId, name: recipient.label, rows: grantRows(user) }));

  function covers({ id, targetType: type, targetId, attributes }: GrantRow): boolean {
    if (id === editingId || type !== targetType) return false;
    if (type === 'account') return targetId === accountId;
    const held = readAttrs({ targetType: type, attributes });
    if (held.domainId !== domainId) return false;
    return held.allUnits || (!allUnits && !!findUnit(findUnit(tree, held.unitId), draft.unitId));
  }
  // What could not be read may well be in force.
  if (unread) {
    return (
      <div className={place}>
        <RefreshStatus error={unread.cause} onRetry={unread.refresh} />
      </div>
    );
  }
  const shareText = (row: GrantRow) => {
    const whole = row.targetType === 'account' ? t('scopeAll') : row.targetName;
    const scope = isNarrowed(row) ? conditionText(row) : whole;
    return row.source === 'team' ? `${scope} (${t('viaTeamName', { name: row.teamName })})` : scope;
  };
  const held = holders
    .map(({ rows, ...holder }) => ({ ...holder, shares: rows.filter(covers).map(shareText) }))
    .filter(({ shares }) => shares.length > 0);
  if (held.length === 0) return null;
  return (
    <div className={place}>
      <Alert variant="warning" className="text-caption">
        {held.map(({ id, name, shares }) => (
          <p key={id}>{t('grant.held', { name, shares: shares.join('; ') })}</p>
        ))}
      </Alert>
    </div>
  );
}

/** The members of a team, with what they hold otherwise. */
const membersOf = (teamId: string, users: readonly RbacUser[]) =>
  users
    .filter(({ teams }) => teams?.some(({ rbacTeamId }) => rbacTeamId === teamId))
    .map(user => {
      const teamAccesses = (user.teamAccesses ?? []).filter(({ rbacTeamId }) => rbacTeamId !== teamId);
      return { id: user.rbacUserId, name: displayName(user), rows: grantRows({ ...user, teamAccesses }) };
    });
