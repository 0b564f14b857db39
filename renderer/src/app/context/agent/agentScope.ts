import { useSyncExternalStore } from 'react';
import type { PeriodKey } from '#common/period.ts';
import type { ReferenceReport } from './prompts.ts';

/** What the agent page's questions are about. */
export interface HomeScope {
  kind: 'all' | 'account' | 'domain';
  /** With the name absent for "all". */
  id?: string;
  name?: string;
  /** Provider type of an account. */
  provider?: string;
  /** Empty: not fixed. */
  period: PeriodKey;
  /** Just handed over by the panel beside the bills. */
  from?: 'bills';
}

export interface AgentScopeState {
  handoff: HomeScope | null;
  report: ReferenceReport | null;
  /** A question for the agent page. */
  prompt: string | null;
  /** An analysis for the panel beside the pages. */
  analysisRequest: { id: number; prompt: string } | null;
}

let state: AgentScopeState = { handoff: null, report: null, prompt: null, analysisRequest: null };
let lastRequest = 0;
const listeners = new Set<() => void>();
const panelListeners = new Set<() => void>();

function change(patch: Partial<AgentScopeState>): void {
  state = { ...state, ...patch };
  for (const listener of listeners) listener();
}

function listen(to: Set<() => void>, listener: () => void): () => void {
  to.add(listener);
  return () => void to.delete(listener);
}

/** What the views hand to the agent. */
export const agentScope = {
  get: () => state,
  subscribe: (listener: () => void) => listen(listeners, listener),
  setHandoff: (handoff: HomeScope | null) => change({ handoff }),
  setReport: (report: ReferenceReport | null) => change({ report }),
  setPrompt: (prompt: string | null) => change({ prompt }),

  /** Has the panel open with a new conversation about this. */
  requestAnalysis(prompt: string): void {
    lastRequest += 1;
    change({ analysisRequest: { id: lastRequest, prompt }, report: null });
    agentScope.openPanel();
  },
  /** The request is being worked on; a later one stays. */
  consumeAnalysis(id: number): void {
    if (state.analysisRequest?.id === id) change({ analysisRequest: null });
  },
  openPanel(): void {
    for (const listener of panelListeners) listener();
  },
  subscribePanelOpen: (listener: () => void) => listen(panelListeners, listener),
};

export function useAgentScope(): AgentScopeState {
  return useSyncExternalStore(agentScope.subscribe, agentScope.get);
}
