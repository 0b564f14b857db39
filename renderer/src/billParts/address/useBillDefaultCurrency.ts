import { useState } from 'react';
import { getDefaultCurrency } from '#page/config/currency.ts';

/** The currency of a bill view that names none. A later change of the settings leaves open views as they are. */
export function useBillDefaultCurrency(): string {
  const [currency] = useState(getDefaultCurrency);
  return currency;
}
