import { createContext, useContext } from 'react';
import type { PinnedPanel } from './usePinnedPanel.ts';

/** The scope panel of the current section. */
export interface BillsScopeDrawer extends PinnedPanel {
  open: () => void;
  /** Harmless while the panel is docked. */
  close: () => void;
  /** In front of every link of the scope tree. */
  basePath: string;
}

const nothing = () => undefined;

export const BillsScopeDrawerContext = createContext<BillsScopeDrawer>({
  open: nothing,
  close: nothing,
  basePath: '/bills',
  docked: false,
  canDock: false,
  pin: nothing,
  unpin: nothing,
});

export function useBillsScopeDrawer(): BillsScopeDrawer {
  return useContext(BillsScopeDrawerContext);
}
