import { Suspense } from 'react';
import { Outlet, useLocation } from 'react-router';
import { cn } from './classNames.ts';
import { LoadingState } from './LoadingState.tsx';
import { PageErrorBoundary } from './PageErrorBoundary.tsx';
import { KeptTables } from './table/KeptTables.tsx';

/**
 * The view of the scope on show, inside a section's frame. Another scope's view is built anew, so that it begins at its
 * top and with nothing of the last one; the frame around it stays as the user left it.
 */
export function SectionOutlet({ className }: { className?: string }) {
  const { pathname } = useLocation();
  return (
    <KeptTables key={pathname}>
      <div data-region="" className={cn('min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]', className)}>
        <PageErrorBoundary>
          <Suspense fallback={<LoadingState />}>
            <Outlet />
          </Suspense>
        </PageErrorBoundary>
      </div>
    </KeptTables>
  );
}
