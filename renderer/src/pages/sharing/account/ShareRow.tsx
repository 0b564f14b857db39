/*
 * Draws one holder of the account with a badge for a narrowed grant and the buttons to change or
 * revoke it. It keeps no state of its own; both actions go up to the list.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { conditionText, isNarrowed } from '../grants/GrantRow.ts';
import { RecipientName } from './RecipientName.tsx';
import type { AccountShare } from './useAccountShares.ts';

interface ShareRowProps {
  share: AccountShare;
  /**
   * True while a revoke from the list is running, be it of this row or another, since the rows
   * share one flag.
   */
  busy: boolean;
  onEdit: () => void;
  onRevoke: () => void;
}

export function ShareRow({ share: { recipient, attributes }, busy, onEdit, onRevoke }: ShareRowProps) {
  const { t } = useTranslation('sharing');
  // The target type is filled in because a share carries just the id and attributes of its grant.
  // A tag team with the value shop gives the badge the title 'team: shop'; empty attributes give
  // no badge.
  return (
    <li className="flex min-h-11 items-center gap-2 border-t border-rule first:border-t-0">
      <RecipientName recipient={recipient} />
      {isNarrowed({ targetType: 'account', attributes }) && (
        // Somebody may have several parts, one of which is to be revoked.
        <Badge variant="info" title={conditionText({ attributes })}>
          {t('scoped')}
        </Badge>
      )}
      <span className="flex shrink-0">
        <IconButton label={t('editGrant')} disabled={busy} onClick={onEdit}>
          <Pencil aria-hidden />
        </IconButton>
        <IconButton label={t('share.revoke')} className="hover:text-destructive" disabled={busy} onClick={onRevoke}>
          <Trash2 aria-hidden />
        </IconButton>
      </span>
    </li>
  );
}
