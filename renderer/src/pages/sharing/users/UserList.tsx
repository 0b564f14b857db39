import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { RbacUser } from '#page/api/SharingService.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { prefersReducedMotion } from '#page/components/prefersReducedMotion.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { GrantDialog } from '../grants/GrantDialog.tsx';
import { recipientOf } from '../parts/recipientOf.ts';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { RecipientSearch } from './RecipientSearch.tsx';
import { RemoveUserDialog } from './RemoveUserDialog.tsx';
import { UserCard } from './UserCard.tsx';

/** How long a person who was just found or added stays marked, in milliseconds. */
const HIGHLIGHT_TIME = 1600;

interface UserListProps {
  read: AsyncData<RbacUser[]>;
  onOpen: (rbacUserId: string) => void;
}

export function UserList({ read: { data: users, loading, cause, refresh }, onOpen }: UserListProps) {
  const { t } = useTranslation('sharing');
  const [highlighted, setHighlighted] = useState('');
  const [dialog, setDialog] = useState<{ kind: 'grant' | 'remove'; user: RbacUser } | null>(null);
  const list = useRef<HTMLUListElement>(null);
  const { reload } = useSharingChange();
  const close = () => setDialog(null);

  useEffect(() => {
    if (!highlighted) return;
    const card = list.current?.querySelector(`#${CSS.escape(cardId(highlighted))}`);
    card?.scrollIntoView({ behavior: prefersReducedMotion ? 'auto' : 'smooth', block: 'center' });
    const timer = setTimeout(() => setHighlighted(''), HIGHLIGHT_TIME);
    return () => clearTimeout(timer);
  }, [highlighted]);

  function content() {
    if (loading) return <LoadingState label={t('loading')} />;
    if (!users) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (users.length === 0) return <StatePanel title={t('noUsers')} description={t('noUsersHint')} />;
    return (
      <ul ref={list} className="rounded-card border border-border bg-card">
        {users.map(user => (
          <UserCard
            key={user.rbacUserId}
            id={cardId(user.rbacUserId)}
            user={user}
            highlighted={user.rbacUserId === highlighted}
            onOpen={() => onOpen(user.rbacUserId)}
            onGrant={() => setDialog({ kind: 'grant', user })}
            onRemove={() => setDialog({ kind: 'remove', user })}
          />
        ))}
      </ul>
    );
  }
  return (
    <>
      <RecipientSearch users={users ?? []} onFound={setHighlighted} />
      {users && <RefreshStatus error={cause} onRetry={refresh} />}
      {content()}
      {dialog?.kind === 'grant' && (
        <GrantDialog recipient={recipientOf(dialog.user)} onGranted={() => void reload()} onClose={close} />
      )}
      {dialog?.kind === 'remove' && <RemoveUserDialog user={dialog.user} onClose={close} />}
    </>
  );
}

const cardId = (rbacUserId: string) => `recipient-${rbacUserId}`;
