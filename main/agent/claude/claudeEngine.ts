import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Options, Query, SDKUserMessage } from '@anthropic-ai/claude-agent-sdk';
import type { AnthropicOverride, EngineRun } from '../engineRun.ts';
import type { LocalTools } from '../localTools/localTools.ts';
import { startTool } from '../localTools/toolCommand.ts';
import { SYSTEM_PROMPT } from '../prompts/basePrompt.ts';
import { PLAN_PROMPT } from '../prompts/planPrompt.ts';
import { agentLanguageInstruction, currencyPrompt, currentTimePrompt } from '../prompts/turnPrompts.ts';
import { WRITE_PROMPT } from '../prompts/writePrompt.ts';
import { getEnabledSkillNames, getSkillPlugins } from '../skills/skills.ts';
import { savingFiles, type ToolServers } from '../toolServers/toolServers.ts';
import { buildPromptInput } from './buildPromptInput.ts';
import { ClaudeTurn } from './claudeTurn.ts';
import { KnownPages } from './knownPages.ts';
import { providerEnv } from './providerEnv.ts';
import { readToolResultsOnly } from './toolResultFiles.ts';

/** Half a second of the host's start, for who never asks the agent. */
const loadLibrary = () => import('@anthropic-ai/claude-agent-sdk');

const LISTING_TIME_LIMIT = 20_000;
const WEB_TOOLS = ['WebSearch', 'WebFetch'];

export interface ClaudeModel {
  id: string;
  label: string;
  /** The concrete model that the id stands for. */
  resolved?: string;
}

interface CompletionOptions {
  model?: string;
  abortController?: AbortController;
  anthropicOverride?: AnthropicOverride;
}

/** Runs the agent on Claude Code, apart from the user's own settings, tool servers and keys. */
export class ClaudeEngine {
  #tools: LocalTools;
  #toolServers: Pick<ToolServers, 'buildQanMcpConfig' | 'buildUserMcpServers'>;
  #userData: string;
  #cwd: string | undefined;
  readonly #pages = new KnownPages();

  constructor(
    tools: LocalTools,
    toolServers: Pick<ToolServers, 'buildQanMcpConfig' | 'buildUserMcpServers'>,
    userData: string,
  ) {
    this.#tools = tools;
    this.#toolServers = toolServers;
    this.#userData = userData;
  }

