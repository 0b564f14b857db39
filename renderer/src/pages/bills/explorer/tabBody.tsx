import type { ReactNode } from 'react';
import { ExplorerView } from './ExplorerView.tsx';

/** The view of an account's bill that stands under a tab. What another user shared has no views for its owner only. */
export function tabBody(_tab: string, _isShared: boolean): ReactNode {
  return <ExplorerView />;
}
