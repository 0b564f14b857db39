/*
 * Turns a usage into a badge in two steps: usageStatus picks the status, then two tables give its
 * label and tone. Here on-track and warning share a tone, so only their labels tell them apart.
 */
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { type BudgetStatus, type Usage, usageStatus } from './spending.ts';

export const STATUS_LABELS: Record<BudgetStatus, string> = {
  healthy: 'budget.statusHealthy',
  'on-track': 'budget.statusOnTrack',
  warning: 'budget.statusWarning',
  'over-budget': 'budget.statusOverBudget',
  'no-period': 'budget.noCurrentPeriod',
  unknown: 'budget.statusUnknown',
};
/**
 * Left as literals by as const; the lookup by status stops compiling under strict typing if a
 * status has no tone.
 */
const TONES = {
  healthy: 'success',
  'on-track': 'warning',
  warning: 'warning',
  'over-budget': 'destructive',
  'no-period': 'outline',
  unknown: 'outline',
} as const;

/** How a budget stands. */
export function BudgetStatusBadge({ usage }: { usage: Usage }) {
  const { t } = useTranslation('budget');
  const status = usageStatus(usage);
  return <Badge variant={TONES[status]}>{t(STATUS_LABELS[status])}</Badge>;
}
