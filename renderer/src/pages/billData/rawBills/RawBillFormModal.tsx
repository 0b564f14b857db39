import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { MonthPicker } from '#page/components/MonthPicker.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

interface RawBillFormModalProps {
  accountId: string;
  /** What the months have now. */
  bills: readonly ABill[];
  /** The one to change; without one a month is added. */
  bill: ABill | undefined;
  onClose: () => void;
  onSaved: () => unknown;
}

/** What an account costs in one month. */
export function RawBillFormModal({ accountId, bills, bill, onClose, onSaved }: RawBillFormModalProps) {
  const { t } = useTranslation('bills');
  const thisMonth = useCurrentMonth();
  const [month, setMonth] = useState(bill?.timestamp.slice(0, 7) ?? thisMonth);
  const [typed, setTyped] = useState<string>();
  const stored = bills.find(({ timestamp }) => timestamp.startsWith(month))?.payment?.curr?.total;
  const amount = typed ?? String(stored ?? 0);
  const { submit, submitting, error, setError } = useDialogAction({
    action: () => BillsService.updateRawBill(accountId, { accountId, billList: [{ month, amount: Number(amount) }] }),
    saved: t('management.rawBill.saveSuccess'),
    failed: t('management.rawBill.saveFailed'),
    onSaved,
    onClose,
  });
  const save = () => {
    if (Number.isFinite(Number(amount)) && Number(amount) >= 0) void submit();
    else setError(t('management.rawBill.amountInvalid'));
  };
  return (
    <FormDialog
      title={t(bill ? 'management.rawBill.editTitle' : 'management.rawBill.addTitle')}
      description={t('management.rawBill.formDesc')}
      error={error}
      submit={t(submitting ? 'management.rawBill.saving' : 'management.rawBill.save')}
      saving={submitting}
      onClose={onClose}
      onSubmit={save}
    >
      <Field label={t('management.rawBill.month')}>
        <MonthPicker
          ariaLabel={t('management.rawBill.month')}
          value={month}
          onChange={setMonth}
          disabled={bill !== undefined}
        />
      </Field>
      <Field label={t('management.rawBill.amount')}>
        {id => <NumberInput id={id} placeholder="0.00" value={amount} onChange={setTyped} />}
      </Field>
    </FormDialog>
  );
}
