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
}

const scopeOf = (sessionId: string | null, handed?: HomeScope): ScopeState => ({
  sessionId,
  scope: readSaved(sessionId) ?? (sessionId ? undefined : handed) ?? DEFAULT_SCOPE,
});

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

  useEffect(() => {
    if (!handoff) return;
    setState(now => (now.sessionId ? { ...now, next: handoff } : { ...now, scope: handoff }));
    agentScope.setHandoff(null);
  }, [handoff]);

  const { scope } = state;
  const change = ({ from: _, ...chosen }: HomeScope) => {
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
