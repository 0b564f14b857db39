/*
 * Turns the notifications of one Codex turn into agent events, usage and limits. `read` looks up a
 * handler by the name of the method, and the handler emits at once or passes the item on to
 * `#started` or `#completed`. The fields remember what was already told, because Codex sends a
 * message in pieces and then once more as a whole, and may begin it again after a lost connection.
 * An instance therefore serves a single turn. It ends through `end`, which gets a failure unless
 * the status is "completed".
 */
import type { AgentEngineEvent, AgentLimitWindow, AgentLimits } from '#bridge/agent.ts';
import type { AgentRunOptions } from '../engineRun.ts';
import { uiToolEvent } from '../governance/uiToolEvent.ts';
import { hideSecrets } from '../localTools/cliDiagnostic.ts';
import { describeError } from '../replies/describeError.ts';
import { searchAddress } from '../replies/sources.ts';
import { isQanTool } from '../replies/toolNames.ts';
import { toolPreview } from '../replies/toolPreview.ts';
import type { JsonRecord } from './appServerClient.ts';

const ADVICE = 'Please rephrase or add details.';

/**
 * One loose shape for all kinds of item; `type` tells which of the fields to expect. They are all
 * optional since they come from another program.
 */
interface Item {
  id?: string;
  type?: string;
  text?: string;
  server?: string;
  tool?: string;
  arguments?: unknown;
  query?: string;
  status?: string;
  result?: unknown;
  output?: unknown;
  error?: { message?: string } | null;
  action?: { type?: string; url?: string } | null;
}
interface RateWindow {
  usedPercent: number;
  windowDurationMins?: number;
  resetsAt?: number | string;
}
/**
 * The fields of all handled notifications together. Each handler picks its own and has to cope
 * with missing ones.
 */
interface Params {
  delta?: string;
  itemId?: string;
  turnId?: string;
  summaryIndex?: number;
  item?: Item;
  tokenUsage?: {
    last?: { inputTokens?: number; cachedInputTokens?: number; outputTokens?: number };
    modelContextWindow?: number | null;
  };
  rateLimits?: { planType?: string | null; primary?: RateWindow | null; secondary?: RateWindow | null };
  turn?: { status?: string; error?: unknown };
  error?: unknown;
  /** Codex goes on by itself, as after a lost connection. */
  willRetry?: boolean;
}

interface CodexTurnParts {
  emit: (event: AgentEngineEvent) => void;
  options: Pick<AgentRunOptions, 'onUsage' | 'onLimits' | 'onHiddenWork'>;
  /** The turn is over; a failure says why. */
  end: (failure?: { error: unknown }) => void;
}

/**
 * Fields that are missing are left out rather than set to undefined: 12 percent of 300 minutes
 * gives `{ usedPercent: 12, windowMins: 300 }`.
 */
const limitWindow = ({ usedPercent, windowDurationMins, resetsAt }: RateWindow): AgentLimitWindow => ({
  usedPercent,
  ...(typeof windowDurationMins === 'number' && { windowMins: windowDurationMins }),
  ...(resetsAt && { resetsAt }),
});

/** Tells in the agent's events what Codex notifies of one turn. */
export class CodexTurn {
  readonly #parts: CodexTurnParts;
  /** Known once Codex has begun the turn. */
  turnId = '';
  /**
   * The ids of messages that came in pieces. Their full text at completion must not be told again.
   */
  #streamedItems = new Set<string>();
  /**
   * Covers pieces that came without an id, which the set above can't hold.
   */
  #hasStreamed = false;
  /** The message that is being written, and how much of it has been told. */
  #open = { id: '', length: 0 };
  /**
   * The latest reasoning item, for deltas that don't name theirs.
   */
  #reasoningItem = '';
  /**
   * Input without the cached part, summed over the turn like the output below, as each update
   * reports just the last request.
   */
  #input = 0;
  #output = 0;
  readonly #handlers: Record<string, (params: Params) => void>;

  constructor(parts: CodexTurnParts) {
    this.#parts = parts;
    const { emit, end } = parts;
    this.#handlers = {
      'item/agentMessage/delta': ({ delta, itemId, turnId }) => {
        // Taken before the check for an empty delta, so that even such a one makes the turn known
        // and open to an interrupt.
        if (turnId) this.turnId = turnId;
        if (!delta) return;
        this.#hasStreamed = true;
        if (itemId) this.#streamedItems.add(itemId);
        // After a lost connection the message that broke off comes anew.
        if (itemId && itemId !== this.#open.id) {
          // A new id while text is still open means that the earlier message broke off. After
          // "Here ag" this takes back 7 characters. A message that was completed has its length at
          // 0 and stays.
          if (this.#open.length > 0) emit({ type: 'text-withdrawn', length: this.#open.length });
          this.#open = { id: itemId, length: 0 };
        }
        // Text without an id isn't counted, since it can't be assigned to a message that might be
        // withdrawn.
        if (itemId) this.#open.length += delta.length;
        emit({ type: 'text-delta', text: delta });
      },
      'item/reasoning/summaryTextDelta': ({ delta, itemId, summaryIndex = 0 }) => {
        // Keeps the parts of a summary apart: item "r" with index 1 gives "r:summary:1".
        const partId = `${itemId || this.#reasoningItem || 'reasoning'}:summary:${summaryIndex}`;
        if (delta) emit({ type: 'thinking-delta', text: delta, partId });
      },
      'item/reasoning/textDelta': () => parts.options.onHiddenWork?.(),
      'item/started': ({ item }) => item && this.#started(item),
      'item/completed': ({ item }) => item && this.#completed(item),
      'thread/tokenUsage/updated': ({ tokenUsage }) => this.#count(tokenUsage),
      'account/rateLimits/updated': ({ rateLimits }) => this.#limits(rateLimits),
      'turn/completed': ({ turn }) => end(turn?.status === 'completed' ? undefined : { error: unfinished(turn) }),
      error: ({ error, willRetry }) => {
        // No end of the turn: the user gets a notice, and the events that follow are read as
        // before.
        if (willRetry) emit({ type: 'notice', message: hideSecrets(describeError(error)) });
        else end({ error: error ?? 'codex error' });
      },
    };
  }

