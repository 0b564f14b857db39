import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { GrantRequest } from '#page/api/SharingService.ts';
import { Button } from '#page/components/Button.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { useWhenShown } from '#page/components/useWhenShown.ts';
import { useSave } from '#page/components/useSave.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { refusalText } from '../parts/refusalText.ts';
import { GrantedAccount } from './GrantedAccount.tsx';
import { draftOf, type GrantDraft, grantOf, type StoredGrant } from './grantDraft.ts';
import { changeGrant, type GrantRecipient, saveGrant } from './saveGrant.ts';
import { UnitFields } from './UnitFields.tsx';

interface GrantDialogProps {
  recipient: GrantRecipient;
  /** The grant to change, in place of a new one. */
  editing?: StoredGrant | undefined;
  /** The recipient's lists are out of date. */
  onGranted: () => void;
  onClose: () => void;
}

/** Shares an account or cost centres with a recipient or a team. */
export function GrantDialog({ recipient, editing, onGranted, onClose }: GrantDialogProps) {
  const { t } = useTranslation('sharing');
  const [draft, setDraft] = useState(() => draftOf(editing));
  const whenShown = useWhenShown();
  const write = async (grant: GrantRequest) =>
    editing ? changeGrant(recipient, editing, grant) : saveGrant(recipient, grant);
  const { save, saving } = useSave(write, {
    saved: editing ? t('grant.updated') : t('grant.done', { name: recipient.label }),
    failed: error => refusalText(error, t),
  });
  const grant = grantOf(draft);
  const submit = async () => {
    if (!grant || !(await save(grant))) return;
    onGranted();
    whenShown(onClose);
  };

  const fields = {
    draft,
    fixed: editing !== undefined,
    onChange: (change: Partial<GrantDraft>) => setDraft(last => ({ ...last, ...change })),
  };
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t(editing ? 'grant.editTitle' : 'grant.title', { name: recipient.label })}</DialogTitle>
        </DialogHeader>
        <DialogBody saving={saving} className="flex flex-col gap-3">
          {!editing && (
            <SegmentedSwitch
              className="shrink-0 self-start"
              ariaLabel={t('accessType')}
              value={draft.targetType}
              options={[
                { value: 'account', label: t('grant.account') },
                { value: 'unit', label: t('grant.unit') },
              ]}
              onChange={targetType => fields.onChange({ targetType })}
            />
          )}
          {draft.targetType === 'account' ? <GrantedAccount {...fields} /> : <UnitFields {...fields} />}
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={onClose}>
            {t('share.close')}
          </Button>
          <WorkButton working={saving} disabled={saving || !grant} onClick={() => void submit()}>
            {t(editing ? 'grant.save' : 'grant.submit')}
          </WorkButton>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
