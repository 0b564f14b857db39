/*
 * Chooses the engine for each turn and each single completion. The names 'claude', 'codex' and
 * 'codebuddy' lead straight to an engine; any other id is looked up as a provider, whose route
 * decides between the API engine and Claude's with an override. Both ways check first whether AI
 * is on. Turns report a refusal as events, while completions throw and then either pass the error
 * on or turn it into an empty text. The only state kept between calls is the set of running
 * completions, which lets them be cancelled together.
 */
import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions, AnthropicOverride, ApiConfig, EngineRun } from '../engineRun.ts';
import type { ProviderStore } from '../providers/providerStore.ts';
import type { AgentPrefs } from './agentPrefs.ts';
import { providerRoute } from './providerRoute.ts';

/** What the engines offer: turns of a chat, and single completions, which fail by rejecting. */
export interface AgentEngines {
  runClaudeAgent: EngineRun;
  runCodexAgent: EngineRun;
  runCodeBuddyAgent: EngineRun;
  runApiAgent: EngineRun;
  completeOnce(
    prompt: string,
    systemPrompt: string,
    options: { model?: string; abortController: AbortController; anthropicOverride?: AnthropicOverride },
  ): Promise<string>;
  completeOnceCodex(
    prompt: string,
    systemPrompt: string,
    model: string,
    abortController: AbortController,
  ): Promise<string>;
  completeOnceApi(prompt: string, systemPrompt: string, config: ApiConfig, signal: AbortSignal): Promise<string>;
}

interface CompletionOptions {
  /** Left out: the engine's default. */
  model?: string;
  /** Fail instead of answering an empty text. */
  strict?: boolean;
}
export type CompleteOnceOn = (
  engineId: string,
  prompt: string,
  systemPrompt: string,
  options?: CompletionOptions,
) => Promise<string>;

/**
 * A completion has no chat that could take these reports, so they are dropped. A request for input
 * is declined at once, as a turn waiting for an answer would never end.
 */
const NO_CALLBACKS = {
  onSessionId() {},
  onUsage() {},
  onLimits() {},
  onMcpServers() {},
  requestInput: () => Promise.resolve({ action: 'decline' as const }),
};

/** Leads every turn and every completion to the engine that it names. */
export class EngineDispatch {
  readonly #engines: AgentEngines;
  readonly #providers: ProviderStore;
  readonly #prefs: AgentPrefs;
  /**
   * Holds completions only. The controller of a turn belongs to the caller of runAgent, so
   * cancelling completions leaves chats running.
   */
  readonly #completions = new Set<AbortController>();

  constructor(engines: AgentEngines, providers: ProviderStore, prefs: AgentPrefs) {
    this.#engines = engines;
    this.#providers = providers;
    this.#prefs = prefs;
  }

  async runAgent(
    engineId: string,
    prompt: string,
    abort: AbortController,
    onEvent: (event: AgentEngineEvent) => void,
    options: AgentRunOptions,
  ): Promise<void> {
    // A refused turn still ends with 'done', and the promise resolves, so a caller that waits for
    // the end of the events is not left hanging.
    const refuse = (message: string) => {
      onEvent({ type: 'error', message });
      onEvent({ type: 'done', isError: true });
    };
    if (!this.#prefs.isAiEnabled()) return refuse('AI_DISABLED');
    const engines = this.#engines;
    if (engineId === 'claude') return engines.runClaudeAgent(prompt, abort, onEvent, options);
    if (engineId === 'codex') return engines.runCodexAgent(prompt, abort, onEvent, options);
    if (engineId === 'codebuddy') return engines.runCodeBuddyAgent(prompt, abort, onEvent, options);

    const route = providerRoute(this.#providers, engineId, options.model);
    if ('problem' in route) {
      return refuse(
        route.problem === 'no-address'
          ? 'The model source of this chat has no address — complete it in Agent settings'
          : 'The model source of this chat was removed or has no API key — start a new chat with another one, or set it up in Agent settings',
      );
    }
    // With problems ruled out, a route without apiConfig is one for Claude's engine.
    const run = 'apiConfig' in route ? engines.runApiAgent : engines.runClaudeAgent;
    // The route is spread last, so its values win over those in the caller's options.
    return run(prompt, abort, onEvent, { ...options, ...route });
  }

  /** One text for another, without tools. */
  completeOnceOn: CompleteOnceOn = async (engineId, prompt, systemPrompt, { model = '', strict = false } = {}) => {
    const abort = new AbortController();
    // Registered before anything is awaited, so a cancellation straight after the call already
    // finds it.
    this.#completions.add(abort);
    try {
      if (!this.#prefs.isAiEnabled()) throw new Error('AI_DISABLED');
      // The await is needed. Without it a rejection would pass by the catch below, and finally
      // would remove the controller while the completion still runs.
      return await this.#complete(engineId, prompt, systemPrompt, model, abort, strict);
    } catch (error) {
      if (strict) throw error;
      return '';
    } finally {
      this.#completions.delete(abort);
    }
  };

  cancelAiCompletions(): void {
    // This only gives the signal. Each completion leaves the set by itself when it settles.
    for (const abort of this.#completions) abort.abort();
  }

  async #complete(
    engineId: string,
    prompt: string,
    systemPrompt: string,
    model: string,
    abortController: AbortController,
    strict: boolean,
  ): Promise<string> {
    const engines = this.#engines;
    if (engineId === 'claude') return engines.completeOnce(prompt, systemPrompt, { model, abortController });
    if (engineId === 'codex') return engines.completeOnceCodex(prompt, systemPrompt, model, abortController);
    if (engineId === 'codebuddy') {
      // CodeBuddy offers no single completion, so a whole turn stands in for one. Its error
      // arrives as an event and does not reject, which is why it is handed back beside the text: a
      // strict call throws it, a lenient one keeps the text so far.
      const { text, error } = await this.#completeOnCodeBuddy(prompt, systemPrompt, model, abortController);
      if (strict && error !== undefined) throw new Error(error);
      return text;
    }
    const route = providerRoute(this.#providers, engineId, model);
    if ('anthropicOverride' in route)
      return engines.completeOnce(prompt, systemPrompt, { model, abortController, ...route });
    if ('problem' in route || !route.apiConfig.model) return '';
    return engines.completeOnceApi(prompt, systemPrompt, route.apiConfig, abortController.signal);
  }

  async #completeOnCodeBuddy(prompt: string, systemPrompt: string, model: string, abort: AbortController) {
    let text = '';
    let error: string | undefined;
    // Pieces are joined in the order they come, 'Why?' and ' true' giving 'Why? true'. Of several
    // errors the last one stays; other events are ignored.
    const onEvent = (event: AgentEngineEvent) => {
      if (event.type === 'text-delta') text += event.text;
      if (event.type === 'error') error = event.message;
    };
    await this.#engines.runCodeBuddyAgent(prompt, abort, onEvent, {
      ...NO_CALLBACKS,
      completion: true,
      model,
      systemPrompt,
      language: '',
      webSearch: false,
      history: [],
    });
    return { text, error };
  }
}
