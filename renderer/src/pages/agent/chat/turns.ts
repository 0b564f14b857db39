import type { AgentBlock, AgentPlan, AgentSource, AgentUsage, StoredMessage, ToolStep } from '#bridge/agent.ts';

/** Stands before an error in an answer's text. */
export const WARNING_MARK = '\u26a0\ufe0f ';

/** One question or one answer of a conversation, as the page shows it. Never changed, only replaced. */
export interface Turn {
  /** The stored message that it was read from. */
  id?: string;
  role: 'user' | 'assistant';
  /** The question as it was sent, or the answer so far. An error stands in it behind the warning mark. */
  text: string;
  /** Names of the tools that were called, in that order. */
  tools: string[];
  toolSteps?: ToolStep[];
  /** Each id once. */
  sources?: AgentSource[];
  plan?: AgentPlan;
  thinking?: string;
  /** The agent reasons at this moment. */
  thinkingActive?: boolean;
  blocks: AgentBlock[];
  error?: boolean;
  /** The command-line tool whose sign-in expired during this answer. */
  relogin?: 'claude' | 'codex';
  /** What the host last told of the running answer: that it stalls. */
  notice?: string;
  elapsedMs?: number;
  tokens?: number;
  /** US dollars. */
  costUsd?: number;
  /** When the answer was finished, or the message stored: milliseconds since the epoch. */
  at?: number;
  /** Pictures sent with a question, as data URLs. The store doesn't keep them. */
  images?: string[];
  /** Names of the documents that were sent with a question. The store doesn't keep them either. */
  docNames?: string[];
}

/** The answer that is being written, as far as it is measured meanwhile. */
export interface LiveMeters {
  /** Milliseconds since the epoch. */
  startedAt: number;
  /** What the run has used so far. */
  usage?: AgentUsage;
}

export const emptyAnswer = (): Turn => ({ role: 'assistant', text: '', tools: [], blocks: [] });

export function toTurn(message: StoredMessage): Turn {
  const { id, role, content, tools, toolSteps, sources, plan, thinking, blocks } = message;
  const { error, relogin, elapsedMs, tokens, costUsd, createdAt } = message;
  const answer = { toolSteps, sources, plan, thinking, error, relogin, elapsedMs, tokens, costUsd };
  return { id, role, text: content, tools, blocks, ...answer, at: createdAt };
}

/** Neither text nor blocks. */
export const isBlank = ({ text, blocks }: Turn): boolean => !text && blocks.length === 0;

/**
 * The list to show once a conversation has been read again. The store may be behind, and it holds no pictures; what is
 * shown from it already stays as it is, so that nothing is drawn anew.
 */
export function reconcileSavedTurns(shown: readonly Turn[], saved: readonly Turn[]): readonly Turn[] {
  if (saved.length < shown.length) return shown;
  return saved.map((turn, index) => {
    const before = shown[index];
    if (before?.role !== turn.role) return turn;
    if (before.id !== undefined && before.id === turn.id) return before;
    if (turn.role === 'user') {
      return turn.text === before.text ? { ...turn, images: before.images, docNames: before.docNames } : turn;
    }
    if (saved.length > shown.length) return turn;
    return isBlank(turn) && !isBlank(before) ? before : turn;
  });
}

export const newRunId = (): string => `run_${Date.now()}_${Math.random().toString(36).slice(2, 8)}`;
