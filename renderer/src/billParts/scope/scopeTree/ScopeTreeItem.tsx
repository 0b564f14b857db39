import { type ReactNode, useEffect, useRef } from 'react';
import { Link, useLocation } from 'react-router';
import { cn } from '#page/components/classNames.ts';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { zoomOf } from '#page/components/pageZoom.ts';
import { TREE_LINK, TREE_ROW } from '#page/components/tree/treeRow.ts';
import { useViewAddress } from '../../address/useViewAddress.ts';

interface ScopeTreeItemProps {
  to: string;
  title?: string;
  /** Only this very path marks the row, none below it. */
  exact?: boolean;
  className?: string;
  children: ReactNode;
}

const paramOf = (search: string, name: string) => new URLSearchParams(search).get(name) ?? '';

/** A row of one scope. An own account and the same one seen through a grant are two scopes. */
export function ScopeTreeItem({ to, title, exact = false, className, children }: ScopeTreeItemProps) {
  const { close } = useBillsScopeDrawer();
  const { pathname, search } = useLocation();
  const addressOf = useViewAddress();
  const [path = '', query] = to.split('?');
  const active =
    (pathname === path || (!exact && pathname.startsWith(`${path}/`))) &&
    paramOf(search, 'grant') === paramOf(query ?? '', 'grant');

  const row = useRef<HTMLDivElement>(null);
  const wasActive = useRef(false);
  useEffect(() => {
    // On the return to its tab the tree stands where the user has scrolled it.
    if (active && !wasActive.current) bringIntoSight(row.current, row.current?.closest('[data-scope-scroller]'));
    wasActive.current = active;
  }, [active]);
  return (
    <div ref={row} className={cn(TREE_ROW, className)}>
      <Link
        to={addressOf(to, { tab: paramOf(search, 'tab') || null })}
        title={title}
        aria-current={active ? 'page' : undefined}
        draggable={false}
        className={cn(TREE_LINK, 'pl-2')}
        onClick={close}
      >
        {children}
      </Link>
    </div>
  );
}

/**
 * Scrolls `frame` as little as it takes to show the element in it. The browser's own `scrollIntoView` would also scroll
 * what holds the frame, and the Tab key would go on from the element.
 */
function bringIntoSight(element: Element | null | undefined, frame: Element | null | undefined): void {
  if (!element || !frame) return;
  const box = element.getBoundingClientRect();
  const { top, bottom } = frame.getBoundingClientRect();
  if (box.top < top) frame.scrollTop += (box.top - top) / zoomOf(frame);
  else if (box.bottom > bottom) frame.scrollTop += (box.bottom - bottom) / zoomOf(frame);
}
