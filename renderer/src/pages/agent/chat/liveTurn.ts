/*
 * Builds the assistant's turn while its run goes on. updateLiveTurn applies one event after
 * another, closeTurn adds time and cost at the end, and restoreLiveTurn rebuilds the turn from the
 * host's snapshot when a page joins a run midway. All of them return new objects and leave their
 * input as it was. Because snapshot and events can cover the same stretch of text, mergeStream
 * joins the two without doubling it.
 */
import type { ActiveRunSnapshot, AgentEvent, AgentUsage } from '#bridge/agent.ts';
import { emptyAnswer, type Turn, WARNING_MARK } from './turns.ts';

/** The answer after what its run has just told. */
export function updateLiveTurn(turn: Turn, event: AgentEvent): Turn {
  const { text, tools, toolSteps = [], sources = [], thinking = '' } = turn;
  switch (event.type) {
    case 'thinking-delta':
      return { ...turn, thinking: thinking + event.text, thinkingActive: true };
    case 'text-delta':
      return { ...turn, text: text + event.text, thinkingActive: false };
    case 'text-withdrawn':
      return { ...turn, text: text.slice(0, -event.length) };
    case 'tool-call': {
      // The made-up id counts the tools so far: with one known, the next call without an id
      // becomes tool-1.
      const { toolName: name, toolId: id = `tool-${tools.length}`, input } = event;
      const next = { ...turn, thinkingActive: false };
      // A known id means that the same call is told again, so neither its name nor its step is
      // added twice.
      if (!toolSteps.some(step => step.id === id)) {
        return { ...next, tools: [...tools, name], toolSteps: [...toolSteps, { id, name, status: 'running', input }] };
      }
      // A repeat without input must not clear the input that came earlier.
      if (input === undefined) return next;
      return { ...next, toolSteps: toolSteps.map(step => (step.id === id ? { ...step, input } : step)) };
    }
    case 'tool-result': {
      const { toolId, status, output, error } = event;
      // A result whose id matches no step leaves all steps as they are.
      const ended = toolSteps.map(step => (step.id === toolId ? { ...step, status, output, error } : step));
      return { ...turn, thinkingActive: false, toolSteps: ended };
    }
    case 'source':
      // A source told again replaces its earlier self and moves to the end.
      return { ...turn, sources: [...sources.filter(({ id }) => id !== event.source.id), event.source] };
    case 'plan':
      return { ...turn, plan: event.plan };
    case 'block':
      return { ...turn, blocks: [...turn.blocks, event.block], thinkingActive: false };
    case 'error': {
      const message = WARNING_MARK + event.message;
      return {
        ...turn,
        text: text ? `${text}\n\n${message}` : message,
        error: true,
        relogin: event.relogin ?? turn.relogin,
      };
    }
    case 'notice':
      return { ...turn, notice: event.message };
    // Named one by one instead of by a default, so that under strict null checks the compiler
    // points out an event type that has no case.
    case 'browse':
    case 'usage':
    case 'limits':
    case 'prompt':
    case 'done':
      return turn;
  }
}

export interface End {
  startedAt: number;
  usage: AgentUsage | null;
  /**
   * By the same clock as startedAt: from 1000 to 3500 makes 2500 ms elapsed.
   */
  now: number;
}

/** The answer once its run is over. */
export const closeTurn = (turn: Turn, { startedAt, usage, now }: End): Turn => ({
  ...turn,
  thinkingActive: false,
  elapsedMs: now - startedAt,
  tokens: usage?.totalTokens,
  costUsd: usage?.costUsd,
  at: now,
});

/** Joins a text as it stood at one moment with what was received of it around that moment. */
export function mergeStream(snapshot: string, received: string): string {
  // An empty text is part of every text, so with nothing received the snapshot comes back.
  if (snapshot.includes(received)) return snapshot;
  if (received.includes(snapshot)) return received;
  // Tries the longest overlap first: "abc" and "bcd" share "bc" and give "abcd". A shorter match
  // found first could double a repeated passage.
  for (let overlap = Math.min(snapshot.length, received.length); overlap > 0; overlap--) {
    if (snapshot.endsWith(received.slice(0, overlap))) return snapshot + received.slice(overlap);
  }
  return snapshot + received;
}

/** Without the answers at the end that a run begun later replaces. */
export function withoutReplacedAnswers(turns: readonly Turn[], startedAt: number): readonly Turn[] {
  // A question ends the search, and so does an answer without a time, which counts as current. If
  // neither is found, the index is -1 and no turn is left.
  const last = turns.findLastIndex(({ role, at = Infinity }) => role === 'user' || at >= startedAt);
  return turns.slice(0, last + 1);
}

/**
 * At equal length the host's list wins, as its entries may be further on.
 */
const longer = <T>(told: T[], known: T[] = []): T[] => (told.length >= known.length ? told : known);

/** A conversation with the answer that is being written, after what the host says of it. */
export function restoreLiveTurn(turns: readonly Turn[], run: ActiveRunSnapshot): readonly Turn[] {
  const kept = withoutReplacedAnswers(turns, run.startedAt);
  const last = kept.at(-1);
  // Being the same object as last tells the return below whether to replace the final turn or to
  // append one.
  const previous = last?.role === 'assistant' ? last : emptyAnswer();
  const live: Turn = {
    role: 'assistant',
    text: mergeStream(run.text, previous.text),
    thinking: mergeStream(run.thinking, previous.thinking ?? ''),
    thinkingActive: run.thinkingActive,
    tools: longer(run.tools, previous.tools),
    toolSteps: longer(run.toolSteps, previous.toolSteps),
    sources: longer(run.sources, previous.sources),
    blocks: longer(run.blocks, previous.blocks),
    plan: run.plan ?? previous.plan,
  };
  return [...(previous === last ? kept.slice(0, -1) : kept), live];
}
