/*
 * Lays the currency sign over the left edge of a number input and pads the text by the sign's
 * length: one character gives 3.2ch, three give 5.2ch. A style passed by the caller replaces that
 * padding.
 */
import { getCurrencySymbol } from '#common/money.ts';
import { NumberInput, type NumberInputProps } from '#page/components/NumberInput.tsx';

/** An amount, with its currency's sign inside the field. */
export function MoneyInput({ currency, ...props }: NumberInputProps & { currency: string }) {
  const symbol = getCurrencySymbol(currency);
  return (
    <div className="relative">
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 left-3 flex items-center text-muted-foreground"
      >
        {symbol}
      </span>
      <NumberInput placeholder="0.00" style={{ paddingLeft: `${symbol.length + 2.2}ch` }} {...props} />
    </div>
  );
}
