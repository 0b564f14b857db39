import { createContext, type Dispatch, type ReactNode, use, useMemo, useReducer } from 'react';
import { Outlet } from 'react-router';
import type { Budget, BudgetTarget, BudgetTargetType } from '#page/api/BudgetService.ts';

export interface BudgetFormState {
  /** The budget that is being made or changed. */
  budgetData: Budget;
  /** Why it could not be made. */
  error: string;
}

export function initialBudgetForm(): BudgetFormState {
  return {
    budgetData: {
      id: '',
      userId: '',
      name: '',
      type: 'standard',
      targetId: '',
      targetType: 'account',
      rbacAccessId: '',
      attributes: {},
      budgetPeriods: [],
      periodType: 'monthly',
      currentPeriodSpending: 0,
    },
    error: '',
  };
}

export type BudgetFormAction =
  | { type: 'setName'; payload: string }
  | { type: 'setTargetType'; payload: BudgetTargetType }
  | { type: 'setTarget'; payload: BudgetTarget }
  | { type: 'setError'; payload: string }
  | { type: 'setBudgetData'; payload: Budget }
  | { type: 'resetForm' };

export function budgetFormReducer(state: BudgetFormState, action: BudgetFormAction): BudgetFormState {
  const { budgetData } = state;
  switch (action.type) {
    case 'setName':
      return { ...state, budgetData: { ...budgetData, name: action.payload } };
    case 'setTargetType':
      return { ...state, budgetData: { ...budgetData, targetType: action.payload, targetId: '', attributes: {} } };
    case 'setTarget':
      return { ...state, budgetData: { ...budgetData, ...action.payload } };
    case 'setError':
      return { ...state, error: action.payload };
    case 'setBudgetData':
      return { budgetData: action.payload, error: '' };
    case 'resetForm':
      return initialBudgetForm();
  }
}

const BudgetFormContext = createContext<(BudgetFormState & { dispatch: Dispatch<BudgetFormAction> }) | null>(null);

export function BudgetFormProvider({ children }: { children: ReactNode }) {
  const [state, dispatch] = useReducer(budgetFormReducer, null, initialBudgetForm);
  return <BudgetFormContext value={useMemo(() => ({ ...state, dispatch }), [state])}>{children}</BudgetFormContext>;
}

/** What the parts of a budget page share. */
export function useBudgetForm() {
  const form = use(BudgetFormContext);
  if (!form) throw new Error('useBudgetForm must be used within a BudgetFormProvider');
  return form;
}

export function BudgetLayout() {
  return (
    <BudgetFormProvider>
      <Outlet />
    </BudgetFormProvider>
  );
}

/** An organisation counts once its ruleset is known; a cost centre isn't needed. */
export const isTargetComplete = ({ targetType, targetId, attributes }: BudgetTarget): boolean =>
  targetType === 'unit' ? Boolean(attributes.domainId && attributes.rulesetId) : targetId !== '';
