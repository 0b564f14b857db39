import type {
  ActiveRunSnapshot,
  AgentEvent,
  AgentPromptRequest,
  AgentPromptResponse,
  AgentRunResult,
  AgentUsage,
  SessionMeta,
} from '#bridge/agent.ts';
import type { Bridge } from '#bridge/index.ts';
import { readAnswer } from '#page/api/readAnswer.ts';
import { type Unstored, unstored } from '#page/api/unstored.ts';
import type { AiSwitch } from '#page/app/context/AiSwitch.ts';
import { createStore, type Store } from '#page/components/createStore.ts';
import { i18n } from '#page/config/i18n.ts';
import { prepareAttachments } from '../../attachments/prepareAttachments.ts';
import { type LiveMeters, newRunId, toTurn, type Turn } from '../turns.ts';
import type { Question } from './question.ts';
import { Transcript } from './Transcript.ts';

export interface Clock {
  /** Milliseconds since the epoch. */
  now: () => number;
  /** Calls back when it is time to draw what has come together. */
  soon: (then: () => void) => void;
}

/** What all conversations of the page have in common. */
export interface ConversationParts {
  agent: Bridge['agent'];
  clock: Clock;
  ai: Pick<AiSwitch, 'get' | 'subscribe'>;
  /** Of the interface. */
  language: () => string;
  /** In which the pages show amounts of several accounts. */
  currency: () => string;
  /** The first question has begun a session. */
  onCreated: (conversation: Conversation, sessionId: string) => void;
  onRunsChanged: () => void;
}

export interface ConversationState {
  /** None before the first question. */
  sessionId: string | null;
  /** The session that the first question has begun. */
  created: SessionMeta | null;
  turns: readonly Turn[];
  /** The stored messages are being read, and what is shown may not be all. */
  loading: boolean;
  /** Why they could not be read. */
  failure: unknown;
  /** Given while an answer is being written, or about to be. */
  live: LiveMeters | null;
  /** What the agent waits for. */
  prompts: readonly AgentPromptRequest[];
  /** The questions that wait for their turn. */
  queue: readonly Question[];
  /** One of them could not be sent; the queue waits for the user. */
  isPaused: boolean;
  followups: { items: readonly string[]; loading: boolean };
  /** Of the latest run. */
  usage: AgentUsage | null;
}

interface Run {
  runId: string;
  startedAt: number;
  /**
   * The conversation is read from the store when the run has ended: the run began in another window, or replaces an
   * answer.
   */
  rereads: boolean;
  /** Stopped by the user, while the host still winds it down. */
  isStopped: boolean;
}

const NO_FOLLOWUPS = { items: [], loading: false };

/**
 * One conversation with its run and its queue, for as long as the page lives: chats come and go, and several may show
 * it at once. Every question passes through the queue, which is taken from in one place alone, so that none is lost,
 * sent twice or answered elsewhere.
 *
 * A question goes from `queue` to `#starting`, while its attachments are read and its session is made, and becomes a
 * `#run` when it is sent. A run may also have begun in another window, or before this page: then it is adopted.
 */
export class Conversation {
  readonly #parts: ConversationParts;
  readonly #transcript = new Transcript();
  readonly #shown: Store<ConversationState>;
  /** Until its session exists and its attachments are read. */
  #starting: Question | null = null;
  /** Nobody but the page knows the questions that haven't been sent: who leaves it is told. */
  #unsent: Unstored | undefined;
  #creating: Promise<SessionMeta> | null = null;
  #run: Run | null = null;
  readonly #endedRuns = new Set<string>();
  #reading: object | null = null;
  /** The transcript holds every stored message. */
  #isWhole: boolean;
  #viewers = 0;
  #isDrawingDue = false;

