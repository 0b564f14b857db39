import { memo, useContext } from 'react';
import { useLocation } from 'react-router';
import { cn } from '#page/components/classNames.ts';
import { PageErrorBoundary } from '#page/components/PageErrorBoundary.tsx';
import { AppRoutes } from './AppRoutes.tsx';
import { ShellBreadcrumbProvider } from './context/Breadcrumbs.tsx';
import type { PaneGroup } from './context/paneModel.ts';
import { usePanes } from './context/PanesContext.tsx';
import { PaneTabsProvider, ShownTabContext } from './context/TabsContext.tsx';
import { contentAreaClass, contentShellClass, shellKey } from './paneLayout.ts';
import { ShellBreadcrumbHeader } from './context/ShellBreadcrumbHeader.tsx';

export function SplitContainer() {
  const { groups } = usePanes();
  return (
    <div className="flex min-w-0 flex-1">
      {groups.map(group => (
        <Pane key={group.id} group={group} />
      ))}
    </div>
  );
}

function Pane({ group }: { group: PaneGroup }) {
  const { focusGroup } = usePanes();
  return (
    // Not a control: it only notes where the user works, before the page hears of the press.
    <div
      data-pane-group={group.id}
      className="flex min-w-0 flex-1 flex-col bg-background"
      onMouseDownCapture={() => focusGroup(group.id)}
    >
      <PaneTabsProvider groupId={group.id}>
        <ShellBreadcrumbProvider>
          <ShellBreadcrumbHeader />
          <PaneMain />
        </ShellBreadcrumbProvider>
      </PaneTabsProvider>
    </div>
  );
}

/** The page, at the zoom of its tab. */
const PaneMain = memo(function PaneMain() {
  const { pathname } = useLocation();
  const { getContentZoom } = usePanes();
  const tabId = useContext(ShownTabContext)?.activeId ?? '';
  // A browser tab holds a page of its own, and zooms it by itself.
  const isBrowser = pathname === '/browser';
  const zoom = isBrowser ? 1 : getContentZoom(tabId);
  return (
    <main
      className={cn('app-no-drag min-h-0 flex-1', contentAreaClass(pathname))}
      style={zoom === 1 ? undefined : { zoom }}
    >
      <div key={isBrowser ? tabId : shellKey(pathname)} className={contentShellClass(pathname)}>
        <PageErrorBoundary homeTo="/">
          <AppRoutes />
        </PageErrorBoundary>
      </div>
    </main>
  );
});
