import type { AgentLimits } from '#bridge/agent.ts';
import { createStore } from '#page/components/createStore.ts';
import { Conversation, type ConversationParts } from './Conversation.ts';

export type ConversationsParts = Omit<ConversationParts, 'onCreated' | 'onRunsChanged'>;

/** What goes on in all conversations, shown or not. */
export interface Activity {
  /** The sessions that are being answered. */
  running: readonly string[];
  /** How many runs have ended so far. */
  endedRuns: number;
  /** What is left of the user's subscription, as last told. */
  limits: AgentLimits | null;
}

/** All conversations of the page. It hears every run of the host, and hands each its own. */
export class Conversations {
  readonly #parts: ConversationParts;
  readonly #known = new Map<string, Conversation>();
  /** Those that await their first question. */
  readonly #drafts = new Set<Conversation>();
  readonly #activity = createStore<Activity>({ running: [], endedRuns: 0, limits: null });

  constructor(parts: ConversationsParts) {
    const { agent, ai } = parts;
    this.#parts = {
      ...parts,
      onCreated: (conversation, sessionId) => {
        this.#drafts.delete(conversation);
        this.#known.set(sessionId, conversation);
      },
      onRunsChanged: () => this.#change({ running: this.#running() }),
    };
    agent.onEvent(event => {
      this.of(event.sessionId).take(event);
      if (event.type === 'limits') this.#change({ limits: event.limits });
      if (event.type === 'done') this.#change({ endedRuns: this.get().endedRuns + 1 });
    });
    agent.onFollowups(({ sessionId, items, loading }) => this.of(sessionId).setFollowups({ items, loading }));
    ai.subscribe(() => {
      const { ready, enabled } = ai.get();
      for (const conversation of [...this.#known.values(), ...this.#drafts]) {
        if (enabled) conversation.drain();
        else if (ready) conversation.stop();
      }
    });
  }

  readonly get = this.#activity.get;
  readonly subscribe = this.#activity.subscribe;

  of(sessionId: string): Conversation {
    const known = this.#known.get(sessionId) ?? new Conversation(this.#parts, sessionId);
    this.#known.set(sessionId, known);
    return known;
  }

  /** A new conversation, which gets its session with its first question. */
  begin(): Conversation {
    return new Conversation(this.#parts, null);
  }

  /** A chat shows it, until it calls the answer. */
  show(conversation: Conversation): () => void {
    if (conversation.get().sessionId === null) this.#drafts.add(conversation);
    const hide = conversation.show();
    return () => {
      hide();
      this.#drafts.delete(conversation);
    };
  }

  #running(): string[] {
    return [...this.#known].filter(([, { isRunning }]) => isRunning).map(([sessionId]) => sessionId);
  }

  #change(patch: Partial<Activity>): void {
    this.#activity.set({ ...this.get(), ...patch });
  }
}
