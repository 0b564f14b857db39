import { Suspense, useLayoutEffect, useRef } from 'react';
import { Outlet, useLocation } from 'react-router';
import { cn } from './classNames.ts';
import { LoadingState } from './LoadingState.tsx';
import { PageErrorBoundary } from './PageErrorBoundary.tsx';
import { KeptTables } from './table/KeptTables.tsx';

/**
 * The view of the scope on show, inside a section's frame. Another scope's view is built anew, with nothing of the last
 * one; the frame around it stays as the user left it. Every view begins at its top.
 */
export function SectionOutlet({ className }: { className?: string }) {
  const { pathname, search } = useLocation();
  const view = new URLSearchParams(search).get('tab');
  const scroller = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    scroller.current!.scrollTop = 0;
  }, [view]);
  return (
    <KeptTables key={pathname}>
      <div
        ref={scroller}
        data-region=""
        className={cn('min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]', className)}
      >
        <PageErrorBoundary>
          <Suspense fallback={<LoadingState />}>
            <Outlet />
          </Suspense>
        </PageErrorBoundary>
      </div>
    </KeptTables>
  );
}
