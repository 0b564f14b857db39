import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { today } from '#common/period.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type ResellerPeriod, ResellerService } from '#page/api/ResellerService.ts';
import { useReread } from '#page/api/useReread.ts';
import { cn } from '#page/components/classNames.ts';
import { DayPicker } from '#page/components/DayPicker.tsx';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { firstPricedMonth } from './resellerMonths.ts';

interface ResellerFormModalProps {
  accountId: string;
  /** The period to edit; without one a new one is added. */
  reseller: ResellerPeriod | null;
  onClose: () => void;
}

export function ResellerFormModal({ accountId, reseller, onClose }: ResellerFormModalProps) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const [factor, setFactor] = useState(String(reseller?.factor ?? 1));
  const [desc, setDesc] = useState(reseller?.desc ?? '');
  const [start, setStart] = useState(reseller?.duration.start ?? today());
  const [end, setEnd] = useState(reseller?.duration.end ?? today());

  const { submit, submitting, error, setError } = useDialogAction({
    action: () => {
      const fields = { desc, duration: { start, end }, factor: Number(factor) };
      return reseller
        ? ResellerService.updateReseller(accountId, { id: reseller.id, ...fields })
        : ResellerService.addReseller(accountId, { ...fields, enabled: true });
    },
    saved: t('reseller.override.saveSuccess'),
    failed: t('management.saveFailed'),
    onSaved: () => reread(qk.reseller.list(accountId)),
    onClose,
  });
  const confirm = () => {
    // An empty field would read as 0.
    const isValid = factor.trim() !== '' && Number.isFinite(Number(factor)) && Number(factor) >= 0;
    if (!isValid) setError(t('reseller.override.factorInvalid'));
    else if (!start || !end) setError(t('management.discountRangeRequired'));
    else void submit();
  };
  return (
    <FormDialog
      title={t(reseller ? 'reseller.override.editTitle' : 'reseller.override.addTitle')}
      description={t('reseller.override.addDesc')}
      error={error}
      submit={t(submitting ? 'management.saving' : 'management.confirm')}
      saving={submitting}
      onClose={onClose}
      onSubmit={confirm}
    >
      <Field label={t('reseller.override.factor')}>
        {id => (
          <Input
            id={id}
            type="number"
            min={0}
            step={0.01}
            className="tnum"
            value={factor}
            onChange={event => setFactor(event.target.value)}
          />
        )}
      </Field>
      <Field label={t('reseller.override.remark')}>
        {id => <Input id={id} value={desc} onChange={event => setDesc(event.target.value)} />}
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('management.startTime')}>
          <DayPicker ariaLabel={t('management.startTime')} value={start} onChange={setStart} />
        </Field>
        <Field label={t('management.endTime')}>
          <DayPicker ariaLabel={t('management.endTime')} value={end} onChange={setEnd} />
        </Field>
      </div>
      {start && end && start <= end && <PricedFrom month={firstPricedMonth(start, end)} />}
    </FormDialog>
  );
}

function PricedFrom({ month }: { month: string | undefined }) {
  const { t } = useTranslation('bills');
  return (
    <p className={cn('text-caption', month ? 'text-muted-foreground' : 'text-warning-ink')}>
      {month ? t('reseller.periods.effectiveFrom', { month }) : t('reseller.periods.noEffect')}
    </p>
  );
}
