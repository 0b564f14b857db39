import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { monthBefore } from '#common/period.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { monthlyTotals } from '#page/api/monthlyTotals.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useABillData } from '#page/api/useABillData.ts';
import { longMonth } from '#page/components/longDates.ts';
import { Field } from '#page/components/Field.tsx';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { MonthPicker } from '#page/components/MonthPicker.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { PickerField } from '#page/components/PickerField.tsx';
import { useDialogAction } from '#page/components/useDialogAction.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';

interface RawBillFormModalProps {
  accountId: string;
  /** In which the account's amounts are. */
  currency: string;
  /** What the months have now, from `since` up to the current one. */
  bills: readonly ABill[];
  since: string;
  /** The month to change; without one a month is added. */
  month: string | null;
  onClose: () => void;
  onSaved: () => unknown;
}

const monthOf = ({ timestamp }: ABill) => timestamp.slice(0, 7);
const amountOf = (bill: ABill | undefined) => bill?.payment?.curr?.total ?? 0;

async function storedBill(accountId: string, month: string): Promise<ABill | undefined> {
  const answer = requireQuerySuccess(await BillsService.listABills(accountId, monthlyTotals(month, month)));
  return answer.data?.dataPlane?.bills?.find(bill => monthOf(bill) === month);
}

/** What an account costs in one month. */
export function RawBillFormModal(props: RawBillFormModalProps) {
  const { accountId, currency, bills, since, month: edited, onClose, onSaved } = props;
  const { t, i18n } = useTranslation('bills');
  const thisMonth = useCurrentMonth();
  const [month, setMonth] = useState(edited ?? thisMonth);
  const isListed = month >= since && month <= thisMonth;
  const other = useABillData(accountId, monthlyTotals(month, month), undefined, !isListed);
  const known = isListed ? bills : other.data;
  const bill = known?.find(each => monthOf(each) === month && (edited || amountOf(each)));
  /** Stays when another month is chosen, also if it is what the first one has. */
  const [typed, setTyped] = useState<string>();
  const amount = typed ?? String(amountOf(bill));
  const [seen, setSeen] = useKeyedState(`${month} ${Boolean(known)}`, [amountOf(bill)]);
  const hasBill = (stored: ABill | undefined) =>
    t('management.rawBill.hasBill', { amount: formatCurrency(amountOf(stored), stored?.currency || currency) });
  // The form begins with the running month, while most invoices are for the one that is over.
  const before = monthBefore(month);
  const hadBills = bills.some(each => monthOf(each) < before);
  const isSkipped = !edited && isListed && hadBills && !bills.some(each => monthOf(each) === before);
  const labelOf = (each: string) => longMonth(each, i18n.language);
  const hint = () => {
    if (bill && !edited) return hasBill(bill);
    // In January the last December is one year further back than the one on offer.
    if (month > thisMonth) return t('management.rawBill.isToCome', { month: labelOf(month) });
    return isSkipped && t('management.rawBill.lacksBill', { month: labelOf(before) });
  };
  const { submit, submitting, error, setError } = useDialogAction({
    action: async () => {
      // What a colleague has entered since is replaced only by who knows of it.
      const stored = await storedBill(accountId, month);
      const ours = [...seen, Number(amount)];
      if ([0, ...ours].every(each => Math.abs(each - amountOf(stored)) >= EPSILON)) {
        setSeen([amountOf(stored)]);
        throw new Error(hasBill(stored));
      }
      // The answer may be lost, and another amount be typed then.
      setSeen(ours);
      return BillsService.updateRawBill(accountId, { accountId, billList: [{ month, amount: Number(amount) }] });
    },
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
      disabled={!known}
      title={t(bill ? 'management.rawBill.editTitle' : 'management.rawBill.addTitle')}
      description={t('management.rawBill.formDesc')}
      error={error}
      submit={t(submitting ? 'management.rawBill.saving' : 'management.rawBill.save')}
      saving={submitting}
      onClose={onClose}
      onSubmit={save}
    >
      <PickerField label={t('management.rawBill.month')} reads={[other]}>
        <MonthPicker
          ariaLabel={t('management.rawBill.month')}
          value={month}
          onChange={next => {
            setMonth(next);
            // What was wrong was that of the other month.
            setError('');
          }}
          disabled={edited !== null}
        />
      </PickerField>
      <Field label={t('management.rawBill.amount')} aside={currency} hint={hint()}>
        {id => <NumberInput id={id} placeholder="0.00" value={amount} onChange={setTyped} />}
      </Field>
    </FormDialog>
  );
}
