import type { ComponentProps } from 'react';
import { getCurrencySymbol } from '#common/money.ts';
import { Input } from '#page/components/Input.tsx';

/** An amount, with its currency's sign inside the field. */
export function MoneyInput({ currency, ...props }: ComponentProps<'input'> & { currency: string }) {
  const symbol = getCurrencySymbol(currency);
  return (
    <div className="relative">
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 left-3 flex items-center text-muted-foreground"
      >
        {symbol}
      </span>
      <Input
        type="number"
        min={0}
        step={0.01}
        placeholder="0.00"
        className="tnum"
        style={{ paddingLeft: `${symbol.length + 2.2}ch` }}
        {...props}
      />
    </div>
  );
}
