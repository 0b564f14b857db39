import {
  agent,
  type ActiveRunSnapshot,
  type AgentEngineEvent,
  type AgentRegenerateParams,
  type AgentRunResult,
  type AgentSendParams,
  type EngineInfo,
} from '#bridge/agent.ts';
import { eventually } from '../../eventually.ts';
import { push } from '../../handle.ts';
import type { ChatStore } from '../chats/chatStore.ts';
import type { AgentPrefs } from '../dispatch/agentPrefs.ts';
import type { EngineDispatch } from '../dispatch/engineDispatch.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { STOPPED } from '#common/answerWarning.ts';
import { formatDate } from '#common/period.ts';
import { stripToolMarkup } from '#common/stripToolMarkup.ts';
import { dataFailure, withoutBills } from '../replies/withoutBills.ts';
import { afterTurn } from './afterTurn.ts';
import { Questions } from './questions.ts';
import { Reply } from './reply.ts';
import { fileSources, hasDocs, SentFiles, withoutFiles } from './sentFiles.ts';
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

interface Run {
  turn: Turn;
  /** Milliseconds since the epoch. */
  startedAt: number;
  abort: AbortController;
  reply: Reply;
  engine: string;
  model: string;
  /** The engine's conversation from earlier turns, and the one that it has told of. */
  resumed: string | undefined;
  begun?: string;
  /** What has been said in the chat, and behind it the question. */
  said: ReturnType<ChatStore['messages']['getHistory']>;
  /** Stopped for its silence. */
  hasStalled: boolean;
  /** The page has heard of its end, and hears no more. */
  isOver: boolean;
}

/** Two engines may call their models alike. */
const readerOf = ({ engine, model }: Run) => `${engine} ${model}`;

export interface TurnParts {
  chats: ChatStore;
  dispatch: Pick<EngineDispatch, 'runAgent' | 'completeOnceOn'>;
  prefs: AgentPrefs;
  listEngines(): EngineInfo[];
  /** Where the engine of the open workspace answers, while it does. */
  engineAddress(): string | undefined;
}

/** What became of a proposal is known to the page alone. */
const SINCE = 'I may have confirmed or declined it since: qan_domains and qan_units tell what there is.';

/**
 * A proposal isn't in the answer's text, but the user speaks of it later. It is told behind the question: a model writes
 * what it finds in its own answers, in place of proposing.
 */
const withProposals = (said: Run['said']): Run['said'] =>
  said.map((message, index) => {
    const proposed = said[index + 1]?.proposed;
    if (!proposed) return message;
    const remark = `(For this you proposed, to be confirmed by me: ${proposed} ${SINCE})`;
    return { ...message, content: `${message.content}\n\n${remark}` };
  });

/**
 * An engine that keeps the conversation itself has heard only that a proposal awaits its confirmation: asked whether that worked,
 * its model would say that it still does.
 */
const withOutcome = (said: Run['said']): Run['said'] => {
  const question = said.at(-1);
  if (!question || !said.at(-2)?.proposed) return said;
  return [...said.slice(0, -1), { ...question, content: `${question.content}\n\n(What you proposed last: ${SINCE})` }];
};

/**
 * A chat may go on after days. What an earlier answer calls "today" or "this month" would pass for that of the new question,
 * so each that begins a day says so. So does one that is answered anew: figures that came with it are still those of then.
 */
const withDays = (said: Run['said'], now: number): Run['said'] => {
  const dayOf = (at = now) => formatDate(new Date(at));
  return said.map((message, index) => {
    const [earlier, answer] = [said[index - 1], said[index + 1]];
    const asked = dayOf(message.createdAt);
    const day = answer?.role === 'assistant' ? dayOf(answer.createdAt) : index === said.length - 1 ? dayOf() : asked;
    const before = day === asked && earlier ? dayOf(earlier.createdAt) : asked;
    if (message.role !== 'user' || day === before) return message;
    const remark = `(Asked on ${day}. What stands above was said on ${before} or earlier: its "today" and "this month" are those of then, and its amounts may have changed since.)`;
    return { ...message, content: `${message.content}\n\n${remark}` };
  });
};

/**
 * Cost allocation tells nothing of itself, though a question is about the organisation that it shows: with several ones a model
 * would explain another, or propose cost centres for the one that it has just proposed.
 */
