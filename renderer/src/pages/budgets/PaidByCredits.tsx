import { useTranslation } from 'react-i18next';
import { emptyCosts } from '#page/components/charts/emptyCosts.ts';

/** Says what was used where nothing is to pay for it: the budget alone would look like thrift. */
export function PaidByCredits({ invoiced = 0, currency }: { invoiced?: number | undefined; currency: string }) {
  const { t } = useTranslation('bills');
  const text = emptyCosts(t, invoiced, currency, '');
  return text && <div className="text-caption font-normal text-muted-foreground">{text}</div>;
}
