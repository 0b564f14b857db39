import { Plus, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { RbacUser } from '#page/api/SharingService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { displayName } from '../parts/displayName.ts';
import { Party } from '../parts/Party.tsx';
import { PartyRow } from '../parts/PartyRow.tsx';

interface UserCardProps {
  id: string;
  user: RbacUser;
  highlighted: boolean;
  onOpen: () => void;
  onGrant: () => void;
  onRemove: () => void;
}

export function UserCard({ id, user, highlighted, onOpen, onGrant, onRemove }: UserCardProps) {
  const { t } = useTranslation('sharing');
  const count = (user.userAccesses?.length ?? 0) + (user.teamAccesses?.length ?? 0);
  return (
    <PartyRow
      id={id}
      highlighted={highlighted}
      onOpen={onOpen}
      aside={
        count > 0 ? (
          <Badge variant="secondary" className="tnum">
            {t('grantCount', { count })}
          </Badge>
        ) : (
          <span className="shrink-0 text-caption text-muted-foreground">{t('noGrants')}</span>
        )
      }
      menu={
        <RowActionsMenu
          actions={[
            { label: t('grantAccess'), icon: <Plus aria-hidden />, onSelect: onGrant },
            { label: t('removeUser'), icon: <Trash2 aria-hidden />, destructive: true, onSelect: onRemove },
          ]}
        />
      }
    >
      <Party name={displayName(user)} detail={user.userEmail} />
    </PartyRow>
  );
}
