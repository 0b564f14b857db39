/*
 * Runs one Codex process for each question and translates between it and the app's agent events.
 * `runCodexAgent` waits for its place in a home, has the home's files written, stores the attached
 * documents and then leaves the process to `#run`. There the client carries requests out, while
 * notifications go through a `CodexTurn` that emits events and tells when the turn is over. A
 * completion takes the same path with a second home and no tools, and gathers the events into one
 * string. Failures of a turn reach the caller as an `error` event followed by `done`, whereas
 * `completeOnceCodex` throws them.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions, EngineRun } from '../engineRun.ts';
import { cliDiagnostic, hideSecrets } from '../localTools/cliDiagnostic.ts';
import type { LocalTools } from '../localTools/localTools.ts';
import { endTool, startTool } from '../localTools/toolCommand.ts';
import { agentLanguageInstruction, currencyPrompt } from '../prompts/turnPrompts.ts';
import { isAuthExpired, toUserMessage } from '../replies/userMessage.ts';
import type { NamedServer, ToolServers } from '../toolServers/toolServers.ts';
import { AppServerClient, type JsonRecord } from './appServerClient.ts';
import { attachFiles } from './attachedFiles.ts';
import type { CodexCatalog } from './codexCatalog.ts';
import { CodexHome } from './codexHome.ts';
import { CodexTurn } from './codexTurn.ts';
import { elicitationToPrompt, type ElicitationParams } from './elicitation.ts';

/**
 * Two minutes in milliseconds, used when the parts name no limit of their own.
 */
const COMPLETION_TIME_LIMIT = 120_000;
/**
 * In characters. The end of what the process wrote to stderr is kept, as that is nearest to its
 * failure.
 */
const KEPT_ERRORS = 6000;
/** In which a tool that is told to stop may save its conversation. */
const GRACE = 300;
/** In which everything is read that a process wrote before its end. */
const LAST_WORDS = 500;
const SIGN_IN_EXPIRED =
  'Codex sign-in has expired and couldn\'t be renewed automatically. Click "Re-log in" below, then try again.';

interface CodexEngineParts {
  tools: LocalTools;
  catalog: CodexCatalog;
  toolServers: Pick<ToolServers, 'buildCodexMcpServers'>;
  agentFolder: string;
  /** Milliseconds for a single completion. */
  completionTimeLimit?: number;
}

/**
 * What `#run` needs besides the options. `onStarted` lets the next run write its files, so it may
 * be called only when Codex is done reading those of this run.
 */
interface CodexRun {
  text: string;
  servers: NamedServer[];
  home: string;
  onStarted: () => void;
}

/**
 * The user's own tool servers need no approval: nobody can be asked during a run, and Codex would refuse every call.
 */
const ALLOWED = { default_tools_approval_mode: 'approve' };

/**
 * Gives a name and its settings as a pair, ready for `Object.fromEntries`. A server with a `url`
 * is reached over HTTP with its headers, any other is started as a command.
 */
const serverSettings = (server: NamedServer): [string, object] => {
  if ('url' in server) return [server.name, { url: server.url, http_headers: server.headers, ...ALLOWED }];
  const { name, command, args, env } = server;
  // Codex doesn't wait for others. On a slow computer the model would be asked before it has the tools that read the bills.
  const required = name === 'qan';
  return [name, { command, args, env, required, ...ALLOWED }];
};

/**
 * Reads an id from an answer whose shape isn't certain. Anything but a string gives '', so callers
 * can go on with `||`.
 */
const idIn = (record: unknown): string => {
  const id = (record as { id?: unknown } | null | undefined)?.id;
  return typeof id === 'string' ? id : '';
};

/** Runs the agent on Codex, in a home of our own in place of the user's. */
export class CodexEngine {
  readonly #parts: CodexEngineParts;
  readonly #home: CodexHome;
  /**
   * Completions have a home of their own: their files differ, and a title needn't wait for a chat
   * to start.
   */
  readonly #completionHome: CodexHome;

