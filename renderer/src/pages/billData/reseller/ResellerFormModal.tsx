import { useTranslation } from 'react-i18next';
import { changeStored } from '#page/api/changeStored.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type ResellerPeriod, ResellerService } from '#page/api/ResellerService.ts';
import { useReread } from '#page/api/useReread.ts';
import { cn } from '#page/components/classNames.ts';
import { DayPicker } from '#page/components/DayPicker.tsx';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { useToday } from '#page/components/useToday.ts';
import { firstPricedMonth } from './resellerMonths.ts';

interface ResellerFormModalProps {
  accountId: string;
  /** The period to edit; without one a new one is added. */
  reseller: ResellerPeriod | null;
  onClose: () => void;
}

const periodForm = ({ factor, desc = '', duration: { start, end } }: ResellerPeriod) => ({
  factor: String(factor),
  desc,
  start,
  end,
});

const periodFields = ({ factor, desc, start, end }: ReturnType<typeof periodForm>) => ({
  desc,
  duration: { start, end },
  factor: Number(factor),
});

export function ResellerFormModal({ accountId, reseller, onClose }: ResellerFormModalProps) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const day = useToday();
  const { draft, changes, change } = useDraft(
    reseller?.id,
    reseller ? periodForm(reseller) : { factor: '1', desc: '', start: day, end: day },
  );
  const { factor, desc, start, end } = draft;

  const { submit, submitting, error, setError } = useDialogAction({
    action: async () => {
      if (!reseller) return ResellerService.addReseller(accountId, { ...periodFields(draft), enabled: true });
      return changeStored(
        qk.reseller.list(accountId),
        async () =>
          (await ResellerService.listResellers(accountId)).data?.resellerList?.find(({ id }) => id === reseller.id),
        stored => ({ id: stored.id, ...periodFields({ ...periodForm(stored), ...changes }) }),
        request => ResellerService.updateReseller(accountId, request),
      );
    },
    saved: t('reseller.override.saveSuccess'),
    failed: t('management.saveFailed'),
    onSaved: () => reread(qk.reseller.list(accountId)),
    onClose,
  });
  // An empty field would read as 0.
  const isFactor = factor.trim() !== '' && Number.isFinite(Number(factor)) && Number(factor) >= 0;
  const confirm = () => {
    if (!isFactor) setError(t('reseller.override.factorInvalid'));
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
        {id => <NumberInput id={id} value={factor} onChange={text => change({ factor: text })} />}
      </Field>
      <Field label={t('reseller.override.remark')}>
        {id => <Input id={id} value={desc} onChange={event => change({ desc: event.target.value })} />}
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('management.startTime')}>
          <DayPicker ariaLabel={t('management.startTime')} value={start} onChange={next => change({ start: next })} />
        </Field>
        <Field label={t('management.endTime')}>
          <DayPicker ariaLabel={t('management.endTime')} value={end} onChange={next => change({ end: next })} />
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
