/*
 * Switches one dialog between the list of an account's shares and the form for adding or changing
 * one. The list passes a share up to edit it, and the form returns to the list when done. Each
 * switch between the two mounts the other anew, so a draft does not survive going back.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ShareForm } from './ShareForm.tsx';
import { ShareList } from './ShareList.tsx';
import type { AccountShare } from './useAccountShares.ts';

interface ShareAccountDialogProps {
  account: Pick<ProvAccount, 'id' | 'name'>;
  onClose: () => void;
}

/** Shares one of the user's own accounts, and shows who has it. Needs the tabs of a pane. */
export function ShareAccountDialog({ account: { id, name }, onClose }: ShareAccountDialogProps) {
  const { t } = useTranslation('sharing');
  // A share stands for editing itself, so the mode and what is edited can't disagree.
  const [view, setView] = useState<'list' | 'add' | AccountShare>('list');
  const editing = typeof view === 'object' ? view : undefined;
  // Open for as long as it is rendered; the owner must drop it on onClose.
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>
            {editing ? t('grant.editTitle', { name: editing.recipient.label }) : t('share.title', { name: name || id })}
          </DialogTitle>
        </DialogHeader>
        {view === 'list' ? (
          <ShareList accountId={id} onAdd={() => setView('add')} onEdit={setView} onClose={onClose} />
        ) : (
          <ShareForm accountId={id} editing={editing} onBack={() => setView('list')} />
        )}
      </DialogContent>
    </Dialog>
  );
}