  constructor(parts: CodexEngineParts) {
    this.#parts = parts;
    const home = (name: string, completion: boolean) =>
      new CodexHome({ ...parts, folder: join(parts.agentFolder, name), completion });
    this.#home = home('codex-home', false);
    this.#completionHome = home('codex-completion-home', true);
  }

  /**
   * The steps depend on their order: the place in the home comes before its files, and the
   * documents come before the text that lists their paths. Each `finally` undoes its own step,
   * even when a later one throws.
   */
  readonly runCodexAgent: EngineRun = async (prompt, abort, onEvent, options) => {
    const { completion = false, docs = [], history, webSearch, currency, workspaceId } = options;
    const home = completion ? this.#completionHome : this.#home;
    const stay = await home.enter(abort.signal);
    try {
      // A run that is called off stops waiting although the run before it may not have read its
      // files. It has to leave before `prepareCodexHome`, which would overwrite them.
      if (abort.signal.aborted) {
        onEvent({ type: 'done', isError: false });
        return;
      }
      // The shell depends on the documents of this question alone; those of earlier ones matter
      // just for the search.
      const shell = !completion && docs.length > 0;
      // What a command reads must not leave with a search, nor with one of a later question: the conversation keeps it.
      const { servers, error } = home.prepareCodexHome({
        webSearch: webSearch && !shell && !history.some(said => said.docs?.length),
        shell,
        workspaceId,
        currency,
      });
      // No servers means that the setup failed with a text for the user. Nothing was started yet,
      // so both closing events are sent from here.
      if (!servers) {
        onEvent({ type: 'error', message: error });
        onEvent({ type: 'done', isError: true });
        return;
      }
      const files = await attachFiles(docs);
      try {
        // A completion gets its prompt as it is. In a chat, the currency and the language come
        // before the question and the note about files after it.
        const language = completion
          ? ''
          : `${currencyPrompt(currency)}${agentLanguageInstruction(options.language)}\n\n`;
        const text = language + prompt + files.note;
        const run = { text, servers, home: home.folder, onStarted: stay.started };
        await this.#run(run, abort.signal, onEvent, options);
      } finally {
        await files.remove();
      }
    } finally {
      // Also lets the next run go on if this one failed before its thread was open. After a normal
      // start it changes nothing.
      stay.left();
    }
  };

