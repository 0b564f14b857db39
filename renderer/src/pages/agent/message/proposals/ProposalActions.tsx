import { type ReactNode, useMemo } from 'react';
import { errorMessage } from '#page/api/errorMessage.ts';
import { type AgentActions, AgentActionsContext } from './AgentActions.ts';
import { applyProposal } from './applyProposal.ts';
import { useStore } from '#page/components/createStore.ts';
import { proposalOutcomes } from './proposalOutcomes.ts';

const ALLOCATION = /^\/allocation(?:\/domain\/([^/?#]+))?(?:[/?#]|$)/;

interface ProposalActionsProps {
  /** Address of the page beside the conversation. */
  path: string | undefined;
  children: ReactNode;
}

/** Lets the agent's proposals be confirmed while the page beside them is one of cost allocation. */
export function ProposalActions({ path = '', children }: ProposalActionsProps) {
  const outcomes = useStore(proposalOutcomes);
  const page = ALLOCATION.exec(path);
  const isOffered = page !== null;
  const domainId = page?.[1] && decodeURIComponent(page[1]);
  const actions = useMemo<AgentActions | null>(() => {
    if (!isOffered) return null;
    return {
      outcomes,
      cancel: id => proposalOutcomes.set(id, { status: 'cancelled' }),
      apply: ({ proposalId, apply }) => {
        proposalOutcomes.set(proposalId, { status: 'pending' });
        applyProposal(apply, domainId).then(
          () => proposalOutcomes.set(proposalId, { status: 'applied' }),
          (error: unknown) =>
            proposalOutcomes.set(proposalId, { status: 'failed', message: errorMessage(error) || String(error) }),
        );
      },
    };
  }, [isOffered, domainId, outcomes]);
  return <AgentActionsContext value={actions}>{children}</AgentActionsContext>;
}
