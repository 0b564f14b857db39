/*
 * Draws one amount as a single line of text: moneyText writes it, full or short, MoneyFigures
 * mutes the currency sign and cents, and the title holds the full form. Null becomes NoValue
 * without a title.
 */
import { formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { NoValue } from '../NoValue.tsx';
import { amountFontSizeClass } from './amountFontSizeClass.ts';
import { MoneyFigures } from './MoneyFigures.tsx';
import { moneyText } from './moneyText.ts';

export interface MoneyAmountProps {
  /** Null: there is none. */
  value: number | null;
  currency: string;
  /**
   * Only lg fits its font to the length of the text.
   */
  size?: 'xs' | 'sm' | 'lg';
  compactAmounts?: boolean;
}

/** An amount as text. Its exact value shows on hover. */
export function MoneyAmount({ value, currency, size = 'sm', compactAmounts = false }: MoneyAmountProps) {
  // The dash is never drawn: it only gives amountFontSizeClass something to measure at size lg.
  const text = value === null ? '—' : moneyText(value, currency, compactAmounts);
  return (
    <span
      title={value === null ? undefined : formatCurrency(value, currency)}
      className={cn(
        'tnum inline-block max-w-full truncate align-bottom text-foreground',
        size === 'lg' && `${amountFontSizeClass(text)} leading-tight font-semibold tracking-[-0.02em]`,
        size === 'sm' && 'text-body font-medium',
        size === 'xs' && 'text-caption font-medium',
      )}
    >
      {value === null ? <NoValue /> : <MoneyFigures text={text} />}
    </span>
  );
}
