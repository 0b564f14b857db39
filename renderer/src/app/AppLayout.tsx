import { lazy, Suspense, useCallback, useEffect, useLayoutEffect, useState } from 'react';
import { readSettings, writeSettings } from '#page/config/settingsStorage.ts';
import { AgentRail } from './AgentRail.tsx';
import { BrowserViewGuard } from './BrowserViewGuard.tsx';
import { ContentZoomKeybindings } from './ContentZoomKeybindings.tsx';
import { useAuth } from './context/AuthContext.tsx';
import { PanesProvider } from './context/PanesContext.tsx';
import { useWorkspace } from './context/WorkspaceContext.tsx';
import { RegionKeybindings } from './RegionKeybindings.tsx';
import { OfferSyncBanner } from './OfferSyncBanner.tsx';
import { SplitContainer } from './Pane.tsx';
import { Sidebar } from './sidebar/Sidebar.tsx';
import { SidebarProvider } from './sidebar/SidebarContext.tsx';
import { TitleBar } from './titlebar/TitleBar.tsx';
import { useAgentPanel } from './useAgentPanel.ts';
import { useCacheOfOneUser } from './useCacheOfOneUser.ts';
import { useNewDay } from './useNewDay.ts';
import { useUnfinishedChanges } from './useUnfinishedChanges.ts';

const SettingsModal = lazy(async () => ({ default: (await import('./settings/SettingsModal.tsx')).SettingsModal }));

export function AppLayout() {
  const { loading } = useWorkspace();
  useLayoutEffect(() => {
    if (!loading) document.getElementById('outline')?.remove();
  }, [loading]);
  // The document's outline of the frame stands there meanwhile.
  if (loading) return null;
  return (
    <PanesProvider>
      <AppLayoutContent />
    </PanesProvider>
  );
}

export function AppLayoutContent() {
  useCacheOfOneUser();
  useNewDay();
  useUnfinishedChanges();
  const { isAuthenticated } = useAuth();
  const agent = useAgentPanel();
  const settings = useSettingsDialog();
  const [sidebarOpen, setSidebarOpen] = useState(() => readSettings().sidebarCollapsed !== true);
  const keepSidebar = useCallback((open: boolean) => {
    writeSettings({ sidebarCollapsed: !open });
    setSidebarOpen(open);
  }, []);
  return (
    <>
      <ContentZoomKeybindings />
      <RegionKeybindings />
      <BrowserViewGuard settingsOpen={settings.open} agentOverlay={agent.visible && agent.overlay}>
        <div className="flex h-full flex-col">
          <TitleBar agentAvailable={agent.available} agentOpen={agent.visible} onToggleAgent={agent.toggle} />
          {isAuthenticated && <OfferSyncBanner />}
          <div className="flex min-h-0 flex-1">
            <SidebarProvider open={sidebarOpen} onOpenChange={keepSidebar}>
              <Sidebar onOpenSettings={settings.show} />
            </SidebarProvider>
            <div className="relative flex min-w-0 flex-1">
              <SplitContainer />
              <AgentRail visible={agent.visible} overlay={agent.overlay} onClose={agent.close} />
            </div>
          </div>
        </div>
        {settings.wanted && (
          <Suspense>
            <SettingsModal open={settings.open} onClose={settings.close} />
          </Suspense>
        )}
      </BrowserViewGuard>
    </>
  );
}

/** Its code is loaded when it is first opened, from here or from the tray. */
function useSettingsDialog() {
  const [open, setOpen] = useState(false);
  const [wanted, setWanted] = useState(false);
  const show = useCallback(() => {
    setWanted(true);
    setOpen(true);
  }, []);
  const close = useCallback(() => setOpen(false), []);
  useEffect(() => window.qan.app.onOpenSettings(show), [show]);
  return { open, wanted, show, close };
}
