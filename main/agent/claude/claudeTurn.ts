import type {
  SDKAssistantMessage,
  SDKMessage,
  SDKPartialAssistantMessage,
  SDKResultMessage,
} from '@anthropic-ai/claude-agent-sdk';
import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { limitText } from '../limitText.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import { describeError } from '../replies/describeError.ts';
import { searchAddress } from '../replies/sources.ts';
import { ToolSteps } from '../replies/toolSteps.ts';
import { explain, isAuthExpired } from '../replies/userMessage.ts';

const SIGN_IN_EXPIRED =
  'Claude sign-in has expired and couldn\'t be renewed automatically. Click "Re-log in" below, then try again.';
const NO_REASON =
  ' (the engine gave no reason; if it keeps hanging, the upstream is usually retrying an auth/quota error)';
const KEPT_LINES = 20;
/** In characters: some vendors answer with a whole page. */
const LONGEST_REASON = 500;
const SHOWN_LINES = 5;

interface TurnParts {
  emit: (event: AgentEngineEvent) => void;
  options: Pick<AgentRunOptions, 'onSessionId' | 'onUsage' | 'onMcpServers' | 'onHiddenWork'>;
  /** The run uses the user's own Claude account, whose sign-in may turn out to have expired, or to be good again. */
  account?: { markExpired: () => void; clearExpired: () => void };
  /** Of the provider that is asked in its place. */
  key?: string;
}

/** The blocks of a message that are of one type. */
function blocksOf<Block extends { type: string }, Type extends Block['type']>(
  content: string | Block[],
  type: Type,
): Extract<Block, { type: Type }>[] {
  const blocks = typeof content === 'string' ? [] : content;
  return blocks.filter((block): block is Extract<Block, { type: Type }> => block.type === type);
}

/** Tools for plans, proposals and the model's own use aren't shown as steps. */
const isOwnTool = (name: string) => /^mcp__(?:ui|gov)__/.test(name) || name === 'ToolSearch';

interface Call {
  id: string;
  name: string;
  input: unknown;
}

interface Result {
  tool_use_id: string;
  is_error?: boolean;
  content?: unknown;
}