  read(method: string, params: JsonRecord): void {
    // Methods without a handler are ignored, so notifications that mean nothing here do no harm.
    this.#handlers[method]?.(params);
  }

  #started(item: Item): void {
    if (item.type === 'reasoning') this.#reasoningItem = item.id ?? '';
    // Calls of "ui" aren't shown as steps. They wait for their completion, where their arguments
    // become an event.
    if (item.type === 'mcpToolCall' && item.server !== 'ui') this.#emitCall(item);
    if (item.type !== 'webSearch') return;
    this.#parts.emit({ type: 'tool-call', toolName: 'Web search', ...(item.id && { toolId: item.id }) });
    if (item.query) this.#parts.emit({ type: 'browse', url: searchAddress(item.query) });
  }

  #completed(item: Item): void {
    const { emit } = this.#parts;
    const { id, type, server } = item;
    // The message is whole now, so the next one with another id must not withdraw it.
    if (type === 'agentMessage') this.#open.length = 0;
    if (type === 'agentMessage' && item.text && !this.#wasStreamed(id)) emit({ type: 'text-delta', text: item.text });
    if (type === 'mcpToolCall' && server === 'ui') {
      // The result can be nothing, as for a plan without steps, and then nothing is shown.
      const event = uiToolEvent(item.tool ?? '', item.arguments, ADVICE);
      if (event) emit(event);
      return;
    }
    // The step is known already; its final input replaces the first.
    if (type === 'mcpToolCall' && server === 'qan' && id) this.#emitCall(item);
    // Without an id the result couldn't be matched to its call, so it is left out.
    if ((type === 'mcpToolCall' || type === 'webSearch') && id) this.#emitResult(id, item);
    if (type === 'webSearch' && item.action?.type === 'openPage' && item.action.url) {
      emit({ type: 'browse', url: item.action.url });
    }
  }

  /**
   * If ids are known, the item's own id decides. If the item or the pieces had none, any text that
   * was streamed counts as this message, which avoids telling it twice.
   */
  #wasStreamed(id: string | undefined): boolean {
    return id && this.#streamedItems.size > 0 ? this.#streamedItems.has(id) : this.#hasStreamed;
  }

  /**
   * Shows the input just for tools that `readsBills` accepts. If another server, say "weather",
   * has a tool with the name of a data tool, it is shown as "mcp__weather__" and that name.
   */
  #emitCall({ id, tool, server, arguments: input }: Item): void {
    if (!tool) return;
    const preview = readsBills(server, tool) ? toolPreview(input) : undefined;
    // Another server's tool never reads like the data tools.
    const isForeign = isQanTool(tool) && !readsBills(server, tool);
    const toolName = isForeign ? `mcp__${server}__${tool}` : tool;
    const call = { type: 'tool-call', toolName, ...(id && { toolId: id }) } as const;
    this.#parts.emit(preview ? { ...call, input: preview } : call);
  }

  #emitResult(toolId: string, { tool = '', server, status, result, output, error }: Item): void {
    const shown = readsBills(server, tool) ? toolPreview(result ?? output) : undefined;
    this.#parts.emit({
      type: 'tool-result',
      toolId,
      status: status === 'failed' ? 'failed' : 'completed',
      ...(shown && { output: shown }),
      ...(error?.message && { error: hideSecrets(error.message) }),
    });
  }

  #count(usage: Params['tokenUsage']): void {
    if (!usage?.last) return;
    const { inputTokens = 0, cachedInputTokens = 0, outputTokens = 0 } = usage.last;
    // With 100 input tokens of which 20 are cached, 80 are added. The lower bound keeps the sum
    // from shrinking if more cached tokens than input are reported.
    this.#input += Math.max(0, inputTokens - cachedInputTokens);
    this.#output += outputTokens;
    // Reports the sums so far, not the difference to the last report. `contextTokens` is the
    // exception: it is the size of the latest input, cached part included.
    this.#parts.options.onUsage({
      totalTokens: this.#input + this.#output,
      inputTokens: this.#input,
      outputTokens: this.#output,
      contextTokens: inputTokens,
      ...(usage.modelContextWindow && { contextWindow: usage.modelContextWindow }),
    });
  }

  #limits(limits: Params['rateLimits']): void {
    if (!limits) return;
    const { planType, primary, secondary } = limits;
    const told: AgentLimits = {
      ...(planType && { planType }),
      ...(primary && { primary: limitWindow(primary) }),
      ...(secondary && { secondary: limitWindow(secondary) }),
    };
    this.#parts.options.onLimits(told);
  }
}

/**
 * A named server decides alone; the tool's name is consulted just when no server is given.
 */
const readsBills = (server: string | undefined, tool: string) => (server ? server === 'qan' : isQanTool(tool));

/**
 * Picks the most telling reason there is: Codex's own error, then an interruption, then the bare
 * status.
 */
function unfinished(turn: Params['turn']): unknown {
  if (turn?.error) return turn.error;
  if (turn?.status === 'interrupted') return 'Codex was interrupted before finishing its answer';
  return `Codex did not finish this turn (${turn?.status ?? 'unknown status'})`;
}
