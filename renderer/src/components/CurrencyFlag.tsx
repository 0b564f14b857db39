import { currencyFlag } from './currencyFlag.ts';
import { NoValue } from './NoValue.tsx';

export function CurrencyFlag({ currency }: { currency?: string | null }) {
  if (!currency) return <NoValue />;
  const code = currency.toUpperCase();
  return (
    <img
      src={currencyFlag(code)}
      alt={code}
      title={code}
      draggable={false}
      className="inline-block h-4 w-6 shrink-0 rounded-[1px] object-cover align-middle ring-1 ring-foreground/15"
    />
  );
}
