import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { pathTo } from '#common/pathTo.ts';
import { BudgetService } from '#page/api/BudgetService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Field } from '#page/components/Field.tsx';
import { Input } from '#page/components/Input.tsx';
import { useSave } from '#page/components/useSave.ts';
import { FormDialog } from '#page/components/FormDialog.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { isTargetComplete, useBudgetForm } from '../form/BudgetForm.tsx';
import { MoneyInput } from '../MoneyInput.tsx';
import { buildPeriod } from '../periods/buildPeriod.ts';
import { StandardBudget } from '../target/StandardBudget.tsx';
import { useUserCurrency } from '../useUserCurrency.ts';

/** Makes a budget with a first period, this month's. It starts from what the form holds: an empty one. */
export function CreateBudgetModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('budget');
  const navigate = useNavigate();
  const currency = useUserCurrency();
  const month = useCurrentMonth();
  const { budgetData, error: problem, dispatch } = useBudgetForm();
  const [amount, setAmount] = useState('');

  const { save, saving } = useSave(
    async () => {
      const budgetPeriods = [buildPeriod({ month, amount: Number(amount), currency })];
      const { data } = await BudgetService.createBudget({ ...budgetData, budgetPeriods });
      const id = data?.budget?.id;
      onClose();
      if (id) void navigate(pathTo`/budgets/${id}?tab=periods`);
    },
    {
      saved: t('budget.createSuccess'),
      failed(error) {
        const message = errorMessage(error) || t('budget.createFailed');
        dispatch({ type: 'setError', payload: message });
        return message;
      },
    },
  );
  const complete = budgetData.name.trim() !== '' && Number(amount) > 0 && isTargetComplete(budgetData);
  return (
    <FormDialog
      wide
      title={t('budget.create')}
      error={problem}
      submit={t(saving ? 'budget.creating' : 'budget.create')}
      saving={saving}
      disabled={!complete}
      onClose={onClose}
      onSubmit={() => {
        dispatch({ type: 'setError', payload: '' });
        void save();
      }}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label={t('budget.name')} required>
          {id => (
            <Input
              id={id}
              value={budgetData.name}
              placeholder={t('budget.namePlaceholder')}
              onChange={event => dispatch({ type: 'setName', payload: event.target.value })}
            />
          )}
        </Field>
        <Field label={t('budget.initialAmount')} required hint={t('budget.initialAmountHint')}>
          {id => <MoneyInput id={id} currency={currency} value={amount} onChange={setAmount} />}
        </Field>
      </div>
      <div className="border-t border-rule pt-4">
        <h3 className="mb-3 text-title font-semibold">{t('budget.configuration')}</h3>
        <StandardBudget />
      </div>
    </FormDialog>
  );
}
