/*
 * Draws one amount in a rounded border, written by moneyText and with the full form as its title.
 * Unlike MoneyAmount it takes no null.
 */
import { formatCurrency } from '#common/money.ts';
import { cn } from '../classNames.ts';
import { amountFontSizeClass } from './amountFontSizeClass.ts';
import type { MoneyAmountProps } from './MoneyAmount.tsx';
import { MoneyFigures } from './MoneyFigures.tsx';
import { moneyText } from './moneyText.ts';

/**
 * lg names no font size here, since amountFontSizeClass picks one from the length of the text.
 */
const sizes = {
  xs: 'px-1.5 py-px text-[11px] leading-4',
  sm: 'px-2 py-0.5 text-body',
  lg: 'px-4 py-1.5 leading-tight',
};

/** An amount as a pill. */
export function MoneyTag({
  value,
  currency,
  variant = 'outline',
  size = 'sm',
  compactAmounts = false,
}: MoneyAmountProps & { value: number; variant?: 'outline' | 'solid' }) {
  const text = moneyText(value, currency, compactAmounts);
  // A solid pill shows plain text: MoneyFigures would give currency sign and cents the muted
  // colour, against the primary background.
  const solid = variant === 'solid';
  return (
    <span
      title={formatCurrency(value, currency)}
      className={cn(
        'tnum inline-block max-w-full truncate rounded-full border align-bottom',
        solid ? 'border-primary bg-primary font-semibold text-primary-foreground' : 'border-border bg-background',
        !solid && 'font-medium text-foreground',
        sizes[size],
        size === 'lg' && `${amountFontSizeClass(text)} font-bold`,
      )}
    >
      {solid ? text : <MoneyFigures text={text} />}
    </span>
  );
}