  /** Answers a prompt without any tool. It fails with a text for the user. */
  readonly completeOnceCodex = async (
    prompt: string,
    systemPrompt: string,
    model: string,
    abort = new AbortController(),
  ): Promise<string> => {
    let failure: string | undefined;
    let answer = '';
    // An abort by itself ends the run with `isError: false`. The text set here is what turns the
    // timeout into a failure; without it the half-written answer would be returned.
    const timer = setTimeout(() => {
      failure = 'Codex analysis timed out';
      abort.abort();
    }, this.#parts.completionTimeLimit ?? COMPLETION_TIME_LIMIT);
    const read = (event: AgentEngineEvent) => {
      if (event.type === 'text-delta') answer += event.text;
      // After "Here ag" a withdrawal of 7 leaves ''. The length must be above zero, because
      // `slice(0, -0)` would drop the whole answer; `CodexTurn` sends no withdrawal of zero.
      if (event.type === 'text-withdrawn') answer = answer.slice(0, -event.length);
      // The first failure is kept: it says more than the general one that `done` would put in its
      // place.
      if (event.type === 'error') failure ??= event.message;
      if (event.type === 'done' && event.isError) failure ??= 'Codex analysis failed';
    };
    try {
      await this.runCodexAgent(`${systemPrompt}\n\n${prompt}`, abort, read, {
        model,
        language: '',
        webSearch: false,
        completion: true,
        history: [],
        onSessionId() {},
        onUsage() {},
        onLimits() {},
        onMcpServers() {},
        requestInput: () => Promise.resolve({ action: 'decline' }),
      });
    } finally {
      clearTimeout(timer);
    }
    if (failure !== undefined) throw new Error(failure);
    return answer;
  };

  codexPath(): string {
    return this.#parts.tools.detectCodex().path ?? 'codex';
  }

  /**
   * Takes the user's API key out of the environment, so Codex is left with the sign-in of the
   * home. `CODEX_HOME` comes after the spread and so wins over a value that the user has set.
   */
  codexEnv(home: string): Record<string, string | undefined> {
    const { OPENAI_API_KEY: _ofTheUser, ...env } = this.#parts.tools.localEngineEnv();
    return { ...env, CODEX_HOME: home };
  }

  /**
   * Secrets are hidden before the text is looked at or shown. An expired sign-in is also recorded
   * in the tools, so calling this has an effect beyond the event it returns.
   */
  codexErrorEvent(failure: unknown): AgentEngineEvent {
    const text = hideSecrets(toUserMessage(failure));
    if (!isAuthExpired(text)) return { type: 'error', message: text };
    this.#parts.tools.markSessionExpired('codex');
    return { type: 'error', relogin: 'codex', message: `${SIGN_IN_EXPIRED}\n\n(Original error: ${text})` };
  }

  /** One process, from its start to the end of the turn. */
  #run(
    { text, servers, home, onStarted }: CodexRun,
    signal: AbortSignal,
    emit: (event: AgentEngineEvent) => void,
    options: AgentRunOptions,
  ): Promise<void> {
    // Several things can end a run: the end of the turn, an abort, a failed request or the end of
    // the process. They all go through `finish`, which resolves the promise.
    return new Promise(resolve => {
      const { tools } = this.#parts;
      const child = startTool(tools.command(this.codexPath(), ['app-server']), { env: this.codexEnv(home) });
      let threadId = '';
      let complaint = '';
      let finished = false;

      // The first call wins and later ones do nothing, so there is a single `done` and it comes
      // after the error. The process is told to stop here too, which later triggers `gone` without
      // effect.
      const finish = (isError: boolean, error?: AgentEngineEvent) => {
        if (finished) return;
        finished = true;
        signal.removeEventListener('abort', stop);
        if (error) emit(error);
        emit({ type: 'done', isError });
        endTool(child, GRACE);
        resolve();
      };
      // Checked before the event is built, because `codexErrorEvent` may mark the sign-in as
      // expired, and a late failure must not do that.
      const fail = (failure: unknown) => {
        if (!finished) finish(true, this.codexErrorEvent(failure));
      };
      const turn = new CodexTurn({
        emit,
        options,
        end(failure) {
          if (failure) return fail(failure.error);
          // A turn that was completed proves that the sign-in works, so an earlier mark is
          // removed.
          tools.clearSessionExpired('codex');
          finish(false);
        },
      });
      const client = new AppServerClient(child, {
        onNotification: (method, params) => {
          // What arrives after the end is dropped, so no event follows `done`.
          if (!finished) turn.read(method, params);
        },
        onRequest: (id, method, params) => void this.#answer(client, options, id, method, params),
      });
      const stop = () => {
        // Codex can be told to interrupt only once both ids are known; before that, ending the
        // process has to do. The message goes out first, as `finish` stops the process.
        if (threadId && turn.turnId) client.notify('turn/interrupt', { threadId, turnId: turn.turnId });
        finish(false);
      };

      child.stderr.setEncoding('utf8').on('data', (said: string) => {
        complaint = (complaint + said).slice(-KEPT_ERRORS);
      });
      child.on('error', error => {
        // The rejected requests are handled later than this code, so `fail` comes first and the
        // user reads why the process didn't start.
        client.rejectAllPending('codex process failed to start');
        fail(error);
      });
      // May run twice, on `close` and after the wait that follows `exit`; `finish` ignores the
      // second call. Code 7 gives "Codex exited early (exit code 7)", then what is worth telling
      // from stderr.
      const gone = (code: number | null, killedBy: string | null) => {
        client.rejectAllPending('codex process exited');
        const detail = killedBy ? `signal ${killedBy}` : `exit code ${code ?? 'unknown'}`;
        const message = `Codex exited early (${detail}) before finishing its answer. ${cliDiagnostic(complaint)}`;
        finish(true, { type: 'error', message: message.trim() });
      };
      child.on('close', gone);
      // Tool servers that it leaves behind may hold its pipes open.
      child.on('exit', (code, killedBy) => void setTimeout(gone, LAST_WORDS, code, killedBy).unref());
      signal.addEventListener('abort', stop);
      // A signal that is already aborted fires no event again, so the listener alone would miss
      // it.
      if (signal.aborted) return stop();

      const begin = async () => {
        threadId = await this.#openThread(client, home, servers, options);
        // The thread is open, so the home's files have served their purpose. This stands before
        // the check below so that a cancelled run also makes room for the next.
        onStarted();
        // The run may have ended while the thread was being opened. Then no session is reported
        // and no turn begins.
        if (finished) return;
        options.onSessionId(threadId);
        const { result } = await client.request('turn/start', {
          threadId,
          input: [
            { type: 'text', text, text_elements: [] },
            ...(options.images ?? []).map(({ mediaType, data }) => ({
              type: 'image',
              url: `data:${mediaType};base64,${data}`,
            })),
          ],
          summary: 'auto',
        });
        // A delta may have brought the id before this answer, and in that case it stays.
        turn.turnId ||= idIn((result as { turn?: unknown } | undefined)?.turn);
      };
      // A process that is gone tells more by its exit than its unanswered requests do.
      begin().catch((error: unknown) => {
        if (child.exitCode === null && child.signalCode === null) fail(error);
      });
    });
  }

