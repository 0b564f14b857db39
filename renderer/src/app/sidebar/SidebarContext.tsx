/*
 * Shares the sidebar's state with what lies below the provider. The open flag itself belongs to
 * the parent, and toggling only asks it for the opposite value through onOpenChange.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';

interface SidebarContextValue {
  state: 'expanded' | 'collapsed';
  toggleSidebar: () => void;
}

const SidebarContext = createContext<SidebarContextValue | null>(null);

interface SidebarProviderProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  children: ReactNode;
}

export function SidebarProvider({ open, onOpenChange, children }: SidebarProviderProps) {
  // toggleSidebar closes over open, so the value must be rebuilt when open changes, or a second
  // toggle would ask for the same state again.
  const value = useMemo<SidebarContextValue>(
    () => ({ state: open ? 'expanded' : 'collapsed', toggleSidebar: () => onOpenChange(!open) }),
    [open, onOpenChange],
  );
  return <SidebarContext value={value}>{children}</SidebarContext>;
}

export function useSidebar(): SidebarContextValue {
  const value = useContext(SidebarContext);
  if (!value) throw new Error('useSidebar must be used within SidebarProvider');
  return value;
}
