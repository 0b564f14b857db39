import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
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
import { Switch } from '#page/components/Switch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { useToast } from '#page/components/useToast.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';

interface ParamsDialogProps<Draft> {
  chargeType: ChargeType;
  /** What the parameters apply to. */
  subject: string;
  open: boolean;
  onClose: () => void;
  onSaved: () => Promise<unknown>;
  /** The stored values. Others than before start the fields anew. */
  initial: Draft;
  /** Whether there is something to save; always without it. */
  isDirty?: (draft: Draft) => boolean;
  write: (draft: Draft, applyToAll: boolean) => Promise<unknown>;
  children: (draft: Draft, onChange: (draft: Draft) => void) => ReactNode;
}

/** The frame of every parameter editor. */
export function ParamsDialog<Draft>({ chargeType, subject, open, onClose, ...form }: ParamsDialogProps<Draft>) {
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
        <ParamsForm key={JSON.stringify(form.initial)} onClose={onClose} {...form} />
      </DialogContent>
    </Dialog>
  );
}

function ParamsForm<Draft>({
  onClose,
  onSaved,
  initial,
  isDirty = () => true,
  write,
  children,
}: Omit<ParamsDialogProps<Draft>, 'chargeType' | 'subject' | 'open'>) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const [draft, setDraft] = useState(initial);
  const [applyToAll, setApplyToAll] = useState(false);
  const { save, saving } = useSave(async () => requireQuerySuccess(await write(draft, applyToAll)), {
    saved: t('anomaly.saveParamsSuccess'),
    failed: t('anomaly.saveParamsFailed'),
  });
  const confirm = async () => {
    if (!(await save())) return;
    onClose();
    try {
      await onSaved();
    } catch (error) {
      toast.error(errorMessage(error) || t('groupTable.refreshFailed'));
    }
  };
  return (
    <>
      <DialogBody className="flex flex-col gap-5">{children(draft, setDraft)}</DialogBody>
      <DialogFooter>
        <label className="flex items-center gap-2">
          <Switch size="sm" checked={applyToAll} onCheckedChange={setApplyToAll} />
          {t('anomaly.applyToAll')}
        </label>
        <span className="flex gap-2">
          <Button variant="secondary" disabled={saving} onClick={onClose}>
            {t('anomaly.cancel')}
          </Button>
          <Button disabled={saving || !(applyToAll || isDirty(draft))} onClick={() => void confirm()}>
            {t('anomaly.confirm')}
          </Button>
        </span>
      </DialogFooter>
    </>
  );
}
