import { useTranslation } from 'react-i18next';
import { emptyCosts } from '#page/components/charts/emptyCosts.ts';

interface NothingSpentProps {
  invoiced?: number | undefined;
  currency: string;
  matchesNothing?: boolean | undefined;
}

/** Says why nothing was spent where that isn't thrift: credits have paid, or the budget's filter finds no costs. */
export function NothingSpent({ invoiced = 0, currency, matchesNothing }: NothingSpentProps) {
  const { t } = useTranslation('bills');
  const text = emptyCosts(t, invoiced, currency, matchesNothing ? t('budget:budget.matchesNothing') : '');
  return text && <div className="text-caption font-normal text-muted-foreground">{text}</div>;
}