  /** Answers the thread's id: of the chat's earlier turns, or a new one. */
  async #openThread(
    client: AppServerClient,
    home: string,
    servers: NamedServer[],
    options: AgentRunOptions,
  ): Promise<string> {
    // The order is that of the protocol: `initialize`, then `initialized`, then a thread is
    // resumed or started. The servers go along in both cases, since the config file doesn't name
    // them.
    const { resume, model, completion, onMcpServers } = options;
    await client.request('initialize', {
      clientInfo: { name: 'tesvo', title: 'Tesvo', version: '1.0' },
      capabilities: null,
    });
    client.notify('initialized', {});
    if (!completion) onMcpServers([{ name: 'qan', status: 'connected' }]);
    const settings = {
      // A model that is offered no longer gives way to the home's own.
      ...(this.#parts.catalog.isKnownCodexModel(model) && { model }),
      sandbox: 'read-only',
      approvalPolicy: 'never',
      cwd: home,
      config: { mcp_servers: Object.fromEntries(servers.map(serverSettings)) },
    };
    const { result } = resume
      ? await client.request('thread/resume', { threadId: resume, ...settings })
      : await client.request('thread/start', settings);
    // A resumed thread may be answered without an id, and then the one asked for still holds. A
    // new thread has no such fallback and fails.
    const id = idIn((result as { thread?: unknown } | undefined)?.thread) || resume;
    if (!id) throw new Error('codex app-server: no thread id');
    return id;
  }

  /** Tool servers may ask the user something; nothing else is answered. */
  async #answer(
    client: AppServerClient,
    options: AgentRunOptions,
    id: unknown,
    method: string,
    params: JsonRecord,
  ): Promise<void> {
    // Other requests get an error as their reply, so Codex isn't left waiting for one.
    if (method !== 'mcpServer/elicitation/request') {
      return client.respondError(id, `unsupported server request: ${method}`);
    }
    const asked = params as ElicitationParams;
    const declined = { action: 'decline', content: null, _meta: null };
    // A completion has no user to ask, and just forms can be shown.
    if (options.completion || asked.mode !== 'form') return client.respond(id, declined);
    try {
      const { action, values = {} } = await options.requestInput(elicitationToPrompt(randomUUID(), asked));
      client.respond(id, action === 'accept' ? { action, content: values, _meta: null } : declined);
    } catch {
      // A question that can't be turned into a form, or whose answer fails, counts as declined.
      client.respond(id, declined);
    }
  }
}
