import { createStore } from '#page/components/createStore.ts';
import { recallJson, remember } from '#page/config/remembered.ts';
import type { ProposalOutcome } from './AgentActions.ts';

const KEY = 'qan.agent.proposals';
/** Older ones are forgotten. */
const KEPT = 200;

function readStored(): ReadonlyMap<string, ProposalOutcome> {
  try {
    return new Map((recallJson(KEY) ?? []) as [string, ProposalOutcome][]);
  } catch {
    return new Map();
  }
}

const isFinal = ({ status }: ProposalOutcome) => status === 'applied' || status === 'cancelled';

const { get, set, subscribe } = createStore(readStored());

/** What became of each proposal: once for the whole page, and the final ones beyond it, so that none is applied twice. */
export const proposalOutcomes = {
  get,
  subscribe,
  set(proposalId: string, outcome: ProposalOutcome): void {
    const outcomes = new Map(get()).set(proposalId, outcome);
    remember(KEY, JSON.stringify([...outcomes].filter(([, known]) => isFinal(known)).slice(-KEPT)));
    set(outcomes);
  },
};
