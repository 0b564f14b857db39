import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { type BudgetStatus, usageStatus } from './spending.ts';

export const STATUS_LABELS: Record<BudgetStatus, string> = {
  healthy: 'budget.statusHealthy',
  'on-track': 'budget.statusOnTrack',
  warning: 'budget.statusWarning',
  'over-budget': 'budget.statusOverBudget',
  'no-period': 'budget.noCurrentPeriod',
};
const TONES = {
  healthy: 'success',
  'on-track': 'warning',
  warning: 'warning',
  'over-budget': 'destructive',
  'no-period': 'outline',
} as const;

/** How a budget stands. Without a usage it has no period for today. */
export function BudgetStatusBadge({ usage }: { usage: number | undefined }) {
  const { t } = useTranslation('budget');
  const status = usage === undefined ? 'no-period' : usageStatus(usage);
  return <Badge variant={TONES[status]}>{t(STATUS_LABELS[status])}</Badge>;
}
