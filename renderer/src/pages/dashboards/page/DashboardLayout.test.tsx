import { QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Activity, use } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Dashboard } from '#page/api/DashboardService.ts';
import { REMOTE_READONLY_STATUS } from '#page/api/apiRequest.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { unstored } from '#page/api/unstored.ts';
import { crumbLabel, ShellBreadcrumbProvider, ShellBreadcrumbStateContext } from '#page/app/context/Breadcrumbs.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ConfirmProvider } from '#page/components/useConfirm.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel } from '../DashboardPanel.ts';
import { unsavedDashboards } from '../editor/unsavedDashboards.ts';
import { DashboardLayout } from './DashboardLayout.tsx';

const panel = (id: number, title: string) => {
  const blank = createNewPanel(id, []);
  return { ...blank, title, gridPos: { ...blank.gridPos, x: 8 * (id - 1) } };
};

/** An engine that keeps dashboards, can't while `failing`, and knows no call while `starting`. */
function startEngine(workspace: 'local' | 'remote' = 'local') {
  const stored = new Map<string, Dashboard>();
  const state = { stored, failing: false, starting: false, readOnly: false, writes: [] as string[] };
  const keep = (id: string, panels: unknown) =>
    stored.set(id, { id, name: id, desc: '', panels: JSON.stringify(panels) });
  fakeEngine(({ method, path, body }) => {
    if (state.starting) return { status: 404, data: '404 page not found' };
    const id = /^\/v1\/qan\/dashboards\/(.+)$/.exec(path)?.[1];
    if (method !== 'GET' && path.startsWith('/v1/qan/dashboards')) {
      state.writes.push(method);
      if (state.failing) throw new Error('The disk is full');
      if (state.readOnly) return { status: REMOTE_READONLY_STATUS };
      const { dashboard } = body as { dashboard: Dashboard };
      const written = id ?? `made-${state.writes.length}`;
      stored.set(written, { ...dashboard, id: written });
      return success({ dashboardSum: { id: written } });
    }
    return id && !stored.has(id) ? { status: 404 } : success(id ? { dashboard: stored.get(id) } : {});
  }, workspace);
  const titles = (id: string) =>
    (JSON.parse(stored.get(id)?.panels ?? '[]') as { title: string }[]).map(({ title }) => title);
  return Object.assign(state, { keep, titles });
}

const Crumbs = () => <nav>{use(ShellBreadcrumbStateContext).crumbs.map(crumbLabel).join(' / ')}</nav>;

/** A tab that may be left aside. */
const tab = (router: ReturnType<typeof createMemoryRouter>, mode: 'visible' | 'hidden' = 'visible') => (
  <QueryClientProvider client={queryClient}>
    <ToastProvider>
      <ConfirmProvider>
        <WorkspaceProvider>
          <ShellBreadcrumbProvider>
            <Crumbs />
            <Activity mode={mode}>
              <RouterProvider router={router} />
            </Activity>
          </ShellBreadcrumbProvider>
        </WorkspaceProvider>
      </ConfirmProvider>
    </ToastProvider>
  </QueryClientProvider>
);

function routerAt(path: string, state?: unknown) {
  const routes = [
    { path: '/dashboard/:dashboardId', element: <DashboardLayout /> },
    { path: '/home', element: <p>Home</p> },
  ];
  return createMemoryRouter(routes, { initialEntries: ['/home', { pathname: path, state }] });
}

function open(path: string, state?: unknown) {
  const router = routerAt(path, state);
  render(tab(router));
  return router;
}

const remove = async (title: string) => {
  const card = await screen.findByRole('region', { name: title });
  fireEvent.click(card.querySelector('[aria-label="Remove"]')!);
};

/** What only the page knew is gone. */
function reload() {
  queryClient.clear();
  unstored.clear();
}

beforeEach(async () => {
  reload();
  localStorage.clear();
  await i18n.changeLanguage('en');
  vi.useFakeTimers({ shouldAdvanceTime: true });
});
afterEach(() => vi.useRealTimers());

test('an edit is saved when its page closes, and found when it opens again', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage')]);
  const router = open('/dashboard/d1');
  await remove('Costs');
  await act(() => router.navigate('/home'));
  await waitFor(() => expect(engine.titles('d1')).toEqual(['Usage']));
  await act(() => router.navigate('/dashboard/d1'));
  await screen.findByRole('region', { name: 'Usage' });
  expect(screen.queryByRole('region', { name: 'Costs' })).toBeNull();
  expect(engine.writes).toEqual(['PUT']);
});

test('the breadcrumb names the dashboard, also when its tab is returned to', async () => {
  startEngine().keep('d1', [panel(1, 'Costs')]);
  const router = routerAt('/dashboard/d1');
  const { rerender } = render(tab(router));
  await screen.findByText(/Dashboard \/ d1$/);
  rerender(tab(router, 'hidden'));
  rerender(tab(router));
  expect(screen.getByRole('navigation').textContent).toMatch(/Dashboard \/ d1$/);
});

