/*
 * Chooses between the short and the full form of an amount.
 */
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';

export function moneyText(amount: number, currency: string, compact: boolean): string {
  return compact ? formatCompactCurrency(amount, currency) : formatCurrency(amount, currency);
}
