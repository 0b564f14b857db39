import type { TFunction } from 'i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';

/** What stands in the place of costs that there are none of: credits or refunds may have made up for all of them. */
export function emptyCosts(t: TFunction<'bills'>, invoiced: number, currency: string, none: string): string {
  const amount = formatCurrency(invoiced, currency);
  if (invoiced > EPSILON) return t('bills:charts.nothingToPay', { amount });
  return invoiced < -EPSILON ? t('bills:charts.refundsExceed', { amount }) : none;
}
