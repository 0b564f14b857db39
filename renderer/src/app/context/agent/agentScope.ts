import type { PeriodKey } from '#common/period.ts';
import { createStore, useStore } from '#page/components/createStore.ts';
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

/** What the agent page that opens next begins with. */
export interface Handoff {
  scope?: HomeScope;
  question?: string;
}

export interface AgentScopeState {
  handoff: Handoff | null;
  report: ReferenceReport | null;
  /** An analysis for the panel beside the pages. */
  analysisRequest: { id: number; prompt: string } | null;
}

const state = createStore<AgentScopeState>({ handoff: null, report: null, analysisRequest: null });
/** How often the panel was asked to open. */
const panelCalls = createStore(0);
let lastRequest = 0;

const change = (patch: Partial<AgentScopeState>): void => state.set({ ...state.get(), ...patch });

/** What the views hand to the agent. */
export const agentScope = {
  get: state.get,
  subscribe: state.subscribe,
  setHandoff: (handoff: Handoff | null) => change({ handoff }),
  setReport: (report: ReferenceReport | null) => change({ report }),

  /** Has the panel open with a new conversation about this. */
  requestAnalysis(prompt: string): void {
    lastRequest += 1;
    change({ analysisRequest: { id: lastRequest, prompt }, report: null });
    agentScope.openPanel();
  },
  /** The request is being worked on; a later one stays. */
  consumeAnalysis(id: number): void {
    if (state.get().analysisRequest?.id === id) change({ analysisRequest: null });
  },
  openPanel: (): void => panelCalls.set(panelCalls.get() + 1),
  subscribePanelOpen: panelCalls.subscribe,
};

export const useAgentScope = (): AgentScopeState => useStore(agentScope);
