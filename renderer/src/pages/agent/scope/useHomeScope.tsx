import { type ReactNode, useContext, useEffect, useState } from 'react';
import { agentScope, type HomeScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import { ShownTabContext } from '#page/app/context/TabsContext.tsx';
import { TYPED_QUESTION } from '../chat/useChat.ts';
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

const KEPT = 'scope of the typed question';

interface ScopeInForce {
  sessionId: string | null;
  scope: HomeScope;
}

/** The scope of the agent page's questions, remembered for each conversation. `first`: of the one that the page begins. */
export function useHomeScope(sessionId: string | null, first?: HomeScope): HomeScopeTools {
  const { report } = useAgentScope();
  // A question that waits while another page is looked at in the tab stays about what was chosen for it.
  const kept = useContext(ShownTabContext)?.kept;
  const [state, setState] = useState<ScopeInForce>(() => {
    const left = kept?.get(KEPT) as ScopeInForce | undefined;
    const unsent = kept?.get(TYPED_QUESTION) && left?.sessionId === sessionId ? left.scope : undefined;
    return { sessionId, scope: readSaved(sessionId) ?? first ?? unsent ?? DEFAULT_SCOPE };
  });
  if (state.sessionId !== sessionId) setState({ sessionId, scope: readSaved(sessionId) ?? DEFAULT_SCOPE });
  useEffect(() => void kept?.set(KEPT, state), [kept, state]);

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
