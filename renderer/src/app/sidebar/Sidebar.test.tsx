/*
 * Tests the sidebar as a whole, within the real workspace, auth and pane providers and over a fake
 * bridge. Each test calls openSidebar with the session, width and starting path that it needs,
 * then acts on the DOM and checks either what is shown or what was stored. The cases cover the
 * entries without a session, the stored order of open groups, the flyout by pointer and by key,
 * and opening entries as tabs.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { readSettings, writeSettings } from '#page/config/settingsStorage.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AuthProvider } from '../context/AuthContext.tsx';
import { PanesProvider, usePanes } from '../context/PanesContext.tsx';
import { PaneTabsProvider } from '../context/TabsContext.tsx';
import { useWorkspace, WorkspaceProvider } from '../context/WorkspaceContext.tsx';
import { NAV_OPEN_GROUP_KEY } from './openGroups.ts';
import { Sidebar } from './Sidebar.tsx';
import { SidebarProvider } from './SidebarContext.tsx';

// Open groups are kept in localStorage and would carry over into the next test. The language is
// fixed because the tests find entries by their English labels.
beforeEach(async () => {
  localStorage.clear();
  await i18n.changeLanguage('en');
});
// Runs even when a test with fake timers fails halfway, so the later ones get the real clock back.
afterEach(() => vi.useRealTimers());

function Layout({ open }: { open: boolean }) {
  // PanesProvider is held back until the workspace has loaded.
  return useWorkspace().loading ? null : (
    <PanesProvider>
      <SidebarProvider open={open} onOpenChange={() => undefined}>
        <Sidebar onOpenSettings={() => undefined} />
      </SidebarProvider>
      <Panes />
    </PanesProvider>
  );
}
const Panes = () => <PaneTabsProvider groupId={usePanes().focusedGroupId}>{null}</PaneTabsProvider>;

/**
 * The starting tab is written before rendering, so that the providers find it when they mount. The
 * async act lets the bridge's promises settle before the test goes on.
 */
async function openSidebar({ signedIn = true, open = true, path = '/' }) {
  writeSettings({ tabs: [path] });
  const user = { id: '1', fullName: 'Mara', language: 'en' };
  window.qan = fakeBridge({
    'workspace.list': [{ id: 'local', name: 'x', type: 'local' }],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
    'auth.waitBootstrap': { status: signedIn ? 'success' : 'error' },
    'auth.getToken': { accessToken: 'a', refreshToken: 'r' },
    'api.request': { status: 200, data: { data: { user } } },
  }).qan;
  await act(async () => {
    render(
      <WorkspaceProvider>
        <AuthProvider>
          <Layout open={open} />
        </AuthProvider>
      </WorkspaceProvider>,
    );
  });
}
const entries = () => screen.getAllByRole('listitem').map(item => item.textContent);
const openGroups = () => JSON.parse(localStorage.getItem(NAV_OPEN_GROUP_KEY)!) as string[];

test('without a session there is only the launcher and the agent’s settings to go to', async () => {
  await openSidebar({ signedIn: false });
  expect(entries()).toEqual(['Workspaces', 'Agent Settings']);
});

test('coming to a page opens its group, and the groups are kept in the order of their opening', async () => {
  // The query string must not keep the entry from being marked as current, nor its group from
  // opening.
  await openSidebar({ path: '/sync?state=failed' });
  expect(screen.getByText('Data Sync').closest('button')!.getAttribute('aria-current')).toBe('page');
  expect(openGroups()).toEqual(['nav:sectionData']);
  // Going to a page in another group appends that group and leaves the first one open.
  fireEvent.click(screen.getByText('Anomaly'));
  expect(openGroups()).toEqual(['nav:sectionData', 'nav:sectionCost']);
  // This is the group's title, not an entry: a click on it folds the group and takes it off the
  // list.
  fireEvent.click(screen.getByText('Data'));
  expect(openGroups()).toEqual(['nav:sectionCost']);
});

test('a flyout waits for a pointer that crosses the gap', async () => {
  await openSidebar({ open: false });
  // Switched on after the sidebar is up, so that its async start still runs on the real clock.
  vi.useFakeTimers();
  const button = screen.getByLabelText('Cost analysis');
  const wait = (time: number) =>
    act(() => {
      vi.advanceTimersByTime(time);
    });
  const outside = (time: number) => {
    fireEvent.pointerLeave(button);
    wait(time);
  };
  fireEvent.pointerEnter(button);
  // 100 ms is short of the 120 ms close delay, so the flyout is still there to be entered.
  // Entering cancels the timer, which is why it survives the following 1000 ms; the 200 ms further
  // down exceed the delay and close it.
  outside(100);
  fireEvent.pointerEnter(screen.getByRole('menu'));
  wait(1000);
  expect(screen.getByText('Budgets')).toBeTruthy();
  outside(200);
  expect(screen.queryByText('Budgets')).toBeNull();
});

test('a flyout opened with a key closes when the focus leaves it', async () => {
  await openSidebar({ open: false });
  fireEvent.keyDown(screen.getByLabelText('Cost analysis'), { key: 'Enter' });
  const [first, second] = screen.getAllByRole('menuitem');
  expect(document.activeElement).toBe(first);
  // Focus passes from one entry to the other inside the menu, so it stays open. The blur below
  // moves the focus to no element, which counts as leaving.
  act(() => second!.focus());
  expect(screen.getByRole('menu')).toBeTruthy();
  act(() => second!.blur());
  expect(screen.queryByRole('menu')).toBeNull();
});

test('an entry opens as a tab with a key held and with the middle button, in the flyout too', async () => {
  await openSidebar({ path: '/sync' });
  const paths = () => readSettings().paneGroups![0]!.tabs;
  fireEvent.click(screen.getByText('Exchange Rates'), { ctrlKey: true });
  // Button 1 is the middle one, and browsers report it as auxclick rather than click. The page is
  // already open, yet a second tab for it is expected.
  fireEvent(screen.getByText('Data Sync'), new MouseEvent('auxclick', { bubbles: true, button: 1 }));
  expect(paths()).toEqual(['/sync', '/exchange', '/sync']);
  // The first sidebar has to go, or the labels would be found twice. Its stored tabs remain, so
  // the last list starts with the same three paths.
  cleanup();
  await openSidebar({ open: false });
  fireEvent.pointerEnter(screen.getByLabelText('Data'));
  fireEvent.click(screen.getByText('Exchange Rates'), { metaKey: true });
  expect(paths()).toEqual(['/sync', '/exchange', '/sync', '/exchange']);
});
