import { useQueryClient } from '@tanstack/react-query';
import { UserX } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import type { RbacUser } from '#page/api/SharingService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { Spinner } from '#page/components/Spinner.tsx';
import { displayName } from '../parts/displayName.ts';
import { findPeople, isNewAddress } from '../parts/findPeople.ts';
import { Party } from '../parts/Party.tsx';
import { type Suggestion, SuggestField } from '../parts/SuggestField.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { useAddedRecipient } from './useAddedRecipient.ts';

interface RecipientSearchProps {
  users: readonly RbacUser[];
  /** Someone of the list was chosen or added. */
  onFound: (rbacUserId: string) => void;
}

/** Finds a recipient, or adds whoever has the typed address. */
export function RecipientSearch({ users, onFound }: RecipientSearchProps) {
  const { t } = useTranslation('sharing');
  const cache = useQueryClient();
  const { reload } = useSharingChange();
  const [text, setText] = useState('');
  const [open, setOpen] = useState(false);
  const isNew = isNewAddress(users, text);
  const { refusal, forget } = useAddedRecipient(isNew ? text.trim() : '', userEmail => {
    setText('');
    setOpen(false);
    void reload().then(() => {
      const list = cache.getQueryData<RbacUser[]>(qk.sharing.rbacUsers()) ?? [];
      const address = normalizeSearchQuery(userEmail);
      const added = list.find(user => user.userEmail.toLowerCase() === address);
      if (added) onFound(added.rbacUserId);
    });
  });

  const found = findPeople(users, text);
  const suggestions: Suggestion[] = found.map(user => ({
    id: user.rbacUserId,
    content: (
      <>
        <Party name={displayName(user)} detail={user.userEmail} />
        <Badge variant="secondary">{t('alreadyAdded')}</Badge>
      </>
    ),
    onChoose: () => {
      setText('');
      onFound(user.rbacUserId);
    },
  }));
  if (found.length) suggestions.unshift({ id: 'heading', content: t('existingUsers') });
  if (isNew) {
    suggestions.push({
      id: 'lookup',
      content: refusal ? (
        <span role="alert" className="flex min-w-0 items-center gap-2 text-destructive">
          <UserX aria-hidden className="size-4 shrink-0" />
          {refusal}
        </span>
      ) : (
        <output className="flex items-center gap-2">
          <Spinner className="size-4" />
          {t('addSearching')}
        </output>
      ),
    });
  }
  return (
    <section className="rounded-card border border-border bg-card px-4 py-3">
      <h2 className="mb-1.5 text-caption font-medium">{t('addUserLabel')}</h2>
      <div className="max-w-[640px]">
        <SuggestField
          value={text}
          placeholder={t('addUserPlaceholder')}
          suggestions={suggestions}
          open={open}
          onOpenChange={setOpen}
          onChange={next => {
            forget();
            setText(next);
          }}
        />
      </div>
      <p className="mt-1.5 text-caption text-muted-foreground">{t('addUserHint')}</p>
    </section>
  );
}
