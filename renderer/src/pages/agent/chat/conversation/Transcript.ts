import type { ActiveRunSnapshot, AgentEvent } from '#bridge/agent.ts';
import { closeTurn, type End, restoreLiveTurn, updateLiveTurn, withoutReplacedAnswers } from '../liveTurn.ts';
import { emptyAnswer, isBlank, reconcileSavedTurns, type Turn } from '../turns.ts';

/** The turns of one conversation: what has been said, and behind it the answer that is being written. */
export class Transcript {
  #past: readonly Turn[] = [];
  #answer: Turn | null = null;
  #turns: readonly Turn[] = [];

  /** The same list until something changes. */
  get turns(): readonly Turn[] {
    return this.#turns;
  }

  /** A new question with the beginning of its answer. */
  ask(question: Turn): void {
    this.#set([...this.#past, question], emptyAnswer());
  }

  /** The question once its attachments are known. */
  completeQuestion(parts: Pick<Turn, 'text' | 'images' | 'docNames'>): void {
    this.#set([...this.#past.slice(0, -1), { ...this.#past.at(-1)!, ...parts }], this.#answer);
  }

  /** As if the last question had not been asked. */
  withdrawQuestion(): void {
    this.#set(this.#past.slice(0, -1), null);
  }

  /** A new answer in place of the last one. */
  answerAnew(): void {
    const isAnswered = this.#past.at(-1)?.role === 'assistant';
    this.#set(isAnswered ? this.#past.slice(0, -1) : this.#past, emptyAnswer());
  }

  take(event: AgentEvent): void {
    this.#set(this.#past, updateLiveTurn(this.#answer ?? emptyAnswer(), event));
  }

  /** The answer as the host has it, joined with what has arrived of it here. */
  restore(run: ActiveRunSnapshot): void {
    this.#set(this.#past, restoreLiveTurn(this.#answer ? [this.#answer] : [], run).at(-1)!);
  }

  /** Ends the answer. False: nothing has arrived of it. */
  close(end: End): boolean {
    if (!this.#answer) return false;
    const answer = closeTurn(this.#answer, end);
    this.#set([...this.#past, answer], null);
    return !isBlank(answer);
  }

  /** The conversation as it is stored. With a run that goes on, its answer stays behind that. */
  takeStored(stored: readonly Turn[], runStartedAt?: number): void {
    const saved = runStartedAt === undefined ? stored : withoutReplacedAnswers(stored, runStartedAt);
    const answer = runStartedAt === undefined ? null : this.#answer;
    this.#set(saved.length < this.#past.length ? saved : reconcileSavedTurns(this.#past, saved), answer);
  }

  #set(past: readonly Turn[], answer: Turn | null): void {
    this.#past = past;
    this.#answer = answer;
    this.#turns = answer ? [...past, answer] : past;
  }
}
