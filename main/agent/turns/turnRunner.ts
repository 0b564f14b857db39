import {
  agent,
  type ActiveRunSnapshot,
  type AgentEngineEvent,
  type AgentRegenerateParams,
  type AgentRunResult,
  type AgentSendParams,
} from '#bridge/agent.ts';
import { eventually } from '../../eventually.ts';
import { push } from '../../handle.ts';
import type { ChatStore } from '../chats/chatStore.ts';
import type { AgentPrefs } from '../dispatch/agentPrefs.ts';
import type { EngineDispatch } from '../dispatch/engineDispatch.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { stripToolMarkup } from '#common/stripToolMarkup.ts';
import { dataFailure, withoutBills } from '../replies/withoutBills.ts';
import { afterTurn } from './afterTurn.ts';
import { Questions } from './questions.ts';
import { Reply } from './reply.ts';
import { STALL_ERROR, STALL_NOTICE, watchForSilence } from './watchForSilence.ts';

const STOP_TIME_LIMIT = 5000;

type Turn = Omit<AgentSendParams, 'prompt'> & {
  prompt: string;
  /** The stored question. */
  userMessageId: string;
  /** Replies that a good answer replaces. */
  replaceAssistantIds: string[];
  isFirstExchange: boolean;
};

/** What the page sends with a question and the chat store doesn't hold. */
type Beside = Pick<AgentSendParams, 'domainId' | 'images' | 'docs'>;

interface Run {
  turn: Turn;
  /** Milliseconds since the epoch. */
  startedAt: number;
  abort: AbortController;
  reply: Reply;
  /** Stopped for its silence. */
  hasStalled: boolean;
  /** The page has heard of its end, and hears no more. */
  isOver: boolean;
}

export interface TurnParts {
  chats: ChatStore;
  dispatch: Pick<EngineDispatch, 'runAgent' | 'completeOnceOn'>;
  prefs: AgentPrefs;
  /** Where the engine of the open workspace answers, while it does. */
  engineAddress(): string | undefined;
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Carries out the turns of all chats: one at a time in each, any number side by side. */
export class TurnRunner {
  readonly #parts: TurnParts;
  readonly #questions = new Questions();
  /** Runs that nobody has cancelled, by their id. */
  readonly #runs = new Map<string, Run>();
  /** Every run until its reply is saved, by its chat. */
  readonly #activeRunBySession = new Map<string, Run>();
  readonly #latestRunBySession = new Map<string, string>();
  /** Of each chat's latest question, for another answer. */
  readonly #besideBySession = new Map<string, Beside>();
  /** The files of questions that were answered, by their messages: later questions are often about them, too. */
  readonly #files = new Map<string, Omit<Beside, 'domainId'>>();
  #isStopping = false;

  constructor(parts: TurnParts) {
    this.#parts = parts;
  }

  hasActiveAgentRuns(): boolean {
    return this.#runs.size > 0;
  }

  /** Answers when the turn is over. Up to the engine's start nothing waits, so that two sends can't both begin. */
  async send(params: AgentSendParams): Promise<AgentRunResult> {
    const { sessionId, prompt } = params;
    const refusal = this.#refusal(sessionId);
    if (refusal) return refusal;
    const { messages } = this.#parts.chats;
    const isFirstExchange = messages.getSessionMessageCount(sessionId) === 0;
    const { domainId, images, docs } = params;
    this.#besideBySession.set(sessionId, { domainId, images, docs });
    const { id: userMessageId } = messages.appendMessage({ sessionId, role: 'user', content: prompt });
    return this.#runTurn({ ...params, userMessageId, replaceAssistantIds: [], isFirstExchange });
  }

  async regenerate(params: AgentRegenerateParams): Promise<AgentRunResult> {
    const refusal = this.#refusal(params.sessionId);
    if (refusal) return refusal;
    const question = this.#parts.chats.messages.prepareRegenerate(params.sessionId);
    const beside = this.#besideBySession.get(params.sessionId);
    if (question) return this.#runTurn({ ...params, ...question, ...beside, isFirstExchange: false });
    const { runId, sessionId } = params;
    push(agent.onEvent, { runId, sessionId, type: 'error', message: 'No question found to regenerate' });
    push(agent.onEvent, { runId, sessionId, type: 'done', isError: true });
    return { ok: false, error: 'NO_MESSAGE_TO_REGENERATE' };
  }

