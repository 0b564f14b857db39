/*
 * Collects a recipient and a scope and saves them as a grant, new or changed. The picker supplies
 * the recipient and the scope fields the part of the account; submit turns both into one change,
 * which adds an unknown address as a user first. After a success it goes back to the list, after a
 * failure the input stays for another try.
 */
import { ArrowLeft, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SharingService } from '#page/api/SharingService.ts';
import { Button } from '#page/components/Button.tsx';
import { DialogBody, DialogFooter } from '#page/components/Dialog.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { type AccountScope, isScopeChosen, readAttrs, scopeAttributes } from '../grants/grantDraft.ts';
import { changeGrant, type GrantRecipient, saveGrant } from '../grants/saveGrant.ts';
import { GrantScopeFields } from '../grants/GrantScopeFields.tsx';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { RecipientName, type ShareRecipient } from './RecipientName.tsx';
import { RecipientPicker } from './RecipientPicker.tsx';
import type { AccountShare } from './useAccountShares.ts';

interface ShareFormProps {
  accountId: string;
  /** The share to change, in place of a new one. */
  editing: AccountShare | undefined;
  onBack: () => void;
}

/** With whom the account is shared, and how much of it. */
export function ShareForm({ accountId, editing, onBack }: ShareFormProps) {
  const { t } = useTranslation('sharing');
  const [text, setText] = useState('');
  // The prop is read on mount only, here and for the scope; a different share to edit needs a new
  // mount.
  const [recipient, setRecipient] = useState<ShareRecipient | undefined>(editing?.recipient);
  const target = { targetType: 'account', targetId: accountId } as const;
  // For a new share readAttrs gets undefined; for an edited one, the target is put together with
  // the stored attributes, as a share in the list doesn't carry its target.
  const [scope, setScope] = useState<AccountScope>(() => readAttrs(editing && { ...target, ...editing }));
  const whenShown = useWhenShown();
  const { change, saving } = useSharingChange();

  // The grant needs both ids from the answer, so an answer without a user counts as a failure and
  // stops the share.
  const addRecipient = async (userEmail: string): Promise<GrantRecipient> => {
    const { data } = await SharingService.addRbacUser(userEmail);
    if (!data?.rbacUser) throw new Error(t('share.errNoUser'));
    const { rbacUserId, userId } = data.rbacUser;
    return { kind: 'user', rbacUserId, userId, label: userEmail };
  };
  const submit = async () => {
    if (!recipient) return;
    const grant = { ...target, attributes: scopeAttributes(scope) };
    const done = editing ? t('grant.updated') : t('share.done', { email: recipient.label });
    const saved = await change(done, async () => {
      // Runs inside change, so a failure of either request is handled the same way. The new user
      // isn't put into state: if the share fails after the user was added, the next press adds the
      // address again.
      const holder = recipient.kind === 'newEmail' ? await addRecipient(recipient.label) : recipient;
      return editing ? changeGrant(holder, { ...target, ...editing }, grant) : saveGrant(holder, grant);
    });
    if (saved) whenShown(onBack);
  };
  // An existing share keeps its holder, so the remove button is missing while editing. Saving is
  // blocked until a recipient is there and a chosen part names something, as a part with nothing
  // named would mean the whole account.
  return (
    <>
      <DialogBody saving={saving} className="flex flex-col gap-3">
        <h3 className="text-caption text-muted-foreground">{t('share.recipient')}</h3>
        {recipient ? (
          <div className="flex min-h-11 items-center gap-2 rounded-control bg-secondary px-2.5">
            <RecipientName recipient={recipient} />
            {!editing && (
              <IconButton label={t('common:select.remove')} disabled={saving} onClick={() => setRecipient(undefined)}>
                <X aria-hidden />
              </IconButton>
            )}
          </div>
        ) : (
          <RecipientPicker text={text} onTextChange={setText} onPick={setRecipient} />
        )}
        {!editing && <p className="text-caption text-muted-foreground">{t('share.emailHint')}</p>}
        <GrantScopeFields accountId={accountId} scope={scope} onChange={setScope} />
      </DialogBody>
      <DialogFooter>
        <Button variant="outline" onClick={onBack}>
          <ArrowLeft aria-hidden />
          {t('back')}
        </Button>
        <WorkButton
          working={saving}
          disabled={saving || !recipient || !isScopeChosen(scope)}
          onClick={() => void submit()}
        >
          {t(editing ? 'grant.save' : 'share.submit')}
        </WorkButton>
      </DialogFooter>
    </>
  );
}
