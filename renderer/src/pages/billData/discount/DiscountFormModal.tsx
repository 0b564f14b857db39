import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { changeStored } from '#page/api/changeStored.ts';
import { type Discount, DiscountService } from '#page/api/DiscountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { DayPicker } from '#page/components/DayPicker.tsx';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { PickerField } from '#page/components/PickerField.tsx';
import { Select } from '#page/components/Select.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { useToday } from '#page/components/useToday.ts';

interface DiscountFormModalProps {
  account: ProvAccount;
  /** The rule to change; without one a new one is made. */
  discount?: Discount | undefined;
  onClose: () => void;
}

const discountForm = ({ detail, duration: { start, end } }: Discount) => ({
  factor: String(detail.discount),
  start,
  end,
});

const discountRule = ({ factor, start, end }: ReturnType<typeof discountForm>) => ({
  duration: { start, end },
  detail: { discount: Number(factor) },
});

export function DiscountFormModal({ account, discount: edited, onClose }: DiscountFormModalProps) {
  const { t, i18n } = useTranslation('bills');
  const day = useToday();
  const { draft, changes, change } = useDraft(edited?.id, {
    type: '',
    ...(edited ? discountForm(edited) : { factor: '1', start: day, end: day }),
  });
  const { factor, start, end } = draft;

  const types = useAsyncData(() => DiscountService.listDiscountTypes(account.type), [account.type], {
    name: qk.discount.types(),
    enabled: !edited,
  });
  const isChinese = i18n.language.startsWith('zh');
  const options = (types.data?.data?.discountTypeList ?? []).map(({ type: value, desc, descCN }) => ({
    value,
    label: (isChinese ? descCN : desc) || value,
  }));
  const type = draft.type || (options[0]?.value ?? '');

  const { submit, submitting, error, setError } = useDialogAction({
    action: async () => {
      if (!edited) return DiscountService.addDiscount(account.id, { type, enabled: true, ...discountRule(draft) });
      return changeStored(
        qk.discount.list(account.id),
        async () =>
          (await DiscountService.listDiscount(account.id)).data?.discountList?.find(({ id }) => id === edited.id),
        stored => ({ id: stored.id, ...discountRule({ ...discountForm(stored), ...changes }) }),
        request => DiscountService.updateDiscount(account.id, request),
      );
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
      <PickerField label={t('management.discountType')} reads={[types]}>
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
              onChange={next => change({ type: next })}
            />
          )
        }
      </PickerField>
      <Field label={`${t('management.discountValue')} (0~1)`}>
        {id => <NumberInput id={id} value={factor} onChange={text => change({ factor: text })} />}
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label={t('management.startTime')}>
          <DayPicker value={start} onChange={next => change({ start: next })} ariaLabel={t('management.startTime')} />
        </Field>
        <Field label={t('management.endTime')}>
          <DayPicker value={end} onChange={next => change({ end: next })} ariaLabel={t('management.endTime')} />
        </Field>
      </div>
    </FormDialog>
  );
}
