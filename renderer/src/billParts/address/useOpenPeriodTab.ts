import { useCallback } from 'react';
import { useLocation } from 'react-router';
import type { PeriodKey } from '#common/period.ts';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import type { AddressPatch } from './BillsViewParams.ts';
import { patchSearch } from './patchSearch.ts';
import { periodParams } from './periodParams.ts';

type OpenPeriod = (period: PeriodKey, patch?: AddressPatch<string>) => void;

/** Opens the same view for one month or one day, in a tab beside this one. */
export function useOpenPeriodTab(currency: string): OpenPeriod {
  const { pathname, search } = useLocation();
  const { open } = useTabs();
  return useCallback<OpenPeriod>(
    (period, patch) => open(pathname + patchSearch(search, { ...periodParams(period), currency, ...patch })),
    [pathname, search, currency, open],
  );
}
