import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { today } from '#common/period.ts';
import { type Discount, DiscountService } from '#page/api/DiscountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { DayPicker } from '#page/components/DayPicker.tsx';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { Input } from '#page/components/Input.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Select } from '#page/components/Select.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';

interface DiscountFormModalProps {
  account: ProvAccount;
  /** The rule to change; without one a new one is made. */
  discount?: Discount | undefined;
  onClose: () => void;
}

export function DiscountFormModal({ account, discount: edited, onClose }: DiscountFormModalProps) {
  const { t, i18n } = useTranslation('bills');
  const [picked, setPicked] = useState('');
  const [factor, setFactor] = useState(() => String(edited?.detail.discount ?? 1));
  const [start, setStart] = useState(() => edited?.duration.start ?? today());
  const [end, setEnd] = useState(() => edited?.duration.end ?? today());

  const types = useAsyncData(() => DiscountService.listDiscountTypes(account.type), [account.type], {
    queryKey: qk.discount.types(account.type),
    enabled: !edited,
  });
  const isChinese = i18n.language.startsWith('zh');
  const options = (types.data?.data?.discountTypeList ?? []).map(({ type: value, desc, descCN }) => ({
    value,
    label: (isChinese ? descCN : desc) || value,
  }));
  const type = picked || (options[0]?.value ?? '');

  const { submit, submitting, error, setError } = useDialogAction({
    action: () => {
      const rule = { duration: { start, end }, detail: { discount: Number(factor) } };
      return edited
        ? DiscountService.updateDiscount(account.id, { id: edited.id, ...rule })
        : DiscountService.addDiscount(account.id, { type, enabled: true, ...rule });
    },
    saved: t('management.saveSuccess'),
    failed: t('management.saveFailed'),
    onClose,
  });
  const check = () => {
    if (!edited && !type) return setError(t('management.discountTypeRequired'));
    const value = Number(factor);
    if (!(value > 0 && value <= 1)) return setError(t('management.discountValueInvalid'));
    if (!start || !end) return setError(t('management.discountRangeRequired'));
    void submit();
  };
  return (
    <FormDialog
      title={t(edited ? 'management.editDiscount' : 'management.addDiscount')}
      description={t('management.discountFormHint')}
      error={error}
      submit={t(submitting ? 'management.saving' : 'management.confirm')}
      saving={submitting}
      onClose={onClose}
      onSubmit={check}
    >
      <Field label={t('management.discountType')}>
        {id =>
          edited ? (
            <div id={id} className="select-text">
              {edited.type}
            </div>
          ) : (
            <Select
              id={id}
              value={type}
              options={options}
              placeholder={t('management.discountType')}
              onChange={setPicked}
            />
          )
        }
      </Field>
      {types.cause !== null && <RefreshStatus refreshing={false} error={types.cause} onRetry={types.refresh} />}
      <Field label={`${t('management.discountValue')} (0~1)`}>
        {id => (
          <Input
            id={id}
            type="number"
            min={0.01}
            max={1}
            step={0.01}
            className="tnum"
            value={factor}
            onChange={event => setFactor(event.target.value)}
          />
        )}
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('management.startTime')}>
          <DayPicker value={start} onChange={setStart} ariaLabel={t('management.startTime')} />
        </Field>
        <Field label={t('management.endTime')}>
          <DayPicker value={end} onChange={setEnd} ariaLabel={t('management.endTime')} />
        </Field>
      </div>
    </FormDialog>
  );
}
