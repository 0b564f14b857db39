import { memo, type MouseEvent, Suspense, type SyntheticEvent, useContext } from 'react';
import { useLocation } from 'react-router';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { PageZoomContext } from '#page/components/pageZoom.ts';
import { PageErrorBoundary } from '#page/components/PageErrorBoundary.tsx';
import { AppRoutes } from './AppRoutes.tsx';
import { BackGestures } from './BackGestures.tsx';
import { ShellBreadcrumbProvider } from './context/Breadcrumbs.tsx';
import type { PaneGroup } from './context/paneModel.ts';
import { usePanes } from './context/PanesContext.tsx';
import { PaneTabsProvider, ShownTabContext } from './context/TabsContext.tsx';
import { contentAreaClass, contentShellClass, shellKey } from './paneLayout.ts';
import { loadAhead } from './routes.tsx';
import { wantsTab } from './wantsTab.ts';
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

const pathOfLink = ({ target }: SyntheticEvent) =>
  (target as Element).closest('a[href^="/"]')?.getAttribute('href') ?? undefined;

function Pane({ group }: { group: PaneGroup }) {
  const { focusGroup, openTab } = usePanes();
  // Whoever points at a link is about to follow it.
  const prepare = (event: SyntheticEvent) => loadAhead(pathOfLink(event));
  const openAsTab = (event: MouseEvent) => {
    const path = pathOfLink(event);
    if (!path || !wantsTab(event)) return;
    event.preventDefault();
    event.stopPropagation();
    openTab(group.id, path);
  };
  return (
    // Not a control: it only notes where the user works, before the page hears of the press.
    <div
      data-pane-group={group.id}
      className="flex min-w-0 flex-1 flex-col bg-background"
      onMouseDownCapture={() => focusGroup(group.id)}
      onPointerOver={prepare}
      onFocus={prepare}
      onClickCapture={openAsTab}
      onAuxClickCapture={openAsTab}
    >
      <PaneTabsProvider groupId={group.id}>
        <BackGestures groupId={group.id} />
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
  const key = isBrowser ? tabId : shellKey(pathname);
  return (
    <Suspense fallback={<PageLoading />}>
      <main
        key={key}
        className={cn('@container/view app-no-drag min-h-0 flex-1', contentAreaClass(pathname))}
        style={zoom === 1 ? undefined : { zoom }}
      >
        <div className={contentShellClass(pathname)}>
          <PageZoomContext value={zoom}>
            <PageErrorBoundary homeTo="/">
              <AppRoutes />
            </PageErrorBoundary>
          </PageZoomContext>
        </div>
      </main>
    </Suspense>
  );
});

/** Only a tab's first page is waited for here: a later one comes when it is there, and the last one stays until then. */
function PageLoading() {
  return (
    <div className="flex-1 p-3 opacity-100 transition-opacity delay-200 duration-150 starting:opacity-0">
      <LoadingState />
    </div>
  );
}
