import type { AgentEngineEvent } from '#bridge/agent.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { uiToolEvent } from '../governance/uiToolEvent.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import { ToolSteps } from '../replies/toolSteps.ts';

const ADVICE = 'Add details and try again.';
const UI_PREFIX = 'mcp__ui__';

interface Usage {
  input_tokens?: number;
  output_tokens?: number;
  cache_creation_input_tokens?: number;
  cache_read_input_tokens?: number;
}
interface StreamEvent {
  type?: string;
  index?: number;
  message?: { usage?: Usage };
  usage?: Usage;
  delta?: { type?: string; text?: string; partial_json?: string };
  content_block?: { type?: string; id?: string; name?: string; input?: unknown };
}
interface ToolResult {
  type?: string;
  tool_use_id?: string;
  is_error?: boolean;
  content?: unknown;
}
export interface CodeBuddyMessage {
  type?: string;
  subtype?: string;
  session_id?: unknown;
  mcp_servers?: { name?: string; status?: string }[];
  event?: StreamEvent;
  message?: { content?: unknown };
  is_error?: boolean;
  result?: unknown;
  usage?: Usage;
  modelUsage?: Record<string, { contextWindow?: number }>;
  total_cost_usd?: number;
}

interface CodeBuddyTurnParts {
  emit: (event: AgentEngineEvent) => void;
  options: Pick<AgentRunOptions, 'onSessionId' | 'onMcpServers' | 'onUsage' | 'onHiddenWork'>;
}

/** Tells in the agent's events what CodeBuddy prints of one turn. */
export class CodeBuddyTurn {
  readonly #parts: CodeBuddyTurnParts;
  readonly #steps: ToolSteps;
  /** The tool has told how the turn went. */
  ended = false;
  #sawText = false;
  #input = 0;
  #output = 0;
  #context = 0;
  /** The call whose input is arriving in pieces. */
  #open: { index: number; tool: string; input: string; isWhole: boolean } | undefined;

  constructor(parts: CodeBuddyTurnParts) {
    this.#parts = parts;
    this.#steps = new ToolSteps(parts.emit);
  }

  handleCodeBuddyEvent(message: CodeBuddyMessage): void {
    if (message.type === 'system' && message.subtype === 'init') this.#begin(message);
    if (message.type === 'stream_event') this.#readStream(message.event ?? {});
    if (message.type === 'user') this.#readResults(message.message?.content);
    if (message.type === 'result') this.#end(message);
  }

  #begin({ session_id: id, mcp_servers: servers = [] }: CodeBuddyMessage): void {
    const { onSessionId, onMcpServers } = this.#parts.options;
    if (typeof id === 'string' && id) onSessionId(id);
    const named = servers.flatMap(({ name, status = 'connected' }) => (name ? [{ name, status }] : []));
    if (named.length > 0) onMcpServers(named);
  }

  #readStream(event: StreamEvent): void {
    this.#parts.options.onHiddenWork?.();
    const { type, index = 0, delta, content_block: block } = event;
    if (type === 'message_start' || type === 'message_delta') {
      this.#usageFrom(type === 'message_start' ? event.message?.usage : event.usage);
      this.#emitUsage();
    } else if (type === 'content_block_start' && block?.type === 'tool_use' && block.name) {
      this.#startCall(index, { id: block.id ?? '', name: block.name, input: block.input });
    } else if (type === 'content_block_delta' && delta?.type === 'text_delta' && delta.text) {
      this.#say(delta.text);
    } else if (type === 'content_block_delta' && delta?.type === 'input_json_delta' && this.#open?.index === index) {
      const { input, isWhole } = this.#open;
      // What the call began with was a placeholder.
      this.#open.input = (isWhole ? '' : input) + (delta.partial_json ?? '');
      this.#open.isWhole = false;
    } else if (type === 'content_block_stop' && this.#open?.index === index) this.#finishCall();
  }

  #say(text: string): void {
    this.#sawText = true;
    this.#parts.emit({ type: 'text-delta', text });
  }

  #startCall(index: number, { id, name, input }: { id: string; name: string; input: unknown }): void {
    const tool = name.replace(UI_PREFIX, '');
    this.#open = { index, tool, input: JSON.stringify(input ?? {}), isWhole: true };
    if (!name.startsWith(UI_PREFIX) && tool !== 'update_plan') this.#steps.call(id, name, input);
  }

  #finishCall(): void {
    const { tool, input } = this.#open!;
    this.#open = undefined;
    let parsed: unknown;
    try {
      parsed = JSON.parse(input || '{}');
    } catch {
      return;
    }
    const event = uiToolEvent(tool, parsed, ADVICE);
    if (event) this.#parts.emit(event);
  }

  #readResults(content: unknown): void {
    const blocks = Array.isArray(content) ? (content as ToolResult[]) : [];
    for (const { type, tool_use_id: toolId, is_error: isError, content: result } of blocks) {
      if (type === 'tool_result' && toolId) this.#steps.result(toolId, result, isError);
    }
  }

  #end({ is_error, subtype, result, usage, modelUsage = {}, total_cost_usd: cost }: CodeBuddyMessage): void {
    this.#usageFrom(usage);
    const window = Math.max(0, ...Object.values(modelUsage).map(({ contextWindow = 0 }) => contextWindow));
    this.#emitUsage(cost, window);
    const failed = is_error === true || (subtype !== undefined && subtype !== 'success');
    const text = typeof result === 'string' ? result : '';
    if (failed) {
      const message = hideSecrets(text || subtype || 'WorkBuddy request failed');
      this.#parts.emit({ type: 'error', message });
    } else if (text && !this.#sawText) this.#say(text);
    this.ended = true;
    this.#parts.emit({ type: 'done', isError: failed });
  }

  #usageFrom(usage: Usage | undefined): void {
    if (!usage) return;
    const created = usage.cache_creation_input_tokens ?? 0;
    this.#input = (usage.input_tokens ?? this.#input) + created;
    this.#output = usage.output_tokens ?? this.#output;
    this.#context = (usage.input_tokens ?? 0) + created + (usage.cache_read_input_tokens ?? 0) || this.#context;
  }

  #emitUsage(cost?: number, window = 0): void {
    const totalTokens = this.#input + this.#output;
    if (totalTokens === 0 && cost === undefined && window === 0) return;
    this.#parts.options.onUsage({
      totalTokens,
      ...(this.#input > 0 && { inputTokens: this.#input }),
      ...(this.#output > 0 && { outputTokens: this.#output }),
      ...(this.#context > 0 && { contextTokens: this.#context }),
      ...(window > 0 && { contextWindow: window }),
      ...(cost !== undefined && { costUsd: cost }),
    });
  }
}
