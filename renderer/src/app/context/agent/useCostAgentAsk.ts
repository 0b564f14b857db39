import { useContext, useMemo } from 'react';
import { useLocation } from 'react-router';
import { ShownTabContext } from '../TabsContext.tsx';
import { publishView } from './currentPageScope.ts';
import type { ViewContext } from './ViewContext.ts';

export interface CostAgentAsk {
  /** Changes with the tab and its address; the agent panel forms the same key. */
  contextKey: string;
  /** Publishes what the view shows, or with nothing takes it back. */
  setViewContext: (view: ViewContext | null | undefined) => void;
}

export function useCostAgentAsk(): CostAgentAsk {
  const tabId = useContext(ShownTabContext)?.activeId ?? '';
  const { pathname, search } = useLocation();
  const contextKey = `${tabId}:${pathname}${search}`;
  return useMemo(() => ({ contextKey, setViewContext: view => publishView(contextKey, view) }), [contextKey]);
}
