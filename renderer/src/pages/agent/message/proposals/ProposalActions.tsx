import { type ReactNode, useMemo } from 'react';
import { errorMessage } from '#page/api/errorMessage.ts';
import { untilStored } from '#page/api/unstored.ts';
import { type AgentActions, AgentActionsContext } from './AgentActions.ts';
import type { ProposalBlockSpec } from '#bridge/agent.ts';
import { cellText } from '../blocks/blockData.ts';
import { applyProposal } from './applyProposal.ts';
import { isAllocation, openDomain } from './openDomain.ts';
import { proposalOutcomes } from './proposalOutcomes.ts';

interface ProposalActionsProps {
  /** Address of the page beside the conversation, if there is one. */
  path?: string | undefined;
  children: ReactNode;
}

/**
 * Lets the agent's proposals be confirmed: those that name their organisation anywhere, the others beside a page of cost
 * allocation.
 */
export function ProposalActions({ path = '', children }: ProposalActionsProps) {
  const isBeside = isAllocation(path);
  const open = openDomain(path);
  const actions = useMemo<AgentActions>(() => {
    // Another organisation may have been opened meanwhile.
    const domainOf = ({ domainId = open }: ProposalBlockSpec) => domainId;
    return {
      canApply: ({ apply, domainId }) => isBeside || !!apply?.newDomain || !!domainId,
      domainOf,
      cancel: id => proposalOutcomes.set(id, { status: 'cancelled' }),
      apply: proposal => {
        const { proposalId } = proposal;
        proposalOutcomes.set(proposalId, { status: 'pending' });
        const applying = applyProposal(proposal, domainOf(proposal));
        untilStored(applying, { name: cellText(proposal.title) });
        applying.then(
          () => proposalOutcomes.set(proposalId, { status: 'applied' }),
          (error: unknown) =>
            proposalOutcomes.set(proposalId, { status: 'failed', message: errorMessage(error) || String(error) }),
        );
      },
    };
  }, [isBeside, open]);
  return <AgentActionsContext value={actions}>{children}</AgentActionsContext>;
}
