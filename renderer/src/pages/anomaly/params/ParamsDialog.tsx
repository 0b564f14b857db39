import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { Button } from '#page/components/Button.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { reportBadNumber } from '#page/components/reportBadNumber.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';

interface ParamsDialogProps<Draft extends object> {
  chargeType: ChargeType;
  /** What the parameters apply to. */
  subject: string;
  open: boolean;
  onClose: () => void;
  onRefresh: () => Promise<unknown>;
  /** The stored values. */
  initial: Draft;
  /** Whether there is something to save; always without it. */
  isDirty?: (draft: Draft) => boolean;
  /** Takes what the user has changed. */
  write: (changes: Partial<Draft>, applyToAll: boolean) => Promise<unknown>;
  children: (draft: Draft, onChange: (part: Partial<Draft>) => void) => ReactNode;
}

/** The frame of every parameter editor. */
export function ParamsDialog<Draft extends object>({
  chargeType,
  subject,
  open,
  onClose,
  ...form
}: ParamsDialogProps<Draft>) {
  const { t } = useTranslation('bills');
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            {t(chargeType === 'onDemand' ? 'anomaly.editParamsOnDemand' : 'anomaly.editParamsSubscription')}
          </DialogTitle>
          <DialogDescription title={subject} className="truncate">
            {subject}
          </DialogDescription>
        </DialogHeader>
        <ParamsForm onClose={onClose} {...form} />
      </DialogContent>
    </Dialog>
  );
}

function ParamsForm<Draft extends object>({
  onClose,
  onRefresh,
  initial,
  isDirty = () => true,
  write,
  children,
}: Omit<ParamsDialogProps<Draft>, 'chargeType' | 'subject' | 'open'>) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const { draft, changes, change } = useDraft(null, initial);
  const [applyToAll, setApplyToAll] = useState(false);
  const { save, saving } = useSave(async () => requireQuerySuccess(await write(changes, applyToAll)), {
    saved: t('anomaly.saveParamsSuccess'),
    failed: t('anomaly.saveParamsFailed'),
  });
  const confirm = async () => {
    if (!(await save())) return;
    onClose();
    try {
      await onRefresh();
    } catch (error) {
      toast.error(errorMessage(error) || t('groupTable.refreshFailed'));
    }
  };
  return (
    <>
      <DialogBody saving={saving} className="flex flex-col gap-5">
        {children(draft, change)}
      </DialogBody>
      <DialogFooter>
        <label className="flex items-center gap-2">
          <Switch size="sm" checked={applyToAll} disabled={saving} onCheckedChange={setApplyToAll} />
          {t('anomaly.applyToAll')}
        </label>
        <span className="flex gap-2">
          <Button variant="secondary" disabled={saving} onClick={onClose}>
            {t('anomaly.cancel')}
          </Button>
          <WorkButton
            working={saving}
            disabled={saving || !(applyToAll || isDirty(draft))}
            onClick={event => {
              const dialog = event.currentTarget.closest('[role=dialog]');
              if (!(dialog && reportBadNumber(dialog))) void confirm();
            }}
          >
            {t('anomaly.confirm')}
          </WorkButton>
        </span>
      </DialogFooter>
    </>
  );
}