  /** The chat takes its next question once the engine has wound down. */
  cancel(runId: string): void {
    this.#runs.get(runId)?.abort.abort();
    this.#runs.delete(runId);
    this.#questions.clearPromptsForRun(runId);
  }

  cancelAll(): void {
    for (const runId of this.#runs.keys()) this.cancel(runId);
  }

  /** For chats that are deleted: an answer under way would cost money and never be read. */
  cancelIn(sessionIds: readonly string[]): void {
    for (const id of sessionIds) this.cancel(this.#activeRunBySession.get(id)?.turn.runId ?? '');
  }

  /** For the end of the host: what has been said so far is saved. */
  async stop(): Promise<void> {
    this.#isStopping = true;
    this.cancelAll();
    await eventually(() => this.#activeRunBySession.size === 0, { within: STOP_TIME_LIMIT });
  }

  respondPrompt: Questions['respond'] = (promptId, response) => this.#questions.respond(promptId, response);

  /** The state of a chat's run at this moment, for a page that opens the chat meanwhile. */
  activeRun(sessionId: string): ActiveRunSnapshot | null {
    const run = this.#activeRunBySession.get(sessionId);
    if (!run) return null;
    const { text, thinking, thinkingActive, tools, toolSteps, sources, plan, blocks } = run.reply;
    const { runId } = run.turn;
    const prompts = this.#questions.of(runId);
    const said = { text, thinking, thinkingActive, tools, toolSteps, sources, plan, blocks, prompts };
    return structuredClone({ runId, sessionId, startedAt: run.startedAt, ...said });
  }

  #refusal(sessionId: string): AgentRunResult | undefined {
    if (!this.#parts.prefs.isAiEnabled()) return { ok: false, error: 'AI_DISABLED' };
    if (this.#activeRunBySession.has(sessionId)) return { ok: false, error: 'AGENT_RUN_ACTIVE' };
    return undefined;
  }

  async #runTurn(turn: Turn): Promise<AgentRunResult> {
    const { runId, sessionId } = turn;
    const run: Run = {
      turn,
      startedAt: Date.now(),
      abort: new AbortController(),
      reply: new Reply(),
      hasStalled: false,
      isOver: false,
    };
    this.#runs.set(runId, run);
    this.#activeRunBySession.set(sessionId, run);
    this.#latestRunBySession.set(sessionId, runId);
    const watch = watchForSilence({
      warn: () => this.#tell(run, { type: 'notice', message: STALL_NOTICE }),
      giveUp: () => this.#giveUp(run),
    });
    let result: AgentRunResult = { ok: true };
    try {
      const { engine, model } = this.#parts.chats.sessions.getSessionEngine(sessionId);
      const onEvent = (event: AgentEngineEvent) => {
        watch.heard();
        // The error of a stalled run has been told already; its engine only says that it was stopped.
        if (!run.hasStalled || event.type !== 'error') this.#take(run, event);
      };
      const options = { ...this.#options(run, model), onHiddenWork: () => watch.heard() };
      await this.#parts.dispatch.runAgent(engine, turn.prompt, run.abort, onEvent, options);
    } catch (error) {
      result = this.#engineFailed(run, error);
    }
    watch.stop();
    this.#end(run);
    return result;
  }

  #options(run: Run, model: string): AgentRunOptions {
    const { chats, prefs } = this.#parts;
    const { turn } = run;
    const { sessionId, language, currency, images, docs } = turn;
    const leftOut = new Set([turn.userMessageId, ...turn.replaceAssistantIds]);
    return {
      // It holds the answer that is to be replaced: a model would repeat that.
      resume: (!turn.replaceAssistantIds.length && chats.sessions.getSdkSessionId(sessionId)) || undefined,
      model,
      language,
      workspaceId: chats.sessions.getWorkspaceId(sessionId),
      currency,
      webSearch: prefs.getDefaults().webSearch,
      images,
      docs,
      history: chats.messages
        .getHistory(sessionId)
        .filter(({ id }) => !leftOut.has(id))
        .map(({ id, role, content }) => ({ role, content, ...this.#files.get(id) })),
      onSessionId: id => chats.sessions.setSdkSessionId(sessionId, id),
      onUsage: usage => this.#take(run, { type: 'usage', usage }),
      onLimits: limits => this.#take(run, { type: 'limits', limits }),
      requestInput: request => {
        const response = this.#questions.ask(turn.runId, request);
        this.#tell(run, { type: 'prompt', request });
        return response;
      },
      onMcpServers: servers =>
        push(
          agent.onMcpServers,
          servers.map(server =>
            server.name === 'qan'
              ? { ...server, transport: 'stdio', address: this.#parts.engineAddress(), builtin: true }
              : server,
          ),
        ),
    };
  }

  #take(run: Run, event: AgentEngineEvent): void {
    const { domainId } = run.turn;
    if (domainId && event.type === 'block' && event.block.type === 'proposal') event.block.domainId = domainId;
    for (const told of run.reply.take(event)) this.#tell(run, told);
  }

  #tell({ turn, isOver }: Run, event: AgentEngineEvent): void {
    if (!isOver) push(agent.onEvent, { ...event, runId: turn.runId, sessionId: turn.sessionId });
  }

  #giveUp(run: Run): void {
    run.hasStalled = true;
    run.reply.fail(STALL_ERROR);
    this.#tell(run, { type: 'error', message: STALL_ERROR });
    run.abort.abort();
  }

  #engineFailed(run: Run, error: unknown): AgentRunResult {
    if (run.abort.signal.aborted && !run.hasStalled) return { ok: true };
    const message = messageOf(error);
    if (!run.hasStalled) {
      console.error('[agent] An engine failed:', error);
      run.reply.fail(message);
      this.#tell(run, { type: 'error', message });
    }
    return { ok: false, error: message };
  }

  /** Saves the reply and tells the page that the run is over: exactly once, whatever happened. */
  #end(run: Run): void {
    const { turn, reply } = run;
    const { runId, sessionId } = turn;
    const unread = dataFailure(reply.toolSteps);
    if (unread && reply.text.trim() && !reply.isError) {
      this.#take(run, { type: 'error', message: withoutBills(unread) });
    }
    const answer = this.#save(run);
    if (!reply.isError) this.#files.set(turn.userMessageId, { images: turn.images, docs: turn.docs });
    this.#runs.delete(runId);
    this.#activeRunBySession.delete(sessionId);
    this.#questions.clearPromptsForRun(runId);
    this.#tell(run, { type: 'done', isError: reply.isError });
    run.isOver = true;
    if (reply.isError || this.#isStopping || !this.#parts.prefs.isAiEnabled()) return;
    afterTurn({ ...turn, answer }, this.#parts, () => this.#latestRunBySession.get(sessionId) === runId);
  }

  /** Answers the text as it was saved. */
  #save(run: Run): string {
    const { turn, reply, abort } = run;
    const { sessionId, replaceAssistantIds } = turn;
    if (!reply.isError) reply.text = stripToolMarkup(reply.text);
    if (!reply.text.trim() && reply.blocks.length === 0) {
      const isCancelled = abort.signal.aborted && !run.hasStalled;
      const message = isCancelled ? 'Generation stopped.' : 'No reply was received for this turn. Please regenerate.';
      reply.text = '';
      this.#take(run, { type: 'error', message });
    }
    for (const step of reply.toolSteps) if (step.status === 'running') step.status = 'unknown';
    const { text, tools, toolSteps, sources, plan, thinking, blocks, isError, relogin, tokens, costUsd } = reply;
    const message = {
      sessionId,
      role: 'assistant' as const,
      content: text,
      tools,
      toolSteps,
      sources,
      plan,
      thinking: thinking || undefined,
      blocks,
      error: isError,
      relogin,
      elapsedMs: Date.now() - run.startedAt,
      tokens: tokens || undefined,
      costUsd,
    };
    const { messages, sessions } = this.#parts.chats;
    // An answer that broke off doesn't replace the earlier, whole one.
    const isWhole = !isError && !abort.signal.aborted;
    try {
      if (replaceAssistantIds.length > 0 && isWhole) messages.replaceAssistantMessages(replaceAssistantIds, message);
      else messages.appendMessage(message);
      // An engine knows nothing of what it was stopped in: the next question begins a conversation that is told it.
      if (abort.signal.aborted) sessions.setSdkSessionId(sessionId, null);
    } catch (error) {
      console.error('[agent] A reply could not be saved:', error);
      reply.isError = true;
      this.#tell(run, { type: 'error', message: `Failed to save the reply: ${messageOf(error)}` });
    }
    return text;
  }
}