test('a deleted dashboard is not found', async () => {
  startEngine();
  open('/dashboard/gone');
  expect(await screen.findByText('Page not found')).toBeTruthy();
});

test.each([
  { trouble: 'failing', says: 'The disk is full' },
  { trouble: 'starting', says: 'HTTP 404' },
] as const)('a save that a $trouble engine refuses says so and is tried again', async ({ trouble, says }) => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage')]);
  open('/dashboard/d1');
  await remove('Costs');
  engine[trouble] = true;
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect((await screen.findByRole('alert')).textContent).toBe(says);
  screen.getByText('Unsaved changes');
  engine[trouble] = false;
  await act(() => vi.advanceTimersByTimeAsync(11_000));
  await screen.findByText('Saved');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(engine.titles('d1')).toEqual(['Usage']);
});

test('a read-only workspace is asked once for each edit, and its refusal told once', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage'), panel(3, 'Shares')]);
  const router = open('/dashboard/d1');
  await remove('Costs');
  engine.readOnly = true;
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  await screen.findByRole('alert');
  expect(engine.writes).toHaveLength(1);
  await remove('Usage');
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(engine.writes).toHaveLength(2);
  await act(() => router.navigate('/home'));
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(engine.writes).toHaveLength(2);
  expect(screen.queryByText(/Unsaved changes/)).toBeNull();
});

test('what could not be saved on leaving is there again, also after a reload, and is saved then', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage')]);
  const router = open('/dashboard/d1');
  await remove('Costs');
  engine.failing = true;
  await act(() => router.navigate('/home'));
  await screen.findByText(/The disk is full/);
  engine.failing = false;
  reload();
  // A colleague's.
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage'), panel(3, 'Shares')]);
  await act(() => router.navigate('/dashboard/d1'));
  await screen.findByText('Unsaved changes');
  await act(() => vi.advanceTimersByTimeAsync(1000));
  await waitFor(() => expect(engine.titles('d1')).toEqual(['Usage', 'Shares']));
});

test('what could not be saved never reaches another workspace, though it has a dashboard of the same id', async () => {
  const panels = [panel(1, 'Costs'), panel(2, 'Usage')];
  const engine = startEngine();
  engine.keep('d1', panels);
  const router = open('/dashboard/d1');
  await remove('Costs');
  engine.failing = true;
  await act(() => router.navigate('/home'));
  await screen.findByText(/The disk is full/);
  // Another workspace begins with a new page.
  cleanup();
  reload();
  startEngine('remote').keep('d1', panels);
  open('/dashboard/d1');
  await screen.findByRole('region', { name: 'Usage' });
  expect(screen.getByRole('region', { name: 'Costs' })).toBeTruthy();
});

test('an edit that a reload cuts off is kept, until the engine has it', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage')]);
  open('/dashboard/d1');
  await remove('Costs');
  const kept = () => Object.keys(unsavedDashboards()).length;
  expect(kept()).toBe(1);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  await screen.findByText('Saved');
  expect(kept()).toBe(0);
});

test('a template makes one dashboard, also when its page is left early and reached again by going back', async () => {
  const engine = startEngine();
  const router = open('/dashboard/new', { seedName: 'Costs', seedPanels: [panel(1, 'Total')] });
  await screen.findByRole('region', { name: 'Total' });
  await act(() => router.navigate('/home'));
  await waitFor(() => expect(engine.titles('made-1')).toEqual(['Total']));
  await act(() => router.navigate(-1));
  await waitFor(() => expect(router.state.location.pathname).toBe('/dashboard/made-1'));
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(engine.writes).toEqual(['POST']);
});

test('removed panels are brought back one after the other, also when each is saved meanwhile', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs'), panel(2, 'Usage'), panel(3, 'Shares')]);
  open('/dashboard/d1');
  for (const title of ['Costs', 'Usage']) await remove(title);
  for (const title of ['Usage', 'Costs']) {
    await act(() => vi.advanceTimersByTimeAsync(2000));
    expect(engine.titles('d1')).not.toContain(title);
    fireEvent.click(screen.getByRole('button', { name: 'Undo' }));
    await screen.findByRole('region', { name: title });
  }
});

test('the last panel that was removed can be brought back', async () => {
  const engine = startEngine();
  engine.keep('d1', [panel(1, 'Costs')]);
  open('/dashboard/d1');
  await remove('Costs');
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(engine.titles('d1')).toEqual([]);
  fireEvent.click(screen.getByRole('button', { name: 'Undo' }));
  await screen.findByRole('region', { name: 'Costs' });
});

test('what was done to a new dashboard can still be undone when it has got its address', async () => {
  startEngine();
  const router = open('/dashboard/new', { seedPanels: [panel(1, 'Total'), panel(2, 'Share')] });
  await remove('Share');
  await act(() => vi.advanceTimersByTimeAsync(3000));
  await waitFor(() => expect(router.state.location.pathname).toBe('/dashboard/made-1'));
  fireEvent.click(screen.getByRole('button', { name: 'Undo' }));
  await screen.findByRole('region', { name: 'Share' });
});