  /** The folder in which Claude Code works; nothing of the user's is there. */
  agentCwd(): string {
    if (this.#cwd) return this.#cwd;
    const folder = join(this.#userData, 'agent', 'workdir');
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      return (this.#cwd = folder);
    } catch {
      return (this.#cwd = this.#userData);
    }
  }

  /** The program that comes with the library, else the user's own, else whatever the library finds. */
  claudeExecutablePath(): string | undefined {
    const path = this.#tools.bundledClaudePath() ?? this.#tools.detectClaude().path;
    if (!path) return undefined;
    // The library starts programs and scripts, but no command files of Windows.
    const { file, args, shell } = this.#tools.command(path, []);
    return shell ? path : (args[0] ?? file);
  }

  readonly runClaudeAgent: EngineRun = async (prompt, abort, onEvent, options) => {
    const qan = this.#toolServers.buildQanMcpConfig(options);
    if (!qan.config) {
      onEvent({ type: 'error', message: qan.error });
      onEvent({ type: 'done', isError: true });
      return;
    }
    const { anthropicOverride: override, webSearch, resume } = options;
    const tools = this.#tools;
    const turn = new ClaudeTurn({
      emit: onEvent,
      options,
      key: override?.authToken,
      account: override
        ? undefined
        : {
            markExpired: () => tools.markSessionExpired('claude'),
            clearExpired: () => tools.clearSessionExpired('claude'),
          },
    });
    try {
      const [{ query }, { buildGovernanceServer }] = await Promise.all([
        loadLibrary(),
        import('../governance/buildGovernanceServer.ts'),
      ]);
      const user = this.#toolServers.buildUserMcpServers();
      const webTools = webSearch ? WEB_TOOLS : [];
      const asked = options.history.filter(({ role }) => role === 'user').map(({ content }) => content);
      this.#pages.addPrompts([...asked, prompt]);
      const base = this.#baseOptions(options.model, override, text => turn.complain(text));
      const folders = { cwd: base.cwd, config: base.env.CLAUDE_CONFIG_DIR || join(tools.home, '.claude') };
      const { hooks: pages } = this.#pages;
      const messages = query({
        prompt: buildPromptInput(prompt, options.images, options.docs),
        options: {
          ...base,
          abortController: abort,
          systemPrompt:
            SYSTEM_PROMPT +
            PLAN_PROMPT +
            WRITE_PROMPT +
            currentTimePrompt() +
            currencyPrompt(options.currency) +
            agentLanguageInstruction(options.language),
          mcpServers: {
            qan: { ...savingFiles(qan.config), alwaysLoad: true },
            gov: buildGovernanceServer(event => turn.emitOutput(event)),
            ...user.servers,
          },
          allowedTools: ['mcp__qan__*', 'mcp__gov__*', 'Read', ...user.toolGlobs, ...webTools],
          tools: ['Skill', 'ToolSearch', 'Read', ...webTools],
          hooks: { ...pages, PreToolUse: [...pages.PreToolUse, readToolResultsOnly(folders)] },
          includePartialMessages: true,
          plugins: getSkillPlugins(),
          skills: getEnabledSkillNames(),
          thinking: { type: 'adaptive', display: 'summarized' },
          ...(resume && { resume }),
        },
      });
      await this.#follow(messages, turn, abort.signal);
    } catch (error) {
      turn.fail(error);
    }
  };

  /** Reads a turn to its end. One that the user stops has ended at once, though Claude Code takes seconds to leave. */
  async #follow(messages: Query, turn: ClaudeTurn, signal: AbortSignal): Promise<void> {
    const reading = (async () => {
      for await (const message of messages) {
        if (signal.aborted) return;
        turn.read(message);
        if (turn.isHopeless) break;
      }
      turn.fail();
    })().catch((error: unknown) => signal.aborted || turn.fail(error));
    await Promise.race([reading, signal.aborted || once(signal, 'abort')]);
    if (signal.aborted) turn.stop();
  }

  /** Answers a prompt without any tool. Empty when the run ended without an answer. */
  readonly completeOnce = async (
    prompt: string,
    systemPrompt: string,
    options: CompletionOptions = {},
  ): Promise<string> => {
    const { query } = await loadLibrary();
    const { model = '', anthropicOverride, abortController } = options;
    let answer = '';
    const messages = query({
      prompt: buildPromptInput(prompt),
      options: {
        ...this.#baseOptions(model, anthropicOverride),
        ...(abortController && { abortController }),
        systemPrompt,
        allowedTools: [],
        tools: [],
      },
    });
    for await (const message of messages) {
      if (message.type === 'result' && message.subtype === 'success') answer = message.result;
    }
    return answer;
  };

  /** The models of the account that Claude Code is signed in with. */
  async listClaudeSupportedModels(timeLimit = LISTING_TIME_LIMIT): Promise<ClaudeModel[]> {
    const { query } = await loadLibrary();
    const abortController = new AbortController();
    const { signal } = abortController;
    const timer = setTimeout(() => abortController.abort(), timeLimit);
    let listing: Query | undefined;
    try {
      listing = query({
        prompt: silence(signal),
        options: { ...this.#baseOptions(''), abortController, allowedTools: [], tools: [] },
      });
      const models = await listing.supportedModels();
      return models
        .filter(({ value }) => value)
        .map(({ value, displayName, resolvedModel }) => ({
          id: value,
          label: displayName || value,
          ...(resolvedModel && { resolved: resolvedModel }),
        }));
    } finally {
      clearTimeout(timer);
      abortController.abort();
      listing?.close();
    }
  }

  /** What holds for everything that Claude Code is started for. */
  #baseOptions(model: string, override?: AnthropicOverride, complain: (text: string) => void = () => {}) {
    const { ANTHROPIC_API_KEY: _ofTheUser, ...ofTheUser } = this.#tools.localEngineEnv();
    const chosen = override?.model || model;
    return {
      cwd: this.agentCwd(),
      pathToClaudeCodeExecutable: this.claudeExecutablePath(),
      spawnClaudeCodeProcess({ command, args, ...place }) {
        const child = startTool({ file: command, args, shell: false }, place);
        child.stderr.setEncoding('utf8').on('data', complain);
        return child;
      },
      permissionMode: 'dontAsk',
      settingSources: [],
      strictMcpConfig: true,
      ...(chosen && { model: chosen }),
      // Without it Claude Code asks its maker about every web page before it reads it, also when another vendor's model
      // runs.
      ...(override && { settings: { skipWebFetchPreflight: true }, settingsDelivery: 'argv' as const }),
      env: {
        ...(override ? providerEnv(ofTheUser, override) : ofTheUser),
        ENABLE_CLAUDEAI_MCP_SERVERS: 'false',
        // Tool servers get what their records say, and none of the keys in here.
        CLAUDE_CODE_MCP_ALLOWLIST_ENV: '1',
      } as Record<string, string | undefined>,
    } satisfies Options;
  }
}

/** A conversation in which the user says nothing. */
const silence = (signal: AbortSignal): AsyncIterable<SDKUserMessage> => ({
  [Symbol.asyncIterator]: () => ({
    async next() {
      if (!signal.aborted) await once(signal, 'abort');
      return { done: true, value: undefined };
    },
  }),
});
