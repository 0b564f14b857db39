import { useQueryClient } from '@tanstack/react-query';
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { AccountService } from '#page/api/AccountService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { qk } from '#page/api/queryKeys.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { useSave } from '#page/components/useSave.ts';
import { providerName } from '#page/config/providers.ts';
import { Section } from '../parts/Section.tsx';

interface DeleteAccountSectionProps {
  account: ProvAccount;
  onDeleted: () => void;
}

export function DeleteAccountSection({ account, onDeleted }: DeleteAccountSectionProps) {
  const { t } = useTranslation('account');
  const queryClient = useQueryClient();
  const [open, setOpen] = useState(false);
  const [error, setError] = useState('');
  const { id, name, type } = account;

  const { save: remove, saving: deleting } = useSave(() => AccountService.deleteProvAccount(id), {
    saved: t('deleteSection.deleted', { name }),
    failed(reason) {
      const message = errorMessage(reason) || t('deleteSection.deleteFailed');
      setError(message);
      return message;
    },
  });
  const deleteAccount = async () => {
    if (!(await remove())) return;
    queryClient.removeQueries({ queryKey: qk.accounts.detail(id) });
    onDeleted();
  };
  const identity = (
    <>
      {`${providerName(type)} · `}
      <span className="font-mono text-caption">{id}</span>
    </>
  );
  const failure = error && <FailureText>{error}</FailureText>;
  return (
    <Section title={t('deleteSection.title')} icon={Trash2}>
      <div className="flex flex-wrap items-center justify-between gap-3 rounded-card border border-destructive/25 bg-destructive/8 px-4 py-3">
        <div className="min-w-0">
          <div className="font-medium wrap-anywhere">{t('deleteSection.confirmPrompt', { name })}</div>
          <div className="text-muted-foreground wrap-anywhere">{identity}</div>
        </div>
        <Button
          variant="destructive"
          onClick={() => {
            setError('');
            setOpen(true);
          }}
        >
          {t('deleteSection.deleteButton')}
        </Button>
      </div>
      {failure}

      <Dialog open={open} onOpenChange={next => !deleting && setOpen(next)}>
        <DialogContent showCloseButton={false}>
          <DialogHeader>
            <DialogTitle>{t('deleteSection.modalTitle')}</DialogTitle>
            <DialogDescription>{t('deleteSection.modalBody')}</DialogDescription>
          </DialogHeader>
          <DialogBody className="flex flex-col gap-3">
            <div className="rounded-card border border-border px-3 py-2.5">
              <div className="font-medium wrap-anywhere">{name}</div>
              <div className="text-muted-foreground wrap-anywhere">{identity}</div>
            </div>
            <p className="text-muted-foreground">{t('common:deletionDependencies.account')}</p>
            {failure}
          </DialogBody>
          <DialogFooter className="justify-end">
            <Button variant="outline" disabled={deleting} onClick={() => setOpen(false)}>
              {t('common:action.cancel')}
            </Button>
            <Button variant="destructive" disabled={deleting} onClick={() => void deleteAccount()}>
              {t(deleting ? 'deleteSection.deleting' : 'deleteSection.confirmDelete')}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </Section>
  );
}
