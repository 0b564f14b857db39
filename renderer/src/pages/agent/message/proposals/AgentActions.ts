import { createContext, use } from 'react';
import type { ProposalBlockSpec } from '#bridge/agent.ts';

export type ProposalOutcome =
  | { status: 'idle' | 'pending' | 'cancelled' }
  | { status: 'applied'; rulesetName?: string }
  | { status: 'failed'; message: string };

/** Who can carry out what the agent proposes. */
export interface AgentActions {
  /** Whether it is known where the proposal belongs. */
  canApply: (proposal: ProposalBlockSpec) => boolean;
  /** Id of the organisation that would be changed; none when one is to be opened first. */
  domainOf: (proposal: ProposalBlockSpec) => string | undefined;
  apply: (proposal: ProposalBlockSpec) => void;
  cancel: (proposalId: string) => void;
}

export const AgentActionsContext = createContext<AgentActions | null>(null);

/** Null where proposals can only be read. */
export const useAgentActions = (): AgentActions | null => use(AgentActionsContext);