const withDomain = (said: Run['said'], domainId: string | undefined): Run['said'] =>
  said.map((message, index) => {
    if (index < said.length - 1 || !domainId || message.content.includes(domainId)) return message;
    const remark = `Cost allocation shows the organisation with the domainId ${domainId}. Units that are proposed without a newDomain go there, also after another organisation was proposed.`;
    return { ...message, content: `[Beside this question]\n${remark}\n\n[Question]\n${message.content}` };
  });

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Carries out the turns of all chats: one at a time in each, any number side by side. */
export class TurnRunner {
  readonly #parts: TurnParts;
  readonly #questions = new Questions();
  readonly #files = new SentFiles();
  /** Runs that nobody has cancelled, by their id. */
  readonly #runs = new Map<string, Run>();
  /** Every run until its reply is saved, by its chat. */
  readonly #activeRunBySession = new Map<string, Run>();
  readonly #latestRunBySession = new Map<string, string>();
  /** The organisation that was open at each chat's latest question. */
  readonly #domainBySession = new Map<string, string | undefined>();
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
    this.#domainBySession.set(sessionId, params.domainId);
    const question = { sessionId, role: 'user' as const, content: prompt, sources: fileSources(params) };
    const { id: userMessageId } = messages.appendMessage(question);
    this.#files.keep(sessionId, userMessageId, params);
    return this.#runTurn({ ...params, userMessageId, replaceAssistantIds: [], isFirstExchange });
  }

  async regenerate(params: AgentRegenerateParams): Promise<AgentRunResult> {
    const refusal = this.#refusal(params.sessionId);
    if (refusal) return refusal;
    const { runId, sessionId } = params;
    const question = this.#parts.chats.messages.prepareRegenerate(sessionId);
    if (question) {
      const domainId = this.#domainBySession.get(sessionId);
      const files = this.#files.takeAgain(sessionId, question.userMessageId);
      return this.#runTurn({ ...params, ...question, ...files, domainId, isFirstExchange: false });
    }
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
    for (const id of sessionIds) {
      this.cancel(this.#activeRunBySession.get(id)?.turn.runId ?? '');
      this.#files.forget(id);
    }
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
    const { chats } = this.#parts;
    const startedAt = Date.now();
    // What the replaced answer proposed is no longer there to be told.
    const said = withProposals(chats.messages.getHistory(sessionId))
      .filter(({ id }) => !turn.replaceAssistantIds.includes(id))
      .map(message => (message.id === turn.userMessageId ? { ...message, content: turn.prompt } : message));
    // It holds the answer that is to be replaced, and the data of then: a model would repeat them.
    const resumed = (!turn.replaceAssistantIds.length && chats.sessions.getSdkSessionId(sessionId)) || undefined;
    const dated = withDays(said, startedAt);
    const run: Run = {
      turn,
      startedAt,
      abort: new AbortController(),
      reply: new Reply(),
      ...this.#engineOf(sessionId),
      resumed,
      said: withDomain(resumed ? withOutcome(dated) : dated, turn.domainId),
      hasStalled: false,
      isOver: false,
    };
    this.#runs.set(runId, run);
    this.#activeRunBySession.set(sessionId, run);
    this.#latestRunBySession.set(sessionId, runId);
    const watch = watchForSilence({
      warn: () => this.#tell(run, { type: 'notice', message: STALL_NOTICE }),
      giveUp: () => this.#giveUp(run),
      asksUser: () => this.#questions.of(runId).length > 0,
    });
    let result: AgentRunResult = { ok: true };
    try {
      const onEvent = (event: AgentEngineEvent) => {
        watch.heard();
        // The error of a stalled run has been told already; its engine only says that it was stopped.
        if (!run.hasStalled || event.type !== 'error') this.#take(run, event);
      };
      const question = run.said.at(-1);
      const asked = run.resumed ? question : question && this.#files.said(sessionId, question, readerOf(run));
      const prompt = asked?.content ?? turn.prompt;
      const options = { ...this.#options(run), onHiddenWork: () => watch.heard() };
      await this.#parts.dispatch.runAgent(run.engine, prompt, run.abort, onEvent, options);
    } catch (error) {
      result = this.#engineFailed(run, error);
    }
    watch.stop();
    this.#end(run);
    return result;
  }

  /**
   * A chat stays with the engine that it began with. Who asked before a model was connected, and has done that since, asks again
   * in the same chat: one that was never answered leaves an engine that can't answer for what new chats take by now.
   */
  #engineOf(sessionId: string): Pick<Run, 'engine' | 'model'> {
    const { chats, prefs } = this.#parts;
    const { sessions, messages } = chats;
    const begunWith = sessions.getSessionEngine(sessionId);
    const { engine, model } = prefs.getDefaults();
    if (engine === begunWith.engine || !messages.hasOnlyFailed(sessionId)) return begunWith;
    const engines = this.#parts.listEngines();
    if (engines.some(({ id, available }) => id === begunWith.engine && available)) return begunWith;
    sessions.setSessionModel(sessionId, engine, model);
    push(agent.onSessionsChanged);
    return { engine, model };
  }

  #options(run: Run): AgentRunOptions {
    const { chats, prefs } = this.#parts;
    const { turn } = run;
    const { sessionId, language, currency, images, docs } = turn;
    return {
      resume: run.resumed,
      model: run.model,
      language,
      workspaceId: chats.sessions.getWorkspaceId(sessionId),
      currency,
      webSearch: prefs.getDefaults().webSearch,
      images,
      docs,
      hasHadDocs: run.said.some(hasDocs),
      history: run.said.slice(0, -1).map(message => this.#files.said(sessionId, message, readerOf(run))),
      onSessionId: id => {
        run.begun = id;
        chats.sessions.setSdkSessionId(sessionId, id);
      },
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
      this.#take(run, { type: 'text-delta', text: `\n\n${withoutBills(unread)}` });
    }
    const lacksFiles = this.#tellOfGoneFiles(run);
    if (run.abort.signal.aborted && reply.text.trim() && !reply.isError) {
      this.#take(run, { type: 'text-delta', text: `\n\n${STOPPED}` });
    }
    const answer = this.#save(run, lacksFiles);
    const error = reply.isError ? reply.text : undefined;
    const isRefused = this.#files.noteAnswer(sessionId, turn.userMessageId, readerOf(run), error);
    const leavesEarlier = turn.replaceAssistantIds.length > 0 && (reply.isError || lacksFiles);
    // What an engine was stopped in, or another one has answered, it doesn't know of, nor what stands on after a new answer
    // that was none. What the vendor has refused it would send again with every later question.
    const isWithout = run.abort.signal.aborted || isRefused || leavesEarlier || (!reply.isError && !run.begun);
    try {
      if (isWithout) this.#parts.chats.sessions.setSdkSessionId(sessionId, null);
    } catch (error) {
      // The disk may be full. A run that doesn't end would hold its chat for ever.
      console.error('[agent] The state of a chat could not be saved:', error);
    }
    this.#runs.delete(runId);
    this.#activeRunBySession.delete(sessionId);
    this.#questions.clearPromptsForRun(runId);
    this.#tell(run, { type: 'done', isError: reply.isError });
    run.isOver = true;
    if (reply.isError || this.#isStopping || !this.#parts.prefs.isAiEnabled()) return;
    afterTurn({ ...turn, answer }, this.#parts, () => this.#latestRunBySession.get(sessionId) === runId);
  }

  /** Answers whether the question's own are gone. An engine that has gone on with its conversation has them all. */
  #tellOfGoneFiles(run: Run): boolean {
    const { turn, reply, said, resumed, begun } = run;
    if (reply.isError || !reply.text.trim() || (begun && begun === resumed)) return false;
    const gone = this.#files.takeGone(turn.sessionId, said);
    if (gone.length > 0) this.#take(run, { type: 'text-delta', text: `\n\n${withoutFiles(gone)}` });
    return gone.some(({ id }) => id === turn.userMessageId);
  }

  /** Answers the text as it was saved. */
  #save(run: Run, lacksFiles: boolean): string {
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
    const { messages } = this.#parts.chats;
    // An answer that broke off, or knew less, doesn't replace the earlier, whole one.
    const isWhole = !isError && !abort.signal.aborted && !lacksFiles;
    try {
      if (replaceAssistantIds.length > 0 && isWhole) messages.replaceAssistantMessages(replaceAssistantIds, message);
      else messages.appendMessage(message);
    } catch (error) {
      console.error('[agent] A reply could not be saved:', error);
      reply.isError = true;
      this.#tell(run, { type: 'error', message: `Failed to save the reply: ${messageOf(error)}` });
    }
    return text;
  }
}
