/*
 * Runs the workspace, pane and tab providers together with a small page, and checks that each tab
 * keeps its own path, history and input. The tests click as a user would, then compare the page in
 * sight with what has been saved, so a path written into the wrong tab shows up in either place.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { Link, useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { readSettings, writeSettings } from '#page/config/settingsStorage.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { PanesProvider, usePanes } from './PanesContext.tsx';
import { leaveForWorkspace } from './panesStorage.ts';
import { PaneTabsProvider } from './TabsContext.tsx';
import { useTabMeta } from './useTabMeta.ts';
import { useWorkspace, WorkspaceProvider } from './WorkspaceContext.tsx';

beforeEach(() => {
  localStorage.clear();
  const local = { id: 'local', name: 'Local', type: 'local' };
  window.qan = fakeBridge({
    'workspace.list': [local],
    'workspace.getActive': 'local',
    'workspace.sessions': [],
    'workspace.getLastUsed': 'local',
  }).qan;
});

/**
 * The path comes first in main because shown() reads the first child's text. The title leaves out
 * the query string, and the input has no React state: what is typed lives in the DOM element
 * alone.
 */
function Page() {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  useTabMeta({ title: `Page ${pathname}`, kind: '', fields: [] });
  return (
    <main>
      {pathname + search}
      <Link to={`${pathname}/deeper?x=1`}>deeper</Link>
      <button onClick={() => void navigate(-1)}>back</button>
      <input aria-label="filter" />
    </main>
  );
}

function Frame() {
  const { groups, setActiveTab, closeTab, navigateFocused } = usePanes();
  const group = groups[0]!;
  return (
    <>
      {group.tabs.map((tab, index) => (
        <div key={tab.id}>
          <button onClick={() => setActiveTab(group.id, tab.id)}>{`tab ${index}`}</button>
          <button onClick={() => closeTab(group.id, tab.id)}>{`close ${index}`}</button>
        </div>
      ))}
      <button onClick={() => navigateFocused('/sidebar')}>sidebar</button>
      <PaneTabsProvider groupId={group.id}>
        <Page />
      </PaneTabsProvider>
    </>
  );
}

/**
 * PanesProvider reads the workspace and the stored tabs once, at its mount, so it has to wait
 * until loading is over.
 */
function Window() {
  return useWorkspace().loading ? null : (
    <PanesProvider>
      <Frame />
    </PanesProvider>
  );
}

/**
 * Takes a flat list of paths, which the provider restores as one group with the first tab active.
 * The asynchronous act lets the fake host's promises settle, so the tabs are there on return.
 */
async function openWindow(tabs: string[]) {
  writeSettings({ tabs });
  await act(async () => {
    render(
      <WorkspaceProvider>
        <Window />
      </WorkspaceProvider>,
    );
  });
}
const press = (name: string) => fireEvent.click(screen.getByText(name));
/**
 * Read from storage, not from React: this is what a restart would find.
 */
const stored = () => readSettings().paneGroups![0]!;
const shown = () => screen.getByRole('main').firstChild!.textContent;

test('switching tabs never writes one tab’s path into another', async () => {
  await openWindow(['/a', '/b', '/c']);
  // In one event, so that the page can't keep up.
  act(() => {
    for (const name of ['tab 1', 'tab 2', 'tab 0', 'tab 2']) screen.getByText(name).click();
  });
  expect(shown()).toBe('/c');
  expect(stored()).toMatchObject({ tabs: ['/a', '/b', '/c'], activeTabIndex: 2 });
  // Tab 1 was passed over before its page could be drawn, so it has no title; its path is still
  // "/b".
  expect(stored().tabMetas.map(meta => meta?.title)).toEqual(['Page /a', undefined, 'Page /c']);
});

test('links and the sidebar change the path of the active tab alone', async () => {
  await openWindow(['/a', '/b']);
  press('deeper');
  expect(shown()).toBe('/a/deeper?x=1');
  press('tab 1');
  press('sidebar');
  expect(shown()).toBe('/sidebar');
  press('tab 0');
  expect(shown()).toBe('/a/deeper?x=1');
  // The first tab keeps its query string, though the second was navigated after it.
  expect(stored().tabs).toEqual(['/a/deeper?x=1', '/sidebar']);
});

test('going back leads to what the tab showed, also after a look at another tab', async () => {
  await openWindow(['/a', '/b']);
  press('tab 1');
  press('tab 0');
  // Looks inside the page in sight, because getByText also finds hidden elements and the other
  // tab's page has the same link and button.
  const page = within(screen.getByRole('main'));
  fireEvent.click(page.getByText('deeper'));
  fireEvent.click(page.getByText('back'));
  expect(shown()).toBe('/a');
});

// The input's value coming back means that its element was kept, not drawn anew. The empty one in
// tab 1 shows that pages are told apart by tab, not by path.
test('what was typed and chosen in a tab is there on the return, and two tabs on one path keep their own', async () => {
  await openWindow(['/a', '/a']);
  const filter = () => screen.getByRole<HTMLInputElement>('textbox');
  fireEvent.change(filter(), { target: { value: 'Amazon RDS' } });
  press('tab 1');
  expect(filter().value).toBe('');
  press('tab 0');
  expect(filter().value).toBe('Amazon RDS');
});

// Closing goes by id: the first click leaves the other "/a" in place. Closing the last tab puts
// the home page "/" in its stead.
test('two tabs on one path close separately', async () => {
  await openWindow(['/a', '/a']);
  press('close 0');
  expect(stored().tabs).toEqual(['/a']);
  press('close 0');
  expect(stored().tabs).toEqual(['/']);
  expect(shown()).toBe('/');
});

test('a change of language leaves no tab with words of the old one', async () => {
  await openWindow(['/a', '/b']);
  press('tab 1');
  await act(() => i18n.changeLanguage('en'));
  // The page in sight sets its title again after the change; tab 0 stays without one until it is
  // shown.
  expect(stored().tabMetas.map(meta => meta?.title)).toEqual([undefined, 'Page /b']);
});

test('on its way to another workspace the page no longer saves its tabs', async () => {
  await openWindow(['/a', '/b']);
  leaveForWorkspace('remote');
  // Changes the panes and so sets off another save, which must not replace the "/" stored for the
  // workspace being opened.
  press('tab 1');
  expect(stored().tabs).toEqual(['/']);
});
