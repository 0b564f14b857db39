import { useUserCurrency } from './useUserCurrency.ts';

/** The code beside an amount that isn't in the user's own currency: yen and yuan have one sign, as many dollars have. */
export function OtherCurrency({ currency }: { currency: string }) {
  const own = useUserCurrency();
  return currency === own ? null : (
    <span className="ml-1 text-caption font-normal text-muted-foreground">{currency}</span>
  );
}
