import { useEffect, useState } from 'react';
import { agentScope, type Handoff } from '#page/app/context/agent/agentScope.ts';

/** What another page has handed over: it belongs to the page that opens for it, and to no other that is open. */
export function useHandoff(sessionId: string | null): Handoff | null {
  const [handoff] = useState(() => (sessionId ? null : agentScope.get().handoff));
  useEffect(() => {
    if (handoff && agentScope.get().handoff === handoff) agentScope.setHandoff(null);
  }, [handoff]);
  return handoff;
}
