import type { ReactNode } from 'react';
import { Link, useLocation } from 'react-router';
import { useBillsScopeDrawer } from '#page/components/BillsScopeDrawerContext.ts';
import { TREE_LINK } from '#page/components/tree/treeRow.ts';
import { useViewAddress } from '../../address/useViewAddress.ts';

interface ScopeTreeLinkProps {
  /** With the grant under which the scope is shared. */
  to: string;
  title: string;
  children: ReactNode;
}

/** The link of an organisation's or cost centre's row; it is marked as long as one below it is open. */
export function ScopeTreeLink({ to, title, children }: ScopeTreeLinkProps) {
  const { close } = useBillsScopeDrawer();
  const { pathname, search } = useLocation();
  const addressOf = useViewAddress();
  const [path = ''] = to.split('?');
  const below = pathname.startsWith(`${path}/`) ? 'true' : undefined;
  // An account's explorer says nothing about an organisation: that opens on its home view.
  const tab = new URLSearchParams(search).get('tab');
  return (
    <Link
      to={addressOf(to, { tab: tab === 'explorer' ? null : tab })}
      title={title}
      aria-current={pathname === path ? 'page' : below}
      draggable={false}
      className={TREE_LINK}
      onClick={close}
    >
      {children}
    </Link>
  );
}
