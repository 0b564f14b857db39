import { useEffect } from 'react';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useCostAgentAsk } from './useCostAgentAsk.ts';
import type { ViewContext } from './ViewContext.ts';

/**
 * Keeps what the agent knows of the calling view in step with it, until the view goes. With nothing the view has
 * nothing to say, and what another part of the page has published stays. Returns what the agent is told.
 */
export function useAgentView(view: ViewContext | null | undefined): ViewContext | null {
  const { setViewContext } = useCostAgentAsk();
  const { rbacAccessId } = useGrant();
  // The same thing may be shared in several ways, each of which covers another part.
  const told = view ? { ...view, ...(rbacAccessId && { accessId: rbacAccessId }) } : null;
  const text = told ? JSON.stringify(told) : '';
  useEffect(() => {
    if (!text) return undefined;
    setViewContext(JSON.parse(text) as ViewContext);
    return () => setViewContext(null);
  }, [text, setViewContext]);
  return told;
}
