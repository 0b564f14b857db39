import type { ReactNode } from 'react';
import { useAnyMenuOpen } from '#page/components/menuRegistry.ts';
import { useAnyModalOpen } from '#page/components/modalRegistry.ts';
import { BrowserViewSuppressionContext } from './context/BrowserViewSuppression.ts';
import { usePanes } from './context/PanesContext.tsx';

interface BrowserViewGuardProps {
  settingsOpen: boolean;
  agentOverlay: boolean;
  children: ReactNode;
}

/** Hides the native browser views while anything lies over the page. */
export function BrowserViewGuard({ settingsOpen, agentOverlay, children }: BrowserViewGuardProps) {
  const modalOpen = useAnyModalOpen();
  const menuOpen = useAnyMenuOpen();
  const dragging = usePanes().dragState !== null;
  return (
    <BrowserViewSuppressionContext value={settingsOpen || agentOverlay || modalOpen || menuOpen || dragging}>
      {children}
    </BrowserViewSuppressionContext>
  );
}
