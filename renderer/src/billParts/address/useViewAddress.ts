import { useCallback } from 'react';
import { useLocation } from 'react-router';
import type { AddressPatch } from './BillsViewParams.ts';
import { viewAddress } from './viewAddress.ts';

/** Makes the address of another view from the one on show, see `viewAddress`. */
export function useViewAddress(): (to: string, patch?: AddressPatch<string>) => string {
  const { pathname, search } = useLocation();
  return useCallback((to, patch) => viewAddress({ pathname, search }, to, patch), [pathname, search]);
}
