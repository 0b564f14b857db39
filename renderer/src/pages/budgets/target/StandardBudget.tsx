import { CircleCheck, Circle, Cloud, Folder } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { BudgetTarget, BudgetTargetType } from '#page/api/BudgetService.ts';
import { cn } from '#page/components/classNames.ts';
import { useBudgetForm } from '../form/BudgetForm.tsx';
import { AccountTarget } from './AccountTarget.tsx';
import { UnitTarget } from './UnitTarget.tsx';

const TYPES = [
  { type: 'account', Icon: Cloud, title: 'budget.account', text: 'budget.accountTargetDesc' },
  { type: 'unit', Icon: Folder, title: 'budget.unit', text: 'budget.unitTargetDesc' },
] as const;

/** Whose spending a budget is about. */
export function StandardBudget() {
  const { t } = useTranslation('budget');
  const { budgetData, dispatch } = useBudgetForm();
  const remembered = useRef<Partial<Record<BudgetTargetType, BudgetTarget>>>({});
  const { targetType: current, targetId, rbacAccessId, attributes } = budgetData;

  const choose = (type: BudgetTargetType) => {
    if (type === current) return;
    if (targetId) remembered.current[current] = { targetId, targetType: current, rbacAccessId, attributes };
    dispatch({ type: 'setTargetType', payload: type });
    const before = remembered.current[type];
    if (before) dispatch({ type: 'setTarget', payload: before });
  };
  return (
    <fieldset className="flex min-w-0 flex-col gap-3">
      <legend className="mb-2 text-caption font-medium text-muted-foreground">
        {t('budget.targetSettings')}
        <span className="text-destructive">{' *'}</span>
      </legend>
      <div className="grid gap-2 sm:grid-cols-2">
        {TYPES.map(({ type, Icon, title, text }) => {
          const chosen = type === current;
          const Mark = chosen ? CircleCheck : Circle;
          return (
            <button
              key={type}
              type="button"
              aria-pressed={chosen}
              onClick={() => choose(type)}
              className={cn(
                'flex items-center gap-3 rounded-card border px-3 py-2.5 text-left transition-colors duration-150',
                chosen ? 'border-brand bg-brand/6' : 'border-border hover:bg-accent/50',
              )}
            >
              <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{t(title)}</span>
                <span className="block text-caption text-muted-foreground">{t(text)}</span>
              </span>
              <Mark aria-hidden className={cn('size-4 shrink-0', chosen ? 'text-brand' : 'text-muted-foreground')} />
            </button>
          );
        })}
      </div>
      {current === 'account' ? <AccountTarget /> : <UnitTarget />}
    </fieldset>
  );
}