  constructor(parts: ConversationParts, sessionId: string | null) {
    this.#parts = parts;
    this.#isWhole = sessionId === null;
    this.#shown = createStore<ConversationState>({
      sessionId,
      created: null,
      turns: [],
      loading: !this.#isWhole,
      failure: null,
      live: null,
      prompts: [],
      queue: [],
      isPaused: false,
      followups: NO_FOLLOWUPS,
      usage: null,
    });
  }

  readonly get = (): ConversationState => this.#shown.get();

  readonly subscribe = (listener: () => void): (() => void) => this.#shown.subscribe(listener);

  get #state(): ConversationState {
    return this.#shown.get();
  }

  /**
   * Called by every chat that shows the conversation; the returned function ends that. Questions that wait are answered
   * also while nobody looks.
   */
  show(): () => void {
    this.#viewers += 1;
    const isFollowed = this.#viewers > 1 || this.#run !== null;
    // The store doesn't know a question that is about to be sent.
    if (this.#starting || (this.#isWhole && isFollowed)) this.drain();
    else void this.read();
    return () => void (this.#viewers -= 1);
  }

  /** Before it is known whether AI is on, the question waits for that. */
  ask(question: Question): void {
    const { ready, enabled } = this.#parts.ai.get();
    if (ready && !enabled) {
      question.asker.takeBack(question);
      return;
    }
    this.#change({ queue: [...this.#state.queue, question], isPaused: false });
    this.drain();
  }

  cancelQueued(question: Question): void {
    this.#change({ queue: this.#state.queue.filter(other => other !== question) });
  }

  /** Goes on after a question that could not be sent. */
  resume(): void {
    this.#change({ isPaused: false });
    this.drain();
  }

  /** Sends the next question if its time has come. */
  drain(): void {
    const [next, ...queue] = this.#state.queue;
    const isFree = !this.#run && !this.#starting && !this.#reading;
    if (!next || !isFree || this.#state.isPaused || !this.#parts.ai.get().enabled) return;
    this.#change({ queue });
    void this.#send(next);
  }

  /**
   * Ends the answer where it is, and empties the queue. Who has typed a correction stops the answer to get to it: what waited
   * returns to the input.
   */
  stop(): void {
    if (this.#starting) this.#withdraw(this.#starting, true);
    const { queue } = this.#state;
    queue[0]?.asker.takeBack({
      ...queue[0],
      text: queue.map(({ text }) => text).join('\n'),
      attachments: queue.flatMap(({ attachments }) => attachments),
    });
    if (this.#run && !this.#run.isStopped) {
      this.#run.isStopped = true;
      // A host that can't be reached has nothing to stop.
      this.#parts.agent.cancel(this.#run.runId).catch(() => undefined);
    }
    this.#change({ queue: [], isPaused: false, live: null, prompts: [] });
    this.#parts.onRunsChanged();
  }

  get isRunning(): boolean {
    return this.#run !== null && !this.#run.isStopped;
  }

  get canRegenerate(): boolean {
    const { sessionId, queue, turns, loading } = this.#state;
    return !this.#run && !this.#starting && !loading && sessionId !== null && !queue.length && turns.length > 0;
  }

  async regenerate(): Promise<void> {
    const { sessionId } = this.#state;
    if (!sessionId || !this.canRegenerate || !this.#parts.ai.get().enabled) return;
    this.#reading = null;
    this.#transcript.answerAnew();
    this.#awaitAnswer();
    const run = this.#begin(true);
    const params = { runId: run.runId, sessionId, ...this.#manner() };
    await this.#follow(run, this.#parts.agent.regenerate(params));
  }

  /** How the user wants to be answered. */
  #manner() {
    return { language: this.#parts.language(), currency: this.#parts.currency() };
  }

  /** Answers what the agent waits for; fails when that can't be delivered. */
  async respond(promptId: string, response: AgentPromptResponse): Promise<void> {
    await this.#parts.agent.respondPrompt(promptId, response);
    this.#change({ prompts: this.#state.prompts.filter(prompt => prompt.promptId !== promptId) });
  }

  setFollowups(followups: ConversationState['followups']): void {
    this.#change({ followups });
  }

  /** Takes what a run of this conversation tells. */
  take(event: AgentEvent): void {
    if (this.#endedRuns.has(event.runId)) return;
    if (event.type === 'done') {
      this.#end(event.runId);
      return;
    }
    if (!this.#run && !this.#starting) {
      this.#adopt({ runId: event.runId, startedAt: this.#parts.clock.now() });
      this.#isWhole = false;
      if (this.#viewers > 0 && !this.#reading) void this.read();
    }
    // Another run than ours: the host will refuse ours, and then that one is read.
    if (this.#run?.runId !== event.runId) return;
    if (event.type === 'prompt') this.#change({ prompts: [...this.#state.prompts, event.request] });
    else if (event.type === 'usage') {
      const { live } = this.#state;
      this.#change({ usage: event.usage, live: live && { ...live, usage: event.usage } });
    } else {
      this.#transcript.take(event);
      this.#drawSoon();
    }
  }

  /** Shows what the store holds, and follows the run that the host has in hand. */
  async read(): Promise<void> {
    const { sessionId } = this.#state;
    if (!sessionId) {
      this.drain();
      return;
    }
    const { activeRun, sessions } = this.#parts.agent;
    const reading = {};
    this.#reading = reading;
    this.#change({ loading: !this.#isWhole, failure: null });
    let run: ActiveRunSnapshot | null = null;
    let failure: unknown = null;
    try {
      // The running answer is asked for first: if the run ends in between, its answer is in the store by then.
      const active = activeRun(sessionId);
      const stored = readAnswer(sessions.get(sessionId));
      stored.catch(() => undefined);
      run = await active;
      if (this.#reading !== reading) return;
      // At once: what is told from here on isn't in the snapshot.
      if (run && !this.#endedRuns.has(run.runId)) this.#adopt(run, run);
      const messages = await stored;
      if (this.#reading !== reading) return;
      this.#transcript.takeStored(messages.map(toTurn), this.#run?.startedAt);
      this.#isWhole = true;
    } catch (error) {
      if (this.#reading !== reading) return;
      failure = error;
    }
    this.#reading = null;
    if (run && this.#endedRuns.has(run.runId)) return this.read();
    this.#change({ loading: false, failure });
    this.drain();
  }

  async #send(question: Question): Promise<void> {
    this.#starting = question;
    const { prompt, attachments, engine, surface, domainId } = question;
    this.#transcript.ask({ role: 'user', text: prompt, tools: [], blocks: [] });
    this.#awaitAnswer();
    const { preamble, images, docs, shown } = await prepareAttachments(attachments, engine);
    if (this.#starting !== question) return;
    this.#transcript.completeQuestion({ text: preamble + prompt, ...shown });
    let sessionId: string;
    try {
      sessionId = this.#state.sessionId ?? (await this.#create(question));
    } catch (error) {
      if (this.#starting === question) this.#fail(question, 'create', error);
      return;
    }
    if (this.#starting !== question) return;
    const run = this.#begin(!this.#isWhole);
    const about = { surface, domainId };
    const params = {
      runId: run.runId,
      sessionId,
      prompt: preamble + prompt,
      ...this.#manner(),
      ...about,
      images,
      docs,
    };
    await this.#follow(run, this.#parts.agent.send(params), question);
  }

  /** Once, also when the question that began it was stopped meanwhile. */
  async #create({ title, ephemeral }: Question): Promise<string> {
    this.#creating ??= this.#parts.agent.sessions.create(title, { ephemeral });
    try {
      const created = await this.#creating;
      if (!this.#state.sessionId) {
        this.#change({ sessionId: created.id, created });
        this.#parts.onCreated(this, created.id);
      }
      return created.id;
    } finally {
      this.#creating = null;
    }
  }

  /** Shows that an answer is awaited, before its run has begun. */
  #awaitAnswer(): void {
    const live = { startedAt: this.#parts.clock.now() };
    this.#change({ live, usage: null, prompts: [], followups: NO_FOLLOWUPS });
  }

  #begin(rereads: boolean): Run {
    const run = { runId: newRunId(), startedAt: this.#state.live!.startedAt, rereads, isStopped: false };
    this.#starting = null;
    this.#noteUnsent();
    this.#run = run;
    this.#parts.onRunsChanged();
    return run;
  }

  /** Follows a run that began elsewhere, or before this page. */
  #adopt({ runId, startedAt }: Pick<Run, 'runId' | 'startedAt'>, snapshot?: ActiveRunSnapshot): void {
    const isStopped = this.#run?.runId === runId && this.#run.isStopped;
    this.#run = { runId, startedAt, rereads: true, isStopped };
    if (snapshot) this.#transcript.restore(snapshot);
    const { live } = this.#state;
    if (!isStopped) this.#change({ live: { ...live, startedAt }, prompts: snapshot?.prompts ?? [] });
    this.#parts.onRunsChanged();
  }

  /** The host answers once the run is over, and has told of its end before that, unless it refused the run. */
  async #follow(run: Run, answer: Promise<AgentRunResult>, question?: Question): Promise<void> {
    let refusal = '';
    try {
      const result = await answer;
      if (!result.ok) refusal = result.error;
    } catch (error) {
      if (this.#run !== run) return;
      this.#drop();
      if (question) this.#fail(question, 'send', error);
      return this.read();
    }
    if (this.#run !== run) return;
    if (refusal !== 'AGENT_RUN_ACTIVE' && refusal !== 'AI_DISABLED') {
      this.#end(run.runId);
      return;
    }
    this.#drop();
    if (refusal === 'AI_DISABLED') {
      if (question) this.#withdraw(question);
      this.#change({ queue: [] });
      return this.read();
    }
    // While the host winds another run down, a question waits in front of the queue.
    if (question) this.#withdraw(question, true);
    return this.read();
  }

  #drop(): void {
    this.#run = null;
    this.#change({ live: null, prompts: [] });
    this.#parts.onRunsChanged();
  }

  /**
   * Takes a question back that was not accepted: into the input where it was typed or, if that has gone, to the front
   * of the queue.
   */
  #withdraw(question: Question, mayWait = false): void {
    this.#starting = null;
    this.#transcript.withdrawQuestion();
    const isBack = !mayWait && question.asker.takeBack(question);
    this.#change({ live: null, queue: isBack ? this.#state.queue : [question, ...this.#state.queue] });
  }

  #fail(question: Question, step: 'create' | 'send', error: unknown): void {
    question.asker.fail(step, error);
    this.#withdraw(question);
    // The next ones would probably fail as well: they wait until the user resumes them.
    this.#change({ isPaused: this.#state.queue.length > 0 });
  }

  #end(runId: string): void {
    this.#endedRuns.add(runId);
    const run = this.#run;
    if (run?.runId !== runId) return;
    this.#run = null;
    const { usage } = this.#state;
    const isAnswered = this.#transcript.close({ startedAt: run.startedAt, usage, now: this.#parts.clock.now() });
    this.#change({ live: null, prompts: [] });
    this.#parts.onRunsChanged();
    if (run.rereads || !isAnswered) void this.read();
    else this.drain();
  }

  #change(patch: Partial<ConversationState>): void {
    this.#isDrawingDue = false;
    this.#shown.set({ ...this.#state, ...patch, turns: this.#transcript.turns });
    this.#noteUnsent();
  }

  #noteUnsent(): void {
    const questions = [this.#starting, ...this.#state.queue].flatMap(question => question?.title ?? []);
    const name = questions.map(title => `${i18n.t('agent:chat.queued')} · ${title}`).join('\n');
    if (name === (this.#unsent?.name ?? '')) return;
    const before = this.#unsent;
    this.#unsent = name ? { name, store: () => Promise.resolve() } : undefined;
    if (this.#unsent) unstored.add(this.#unsent);
    if (before) unstored.delete(before);
  }

  /** An answer grows by hundreds of pieces a second; the screen takes several at once. */
  #drawSoon(): void {
    if (this.#isDrawingDue) return;
    this.#isDrawingDue = true;
    this.#parts.clock.soon(() => {
      if (this.#isDrawingDue) this.#change({});
    });
  }
}