/** Tells in the agent's events what Claude Code reports of one turn. */
export class ClaudeTurn {
  readonly #parts: TurnParts;
  readonly #steps: ToolSteps;
  #sessionId = '';
  /** Addresses of pages by the calls that read them. */
  #pages = new Map<string, string>();
  /** Of the latest model message, not of the whole turn. */
  #usage = {
    input: 0,
    output: 0,
    context: 0,
    window: undefined as number | undefined,
    cost: undefined as number | undefined,
  };
  /** The message that is being written, and how much of its text has been told but may still break off. */
  #open = { id: '', length: 0 };
  #hasOutput = false;
  #hasEnded = false;
  #isHopeless = false;
  #complaints: string[] = [];

  constructor(parts: TurnParts) {
    this.#parts = parts;
    this.#steps = new ToolSteps(parts.emit);
  }

  /** For what the proposal and plan tools show. */
  emitOutput(event: AgentEngineEvent): void {
    this.#hasOutput = true;
    this.#parts.emit(event);
  }

  /** Takes what Claude Code writes to its error output. */
  complain(text: string): void {
    const lines = text.split('\n').map(line => line.trim());
    this.#complaints = [...this.#complaints, ...lines.filter(Boolean)].slice(-KEPT_LINES);
  }

  /** Claude Code goes on trying what can't succeed. */
  get isHopeless(): boolean {
    return this.#isHopeless;
  }

  read(message: SDKMessage): void {
    if (this.#hasEnded) return;
    const { account, options } = this.#parts;
    if ('session_id' in message && message.session_id && message.session_id !== this.#sessionId) {
      this.#sessionId = message.session_id;
      options.onSessionId(message.session_id);
    }
    if (message.type === 'system' && message.subtype === 'init') options.onMcpServers(message.mcp_servers);
    else if (message.type === 'system' && message.subtype === 'api_retry') {
      // Claude Code would repeat the request for minutes, but a provider's wrong key stays wrong.
      if (account || message.error_status !== 401) return;
      this.#isHopeless = true;
      this.#refuse('API returned HTTP 401');
    } else if (message.type === 'assistant') {
      // An error that speaks as the model is told with the result.
      if (!message.error) this.#complete(message.message);
      for (const block of blocksOf(message.message.content, 'tool_use')) {
        this.#emitCall(block);
        this.#noteVisit(block);
      }
    } else if (message.type === 'user') {
      for (const block of blocksOf(message.message.content, 'tool_result')) this.#emitResult(block);
    } else if (message.type === 'stream_event') this.#readStream(message.event);
    else if (message.type === 'result') this.#end(message);
  }

  /** The user has stopped the turn. */
  stop(): void {
    if (!this.#hasEnded) this.#parts.emit({ type: 'done', isError: false });
    this.#hasEnded = true;
  }

  /** The turn ended with a failure, or without a result. */
  fail(error?: unknown): void {
    // A process that fails after its result has told why.
    if (this.#hasEnded) return;
    if (error === undefined) return this.#refuse(this.#lastComplaints());
    this.#hasEnded = true;
    // A process that ended by itself has said why before.
    const reason = typeof error === 'string' ? '' : this.#lastComplaints();
    const message = hideSecrets(explain([describeError(error), reason].filter(Boolean).join('\n')), this.#parts.key);
    if (!this.#emitExpired(message)) this.#parts.emit({ type: 'error', message });
    this.#parts.emit({ type: 'done', isError: true });
  }

  #refuse(reason: string): void {
    this.#hasEnded = true;
    this.#emitFailure('Request failed', reason);
    this.#parts.emit({ type: 'done', isError: true });
  }

  /** A search is shown at once, a page as soon as it has been read: one that wasn't is no source of the answer. */
  #noteVisit({ id, name, input }: Call): void {
    const { url, query } = (input ?? {}) as { url?: unknown; query?: unknown };
    if (name === 'WebFetch' && typeof url === 'string') this.#pages.set(id, url);
    if (name === 'WebSearch' && query && typeof query === 'string') {
      this.#parts.emit({ type: 'browse', url: searchAddress(query) });
    }
  }

  #emitCall({ id, name, input }: Call): void {
    if (!isOwnTool(name)) this.#steps.call(id, name, input);
  }

  #emitResult({ tool_use_id: toolId, is_error: isError, content }: Result): void {
    this.#steps.result(toolId, content, isError);
    const page = this.#pages.get(toolId);
    if (page && !isError) this.#parts.emit({ type: 'browse', url: page });
  }

  /** A part of a message is whole. After a lost connection it may come at once, without having been streamed. */
  #complete({ id, content }: SDKAssistantMessage['message']): void {
    const texts = blocksOf(content, 'text').map(({ text }) => text);
    if (texts.length === 0) return;
    if (id !== this.#open.id) this.#beginMessage(id);
    const text = this.#open.length > 0 ? '' : texts.join('');
    this.#open.length = 0;
    if (text) this.emitOutput({ type: 'text-delta', text });
  }

  /** What has been told of a message that broke off is told anew. */
  #beginMessage(id: string): void {
    const { length } = this.#open;
    if (length > 0) this.#parts.emit({ type: 'text-withdrawn', length });
    this.#open = { id, length: 0 };
  }

  #readStream(event: SDKPartialAssistantMessage['event']): void {
    // The input of a long call takes minutes, of which nothing is shown.
    this.#parts.options.onHiddenWork?.();
    const usage = this.#usage;
    if (event.type === 'message_start') this.#beginMessage(event.message.id);
    if (event.type === 'message_start' && event.message.usage) {
      const used = event.message.usage;
      const fresh = (used.input_tokens ?? 0) + (used.cache_creation_input_tokens ?? 0);
      usage.input = fresh || usage.input;
      usage.context = fresh + (used.cache_read_input_tokens ?? 0);
      this.#reportUsage();
    } else if (event.type === 'message_delta' && event.usage) {
      usage.output = event.usage.output_tokens ?? usage.output;
      this.#reportUsage();
    } else if (event.type === 'content_block_start' && event.content_block.type === 'tool_use') {
      // Its input is still to come: the whole message names the same call again.
      this.#emitCall(event.content_block);
    } else if (event.type === 'content_block_delta') {
      const { delta } = event;
      if (delta.type === 'thinking_delta' && delta.thinking) {
        this.#parts.emit({ type: 'thinking-delta', text: delta.thinking });
      }
      if (delta.type === 'text_delta' && delta.text) {
        this.#open.length += delta.text.length;
        this.emitOutput({ type: 'text-delta', text: delta.text });
      }
    }
  }

  #reportUsage(): void {
    const { input, output, context, window, cost } = this.#usage;
    this.#parts.options.onUsage({
      totalTokens: input + output,
      inputTokens: input,
      outputTokens: output,
      ...(context > 0 && { contextTokens: context }),
      ...(window !== undefined && { contextWindow: window }),
      ...(cost !== undefined && { costUsd: cost }),
    });
  }

  #end(result: SDKResultMessage): void {
    this.#hasEnded = true;
    const { account, emit } = this.#parts;
    const window = Math.max(0, ...Object.values(result.modelUsage ?? {}).map(model => model.contextWindow || 0));
    if (window > 0) this.#usage.window = window;
    // What another vendor charges, Claude Code can't know.
    if (account && typeof result.total_cost_usd === 'number') this.#usage.cost = result.total_cost_usd;
    if (window > 0 || this.#usage.cost !== undefined) this.#reportUsage();

    const failed = result.is_error || (result.subtype ?? 'success') !== 'success' || !this.#hasOutput;
    if (failed) this.#emitFailure(kindOf(result.subtype), this.#detailOf(result));
    else account?.clearExpired();
    emit({ type: 'done', isError: failed });
  }

  #detailOf(result: SDKResultMessage): string {
    const {
      errors,
      api_error_status,
      result: text,
    } = result as Partial<
      Record<'errors', string[]> & Record<'api_error_status', number | null> & Record<'result', string>
    >;
    // A status alone would pass an empty balance for too many questions.
    const words = limitText(text ?? '', LONGEST_REASON).replace(/^API Error: (?:\d+ )?/, '');
    return (
      (errors ?? []).filter(Boolean).join('\n') ||
      (api_error_status ? `API returned HTTP ${api_error_status}${words && ` · ${words}`}` : '') ||
      this.#lastComplaints() ||
      (text ?? '')
    );
  }

  #lastComplaints(): string {
    return this.#complaints.slice(-SHOWN_LINES).join('\n');
  }

  #emitFailure(kind: string, raw: string): void {
    const detail = hideSecrets(raw, this.#parts.key);
    if (this.#emitExpired(detail)) return;
    this.#parts.emit({ type: 'error', message: detail ? `${kind}: ${explain(detail)}` : kind + NO_REASON });
  }

  /** Offers the user to sign in again, when that is what the failure is about. */
  #emitExpired(detail: string): boolean {
    const { account, emit } = this.#parts;
    if (!account || !isAuthExpired(detail)) return false;
    account.markExpired();
    emit({ type: 'error', relogin: 'claude', message: `${SIGN_IN_EXPIRED}\n\n(Original error: ${detail})` });
    return true;
  }
}

function kindOf(subtype: SDKResultMessage['subtype']): string {
  if (subtype === 'error_max_turns') return 'Reached the turn limit';
  return subtype === 'error_during_execution' ? 'Execution error' : 'Request failed';
}
