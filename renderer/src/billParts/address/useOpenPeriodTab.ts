import { useCallback } from 'react';
import { useLocation } from 'react-router';
import type { Granularity } from '#common/billRecords.ts';
import { useTabs } from '#page/app/context/TabsContext.tsx';

type OpenPeriod = (value: string, granularity?: Granularity, extra?: Record<string, string | undefined>) => void;

/** Opens the same page for one month or one day, in a tab beside this one. */
export function useOpenPeriodTab(currency: string): OpenPeriod {
  const { pathname, search } = useLocation();
  const { open } = useTabs();
  return useCallback<OpenPeriod>(
    (value, granularity = 'monthly', extra = {}) => {
      const daily = granularity === 'daily';
      const params = new URLSearchParams({
        type: daily ? 'smbd' : 'smb',
        currency,
        [daily ? 'day' : 'month']: value,
      });
      const tab = new URLSearchParams(search).get('tab');
      if (tab) params.set('tab', tab);
      for (const [name, text] of Object.entries(extra)) if (text) params.set(name, text);
      open(`${pathname}?${params}`);
    },
    [pathname, search, currency, open],
  );
}
