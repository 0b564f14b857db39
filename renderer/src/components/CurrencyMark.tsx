import { currencyFlag } from './currencyFlag.ts';

/** The small flag in front of a currency's code. */
export function CurrencyMark({ code }: { code: string }) {
  return (
    <img
      src={currencyFlag(code)}
      alt=""
      draggable={false}
      className="h-2.5 w-4 shrink-0 rounded-[1px] object-cover ring-1 ring-foreground/10"
    />
  );
}
