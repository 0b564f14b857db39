import { type ReactNode, useEffect, useState } from 'react';
import { agentScope, type HomeScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import { DEFAULT_SCOPE, readSaved, saveScope } from './homeScope.ts';
import { ScopeBar } from './ScopeBar.tsx';
import { scopedPrompt } from './scopedPrompt.ts';

interface ScopeState {
  sessionId: string | null;
  scope: HomeScope;
  /** Arrived while a conversation was open; the new one begins with it. */
  next?: HomeScope;
  /** The last one that arrived. */
  handed?: HomeScope;
}

const scopeOf = (sessionId: string | null, next?: HomeScope): ScopeState => ({
  sessionId,
  scope: readSaved(sessionId) ?? (sessionId ? undefined : next) ?? DEFAULT_SCOPE,
});

const takeOver = (now: ScopeState, handed: HomeScope): ScopeState =>
  now.sessionId ? { ...now, handed, next: handed } : { ...now, handed, scope: handed };

/** What the user changes is their own. */
function withoutOrigin(scope: HomeScope): HomeScope {
  const chosen = { ...scope };
  delete chosen.from;
  return chosen;
}

interface HomeScopeTools {
  aboveInput: ReactNode;
  preparePrompt: (question: string) => string;
  /** The new conversation has got its id, and keeps the scope that it began with. */
  keepFor: (sessionId: string) => void;
}

/** The scope of the agent page's questions, remembered for each conversation. */
export function useHomeScope(sessionId: string | null): HomeScopeTools {
  const { handoff, report } = useAgentScope();
  const [state, setState] = useState(() => scopeOf(sessionId));
  if (state.sessionId !== sessionId) setState(scopeOf(sessionId, state.next));
  else if (handoff && handoff !== state.handed) setState(takeOver(state, handoff));
  useEffect(() => {
    if (handoff) agentScope.setHandoff(null);
  }, [handoff]);

  const { scope } = state;
  const change = (next: HomeScope) => {
    const chosen = withoutOrigin(next);
    setState(now => ({ ...now, scope: chosen }));
    if (sessionId) saveScope(sessionId, chosen);
  };
  return {
    aboveInput: (
      <ScopeBar scope={scope} onChange={change} report={report} onRemoveReport={() => agentScope.setReport(null)} />
    ),
    preparePrompt: question => {
      if (report) agentScope.setReport(null);
      return scopedPrompt(scope, report, question);
    },
    keepFor: created => saveScope(created, scope),
  };
}
