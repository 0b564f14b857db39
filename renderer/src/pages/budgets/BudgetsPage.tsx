/*
 * Reads the budgets and shows a loading state, a failure, an empty panel or the table. The empty
 * panel and the table's toolbar both offer the create button, which resets the shared form before
 * the dialog opens. The dialog is mounted beside whichever of these is shown, so a new read of the
 * list doesn't unmount it.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BudgetService } from '#page/api/BudgetService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { Button } from '#page/components/Button.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useBudgetForm } from './form/BudgetForm.tsx';
import { BudgetListTable } from './list/BudgetListTable.tsx';
import { CreateBudgetModal } from './list/CreateBudgetModal.tsx';

/** What may be spent, and how far each budget has come. */
export function BudgetsPage() {
  const { t } = useTranslation('budget');
  const title = t('nav:budgets');
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([t('nav:sectionCost'), title]);
  const { dispatch } = useBudgetForm();
  const [creating, setCreating] = useState(false);
  const list = useAsyncData(() => BudgetService.listBudgets(), [], { name: ['listBudgets'] });
  const budgets = list.data?.data?.budgets ?? [];

  const create = (variant: 'default' | 'outline') => (
    <Button
      variant={variant}
      size={variant === 'default' ? 'sm' : 'default'}
      onClick={() => {
        // The edit page copies the budget it opens into this same form, so without the reset a new
        // budget could start with that one's values.
        dispatch({ type: 'resetForm' });
        setCreating(true);
      }}
    >
      <Plus aria-hidden />
      {t('budget.createBudget')}
    </Button>
  );
  function body() {
    if (list.loading) return <LoadingState variant="table" label={t('common:state.loading')} />;
    // Must come before the check for an empty list: after a failed first read budgets is empty
    // too, and the page would claim that there are none. With an earlier list at hand the table
    // stays and is given the error.
    if (list.cause && !list.data) return <QueryErrorState error={list.cause} onRetry={list.refresh} />;
    if (!budgets.length) {
      return (
        <StatePanel
          title={t('budget.emptyState.title')}
          description={t('budget.emptyState.description')}
          action={create('outline')}
        />
      );
    }
    return (
      <BudgetListTable
        budgets={budgets}
        error={list.error}
        refreshing={list.refreshing}
        onRefresh={list.refresh}
        toolbarExtra={create('default')}
      />
    );
  }
  return (
    <>
      {body()}
      {creating && <CreateBudgetModal onClose={() => setCreating(false)} />}
    </>
  );
}
