import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { MonthPicker } from '#page/components/MonthPicker.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { type CdnPriceRow, type CdnVariant, monthToStored, type SaveCdnRow, storedToMonth } from './cdnPrices.ts';

interface CdnPriceFormModalProps {
  variant: CdnVariant;
  /** The price to edit; without one a new one is added. */
  edited: CdnPriceRow | undefined;
  saveRow: SaveCdnRow;
  onSaved: () => unknown;
  onClose: () => void;
}

/** A price holds for all months until somebody narrows it. */
const ALWAYS = { start: '2000-01', end: '2099-01' };

const textOf = (value: number | undefined) => (value === undefined ? '' : String(value));

export function CdnPriceFormModal({ variant, edited, saveRow, onSaved, onClose }: CdnPriceFormModalProps) {
  const { t } = useTranslation('bills');
  const [price, setPrice] = useState(textOf(edited?.price));
  const [baseUsage, setBaseUsage] = useState(textOf(edited?.cdnBaseUsageGB));
  const [baseAmount, setBaseAmount] = useState(textOf(edited?.cdnBaseAmount));
  const [start, setStart] = useState(storedToMonth(edited?.start) || ALWAYS.start);
  const [end, setEnd] = useState(storedToMonth(edited?.end) || ALWAYS.end);

  const { submit, submitting, error, setError } = useDialogAction({
    action: () => {
      const row: CdnPriceRow = {
        start: monthToStored(start),
        end: monthToStored(end),
        price: Number(price),
        ...(variant.hasBasePlan && {
          cdnBaseUsageGB: Number(baseUsage) || 0,
          cdnBaseAmount: Number(baseAmount) || 0,
        }),
      };
      return saveRow(edited, row);
    },
    saved: t('management.cdn.saveSuccess'),
    failed: t('management.cdn.saveFailed'),
    onSaved,
    onClose,
  });
  const save = () => {
    if (Number.isFinite(Number(price)) && Number(price) > 0) void submit();
    else setError(t('management.cdn.priceInvalid'));
  };
  return (
    <FormDialog
      title={t(edited ? 'management.cdn.editTitle' : 'management.cdn.addTitle')}
      description={t('management.cdn.formDesc')}
      error={error}
      submit={t(submitting ? 'management.cdn.saving' : 'management.cdn.save')}
      saving={submitting}
      onClose={onClose}
      onSubmit={save}
    >
      <Field label={t(variant.currency === 'CNY' ? 'management.cdn.priceCNY' : 'management.cdn.priceUSD')}>
        {id => <NumberInput id={id} placeholder="0.00" value={price} onChange={setPrice} />}
      </Field>
      {variant.hasBasePlan && (
        <div className="grid grid-cols-2 gap-3">
          <Field label={t('management.cdn.baseUsage')}>
            {id => <NumberInput id={id} placeholder="0" value={baseUsage} onChange={setBaseUsage} />}
          </Field>
          <Field label={t('management.cdn.baseAmount')}>
            {id => <NumberInput id={id} placeholder="0" value={baseAmount} onChange={setBaseAmount} />}
          </Field>
        </div>
      )}
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('management.cdn.startMonth')}>
          <MonthPicker ariaLabel={t('management.cdn.startMonth')} value={start} onChange={setStart} />
        </Field>
        <Field label={t('management.cdn.endMonth')}>
          <MonthPicker ariaLabel={t('management.cdn.endMonth')} value={end} onChange={setEnd} />
        </Field>
      </div>
    </FormDialog>
  );
}
