import type { TFunction } from 'i18next';
import { EPSILON, formatCurrency } from '#common/money.ts';

/** What stands in the place of costs that there are none of: credits may have paid all that was invoiced. */
export const emptyCosts = (t: TFunction<'bills'>, invoiced: number, currency: string, none: string): string =>
  invoiced > EPSILON ? t('bills:charts.nothingToPay', { amount: formatCurrency(invoiced, currency) }) : none;
