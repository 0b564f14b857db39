import type { AgentEngines } from '../dispatch/engineDispatch.ts';

/** Engines of which a test plays some; a call of any other fails. */
export function scriptedEngines(played: Partial<AgentEngines>): AgentEngines {
  const missing = (name: string) => () => Promise.reject(new Error(`The test plays no ${name}`));
  return {
    runClaudeAgent: missing('runClaudeAgent'),
    runCodexAgent: missing('runCodexAgent'),
    runCodeBuddyAgent: missing('runCodeBuddyAgent'),
    runApiAgent: missing('runApiAgent'),
    completeOnce: missing('completeOnce'),
    completeOnceCodex: missing('completeOnceCodex'),
    completeOnceApi: missing('completeOnceApi'),
    ...played,
  };
}
