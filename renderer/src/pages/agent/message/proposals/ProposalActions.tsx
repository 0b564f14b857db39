import { type ReactNode, useMemo } from 'react';
import { errorMessage } from '#page/api/errorMessage.ts';
import { type AgentActions, AgentActionsContext } from './AgentActions.ts';
import type { ProposalBlockSpec } from '#bridge/agent.ts';
import { applyProposal } from './applyProposal.ts';
import { isAllocation, openDomain } from './openDomain.ts';
import { useStore } from '#page/components/createStore.ts';
import { proposalOutcomes } from './proposalOutcomes.ts';

interface ProposalActionsProps {
  /** Address of the page beside the conversation. */
  path: string | undefined;
  children: ReactNode;
}

/** Lets the agent's proposals be confirmed while the page beside them is one of cost allocation. */
export function ProposalActions({ path = '', children }: ProposalActionsProps) {
  const outcomes = useStore(proposalOutcomes);
  const isOffered = isAllocation(path);
  const open = openDomain(path);
  const actions = useMemo<AgentActions | null>(() => {
    if (!isOffered) return null;
    // Another organisation may have been opened meanwhile.
    const domainOf = ({ domainId = open }: ProposalBlockSpec) => domainId;
    return {
      outcomes,
      domainOf,
      cancel: id => proposalOutcomes.set(id, { status: 'cancelled' }),
      apply: proposal => {
        const { proposalId, apply } = proposal;
        proposalOutcomes.set(proposalId, { status: 'pending' });
        applyProposal(apply, domainOf(proposal)).then(
          () => proposalOutcomes.set(proposalId, { status: 'applied' }),
          (error: unknown) =>
            proposalOutcomes.set(proposalId, { status: 'failed', message: errorMessage(error) || String(error) }),
        );
      },
    };
  }, [isOffered, open, outcomes]);
  return <AgentActionsContext value={actions}>{children}</AgentActionsContext>;
}
