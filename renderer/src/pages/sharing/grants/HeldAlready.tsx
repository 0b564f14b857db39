import { useTranslation } from 'react-i18next';
import { useUnitList } from '#page/api/useUnitList.ts';
import { findUnit } from '#page/billParts/scope/scopeTree/unitTree.ts';
import { Alert } from '#page/components/Alert.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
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
 * Grants add up: whoever narrows one hears of the others through which the recipient goes on reading. It stands above the
 * dialog's footer, outside what scrolls, so that it is seen.
 */
export function HeldAlready({ recipient, draft, editingId }: HeldAlreadyProps) {
  const { t } = useTranslation('sharing');
  const users = useRecipients();
  const team = useTeam(recipient.kind === 'team' ? recipient.rbacTeamId : '');
  const read = recipient.kind === 'team' ? team : users;
  const { targetType, accountId, domainId, allUnits } = draft;
  const tree = useUnitList(targetType === 'unit' ? domainId : '').data?.data?.tree;
  const user = recipient.kind === 'user' && users.data?.find(({ rbacUserId }) => rbacUserId === recipient.rbacUserId);
  const rows = grantRows(user || { userAccesses: team.data?.access });

  function covers({ id, targetType: type, targetId, attributes }: GrantRow): boolean {
    if (id === editingId || type !== targetType) return false;
    if (type === 'account') return targetId === accountId;
    const held = readAttrs({ targetType: type, attributes });
    if (held.domainId !== domainId) return false;
    return held.allUnits || (!allUnits && !!findUnit(findUnit(tree, held.unitId), draft.unitId));
  }
  // What could not be read may well be in force.
  if (!read.data && read.cause) {
    return (
      <div className={place}>
        <RefreshStatus error={read.cause} onRetry={read.refresh} />
      </div>
    );
  }
  const shares = rows.filter(covers).map(row => {
    const whole = row.targetType === 'account' ? t('scopeAll') : row.targetName;
    const scope = isNarrowed(row) ? conditionText(row) : whole;
    return row.source === 'team' ? `${scope} (${t('viaTeamName', { name: row.teamName })})` : scope;
  });
  if (shares.length === 0) return null;
  return (
    <div className={place}>
      <Alert variant="warning" className="text-caption">
        {t('grant.held', { name: recipient.label, shares: shares.join('; ') })}
      </Alert>
    </div>
  );
}
