import { memo, useEffect } from 'react';
import { Navigate, useLocation, useRoutes } from 'react-router';
import { RequireAuth } from '#page/pages/workspaces/RequireAuth.tsx';
import { useWorkspace } from './context/WorkspaceContext.tsx';
import { loadAhead, OPEN_ROUTES, WORKSPACE_ROUTES } from './routes.tsx';

const isOpen = (pathname: string) => /^\/(agent-settings$|(agent|workspaces)(\/|$))/.test(pathname);

/** The page at the path of the pane's router. */
export const AppRoutes = memo(function AppRoutes() {
  const { pathname } = useLocation();
  const { activeWorkspace, loading } = useWorkspace();
  // While the session is being established.
  useEffect(() => loadAhead(pathname), [pathname]);
  if (isOpen(pathname)) return <Pages routes={OPEN_ROUTES} />;
  // Replaced, so that going back doesn't return to the refused page.
  if (!loading && !activeWorkspace) return <Navigate to="/workspaces" replace />;
  return (
    <RequireAuth>
      <Pages routes={WORKSPACE_ROUTES} />
    </RequireAuth>
  );
});

const Pages = ({ routes }: { routes: typeof OPEN_ROUTES }) => useRoutes(routes);
