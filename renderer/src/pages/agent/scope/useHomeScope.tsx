import { type ReactNode, useState } from 'react';
import { agentScope, type HomeScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import { DEFAULT_SCOPE, readSaved, saveScope } from './homeScope.ts';
import { ScopeBar } from './ScopeBar.tsx';
import { scopedPrompt } from './scopedPrompt.ts';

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

/** The scope of the agent page's questions, remembered for each conversation. `first`: of the one that the page begins. */
export function useHomeScope(sessionId: string | null, first?: HomeScope): HomeScopeTools {
  const { report } = useAgentScope();
  const [state, setState] = useState(() => ({ sessionId, scope: readSaved(sessionId) ?? first ?? DEFAULT_SCOPE }));
  if (state.sessionId !== sessionId) setState({ sessionId, scope: readSaved(sessionId) ?? DEFAULT_SCOPE });

  const { scope } = state;
  const change = (next: HomeScope) => {
    const chosen = withoutOrigin(next);
    setState({ sessionId, scope: chosen });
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
