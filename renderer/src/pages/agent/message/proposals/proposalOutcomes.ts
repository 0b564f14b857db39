import type { ProposalOutcome } from './AgentActions.ts';

const KEY = 'qan.agent.proposals';
/** Older ones are forgotten. */
const KEPT = 200;

function readStored(): [string, ProposalOutcome][] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? (stored as [string, ProposalOutcome][]) : [];
  } catch {
    return [];
  }
}

const isFinal = ({ status }: ProposalOutcome) => status === 'applied' || status === 'cancelled';

let outcomes: ReadonlyMap<string, ProposalOutcome> | undefined;
const listeners = new Set<() => void>();

/** What became of each proposal: once for the whole page, and the final ones beyond it, so that none is applied twice. */
export const proposalOutcomes = {
  get: (): ReadonlyMap<string, ProposalOutcome> => (outcomes ??= new Map(readStored())),
  set(proposalId: string, outcome: ProposalOutcome): void {
    outcomes = new Map(proposalOutcomes.get()).set(proposalId, outcome);
    const final = [...outcomes].filter(([, known]) => isFinal(known)).slice(-KEPT);
    localStorage.setItem(KEY, JSON.stringify(final));
    for (const listener of listeners) listener();
  },
  subscribe: (listener: () => void): (() => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
