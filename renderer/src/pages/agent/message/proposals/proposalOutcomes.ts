import type { ProposalOutcome } from './AgentActions.ts';

const KEY = 'qan.agent.proposals';
/** Older ones are forgotten. */
const KEPT = 200;

function readStored(): ReadonlyMap<string, ProposalOutcome> {
  try {
    return new Map(JSON.parse(localStorage.getItem(KEY) ?? '[]') as [string, ProposalOutcome][]);
  } catch {
    return new Map();
  }
}

const isFinal = ({ status }: ProposalOutcome) => status === 'applied' || status === 'cancelled';

let outcomes: ReadonlyMap<string, ProposalOutcome> | undefined;
const listeners = new Set<() => void>();

/** What became of each proposal: once for the whole page, and the final ones beyond it, so that none is applied twice. */
export const proposalOutcomes = {
  get: (): ReadonlyMap<string, ProposalOutcome> => (outcomes ??= readStored()),
  set(proposalId: string, outcome: ProposalOutcome): void {
    outcomes = new Map(proposalOutcomes.get()).set(proposalId, outcome);
    const final = [...outcomes].filter(([, known]) => isFinal(known)).slice(-KEPT);
    try {
      localStorage.setItem(KEY, JSON.stringify(final));
    } catch (error) {
      // A full or refused storage costs the memory of it, not the action.
      console.warn('[agent] what became of a proposal could not be saved', error);
    }
    for (const listener of listeners) listener();
  },
  subscribe: (listener: () => void): (() => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
