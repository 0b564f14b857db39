import { useEffect } from 'react';
import { useCostAgentAsk } from './useCostAgentAsk.ts';
import type { ViewContext } from './ViewContext.ts';

/**
 * Keeps what the agent knows of the calling view in step with it, until the view goes. With nothing the view has
 * nothing to say, and what another part of the page has published stays. Returns what the agent is told.
 */
export function useAgentView(view: ViewContext | null | undefined): ViewContext | null {
  const { setViewContext } = useCostAgentAsk();
  const text = view ? JSON.stringify(view) : '';
  useEffect(() => {
    if (!text) return undefined;
    setViewContext(JSON.parse(text) as ViewContext);
    return () => setViewContext(null);
  }, [text, setViewContext]);
  return view ?? null;
}
